#include "engine/ui/layout.h"
#include "engine/system/log.h"
#include "engine/tree/tree.h"
#include "engine/ui/control.h"
#include "engine/ui/keys.h"
#include "engine/ui/pointer.h"

// The most rounds of placing controls in one update. Usually two or three are enough: a wrapped text gets its width,
// then needs another height, and this changes the controls around it. More rounds than this mean that two controls keep
// changing each other.
static constexpr int most_rounds = 20;

Layout::Layout(Tree& tree)
    : _tree(tree), _pointer(std::make_unique<Pointer>(tree)), _keys(std::make_unique<Keys>(tree)) {
	tree.view_resized.connect(*this, [this] { room_changed(_tree.root()); });
}

Layout::~Layout() = default;

void Layout::renew_later(Control& control) {
	int depth = 0;
	for (Node* node = control.parent(); node; node = node->parent()) depth++;
	_queue.push_back({depth, control});
}

void Layout::tell_resized(Control& control) { _resized.push_back(control); }

void Layout::update() {
	settle();
	// A listener may change the layout and so cause more `resized` signals. Stop after `most_rounds`, in case this
	// never ends.
	for (int rounds = 0; !_resized.empty() && rounds < most_rounds; rounds++) {
		for (auto resized = std::exchange(_resized, {}); auto& control : resized) {
			if (!control) continue;
			control->_tells_size = false;
			if (!control->in_tree()) continue;
			RunningCode code(control);
			control->resized();
		}
		settle();
	}
}

void Layout::place() {
	for (int rounds = 0; !_queue.empty(); rounds++) {
		if (rounds == most_rounds) {
			auto control = _queue.front().control.get();
			log_error("[Layout] %s finds no size that lasts", control ? control->path().c_str() : "a control");
			_queue.clear();
			break;
		}
		place_round();
	}
}

void Layout::place_round() {
	_placing = true;
	std::swap(_queue, _round);
	// Place parents first: this usually places their children too, which can then be skipped.
	std::ranges::sort(_round, {}, &Waiting::depth);
	for (auto& waiting : _round)
		if (Control* control = waiting.control.get()) control->_queued = false;
	for (auto& waiting : _round) {
		Control* control = waiting.control.get();
		if (!control || control->tree() != &_tree) continue;
		if (!control->above())
			Control::put_anchored(*control, {{}, control->room_on_screen()});
		else if (control->_stale)
			control->renew();
	}
	_round.clear();
	_placing = false;
}

void Layout::room_changed(Node& top) {
	top.each([](Node& node) {
		if (auto control = dynamic_cast<Control*>(&node); control && !control->above()) control->arrange_later();
	});
}

void Layout::input(InputEvent& event) {
	settle();
	if (event.pointer()) return _pointer->handle(event);
	_keys->note(event);
	Control* control = focus();
	if (!control || event.handled()) return;
	if (!control->runs() || !control->visible_in_tree()) return set_focus(nullptr);
	RunningCode code(control);
	control->key(event);
}

void Layout::set_focus(Control* control) {
	Control* old = focus();
	if (control == old) return;
	_focus = control;
	if (old) old->focus_changed(false);
	if (control && focus() == control) control->focus_changed(true);
}

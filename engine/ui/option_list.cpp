#include "engine/ui/option_list.h"
#include "engine/draw/canvas.h"
#include "engine/tree/tree.h"
#include "engine/ui/boxes.h"
#include "engine/ui/input_event.h"
#include "engine/ui/scroll_box.h"

DEFINE_FIELDS(Option)
DEFINE_FIELDS(OptionList, field_property<&OptionList::index, &OptionList::set_index>("index"))

namespace {
constexpr double entry_height = 44, arrow_room = 32, screen_edge = 8;
}

OptionList::OptionList() {
	_draws_over = true;
	pressed.connect(*this, &OptionList::open);
}

void OptionList::engine_enter() {
	set_index(_index);
	Button::engine_enter();
}

void OptionList::engine_exit() {
	close();
	Button::engine_exit();
}

void OptionList::set_index(int index) {
	_index = index >= 0 && index < int(options.size()) ? index : in_tree() || !options.empty() ? -1 : index;
	set_text(option() ? option()->text : "");
}

const Option* OptionList::option() const {
	return _index >= 0 && _index < int(options.size()) ? &options[std::size_t(_index)] : nullptr;
}

bool OptionList::choose(Id id) {
	auto found = std::ranges::find(options, id, &Option::id);
	if (found == options.end()) return false;
	set_index(int(found - options.begin()));
	return true;
}

void OptionList::open() {
	if (is_open() || options.empty()) return;
	auto& layer = make_child<Layer>("选项");
	layer.layer = Layer::Tooltips;
	_opened = layer;
	// Covers the screen around the list: a tap there closes the list.
	auto& around = layer.make_child<Control>("周围");
	around.set_anchor(Anchor::Full);
	around.pointer_mode = PointerMode::Stop;
	around.pointed.connect(*this, [this](InputEvent& event) {
		if (event.kind == InputEvent::Kind::Press) close();
	});

	auto& panel = around.make_child<Panel>("面板");
	auto& list = panel.make_child<ScrollBox>("滚动").make_child<Column>("列");
	for (int i = 0; i < int(options.size()); i++) {
		auto& entry = list.make_child<Button>("选项");
		entry.set_text(options[std::size_t(i)].text);
		entry.set_size({0, entry_height});
		entry.set_look(theme_entry(*this, "主题/选项").as<ButtonLook>());
		entry.set_on(i == _index);
		entry.pressed.connect(*this, &OptionList::take, i);
	}
	Rect own = screen_rect();
	Vec2 screen = tree()->view_size();
	double height = std::min(list.wanted_size().y + panel.margins().sum().y, screen.y - 2 * screen_edge);
	bool below = own.end().y + height + screen_edge <= screen.y;
	double y = below ? own.end().y + 4 : std::max(own.position.y - height - 4, screen_edge);
	double width = std::max(own.size.x, panel.least_size().x);
	double x = std::max(std::min(own.position.x, screen.x - width - screen_edge), screen_edge);
	panel.set_rect({{x, y}, {width, height}});
}

void OptionList::close() {
	if (auto layer = _opened.get()) layer->free_later();
	_opened = nullptr;
}

void OptionList::take(int index) {
	close();
	if (index == _index) return;
	set_index(index);
	chosen(index);
}

// A small arrow at the right says that there is more to choose from.
void OptionList::draw_over(Canvas& canvas) {
	Vec2 middle = size() - Vec2{arrow_room / 2, size().y / 2 + 2};
	for (int row = 0; row < 4; row++)
		canvas.rectangle({middle + Vec2{-8.0 + row * 2, -4.0 + row * 2}, {16.0 - row * 4, 2}}, Color::hex(0xfff2d4));
}

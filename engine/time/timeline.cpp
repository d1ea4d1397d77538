/*
 * Advances things that move with time, by the time that counts for their nodes. begin() stamps a
 * Timed with the current frame or step number and lists it by kind; walk() advances it once the
 * number has grown. Until then, show_starts() lets it show its first state. after() builds delayed
 * calls on this.
 */
#include "engine/time/timeline.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"

double TimePassed::of(const Node& node, TimeOptions options) const {
	// RunsOn ignores the pause but not a disabled node; Stops stands still in a pause even if the
	// node runs.
	bool runs = options.pause == PauseRule::RunsOn ? !node.disabled()
	                                               : node.runs() && !(options.pause == PauseRule::Stops && paused);
	return !runs ? 0 : options.scaled ? game : real;
}

bool TimePassed::count_down(double& left, const Node& node, TimeOptions options) const {
	double time = of(node, options);
	left -= time;
	// Needs time to have passed: a wait of 0 seconds does not end while its node stands still.
	return time > 0 && left <= rounding;
}

void Timeline::begin(Timed& timed, Kind kind) {
	// Kinds from FixedPlayers on count fixed steps, so the order of the enum matters.
	timed._began_in = kind >= FixedPlayers ? _tree.fixed_number() : _tree.frame_number();
	timed._start_shown = false;
	go_on(timed, kind);
}

void Timeline::go_on(Timed& timed, Kind kind) {
	_some_began |= !timed._start_shown;
	_lists[kind].add(timed);
}

void Timeline::walk(Kind kind, std::uint64_t now, const TimePassed& passed) {
	_lists[kind].walk([&](Timed& timed) {
		if (timed._began_in >= now) return;
		timed._start_shown = true;
		timed.advance(passed);
	});
}

void Timeline::fixed_step(double delta) {
	for (auto kind : {FixedPlayers, FixedTimers}) walk(kind, _tree.fixed_number(), {delta, delta, _tree.paused()});
}

void Timeline::frame(double real_delta, double game_delta) {
	TimePassed passed{real_delta, game_delta, _tree.paused()};
	for (auto kind : {Timers, Tweens, Players, Emitters}) walk(kind, _tree.frame_number(), passed);
}

void Timeline::show_starts() {
	if (!std::exchange(_some_began, false)) return;
	for (auto& list : _lists)
		list.walk([](Timed& timed) {
			if (!std::exchange(timed._start_shown, true)) timed.show_start();
		});
}

namespace {
class LaterCall : public Timed, public Belonging {
public:
	LaterCall(Node& owner, double seconds, std::function<void()> call, TimeOptions options)
	    : _owner(owner), _left(seconds), _call(std::move(call)), _options(options) {}
	void advance(const TimePassed& passed) override {
		if (!passed.count_down(_left, _owner, _options)) return;
		// Deletes this object on return, not earlier, since _call is a member and must outlive its
		// own call.
		std::unique_ptr<LaterCall> self(this);
		RunningCode code(_owner);
		// Unlink before the call: if the owner leaves the tree during the call, owner_left() would delete this object a
		// second time.
		Belonging::unlink();
		_call();
	}
	void owner_left() override { delete this; }

private:
	Node& _owner;
	double _left;
	std::function<void()> _call;
	TimeOptions _options;
};
}

void after(Node& node, double seconds, std::function<void()> call, TimeOptions options) {
	Tree* tree = node.tree();
	if (!tree) return;
	auto later = new LaterCall(node, seconds, std::move(call), options);
	// Listed twice: the routines delete it when the node leaves the tree, the timeline lets it
	// count down.
	tree->routines().add(node, *later);
	tree->timeline().begin(*later, Timeline::Timers);
}

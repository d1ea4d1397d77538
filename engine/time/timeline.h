#pragma once
#include "engine/time/belonging.h"
#include "engine/time/property.h"
#include "engine/time/task.h"

class Node;
class Tree;

// How much time a frame brings, which is not the same for every node.
struct TimePassed {
	double real, game;
	bool paused;
	// Sixty sixtieths of a second are a second.
	static constexpr double rounding = 1e-9;

	double of(const Node& node, TimeOptions options) const;
	// Takes it off what is left; answers whether that has run out.
	bool count_down(double& left, const Node& node, TimeOptions options) const;
};

// What moves with time: a timer, a tween, an animation player, an emitter of particles. Nothing moves in the frame in
// which it began, so it takes its full time from there.
class Timed : public Linked<Timed> {
public:
	virtual void advance(const TimePassed& passed) = 0;
	// Shows its beginning, so that nothing else is drawn in the frame in which it began.
	virtual void show_start() {}

protected:
	~Timed() = default;

private:
	friend class Timeline;
	std::uint64_t _began_in = 0; // number of the frame or fixed step
	bool _start_shown = false;
};

// All that moves with time in a tree.
class Timeline {
public:
	explicit Timeline(Tree& tree) : _tree(tree) {}
	// Animation players, then timers, that are set to fixed time.
	void fixed_step(double delta);
	// Timers, tweens, the other animation players, then particles, which see where all these have led.
	void frame(double real_delta, double game_delta);
	// What began in this frame; before layout and drawing.
	void show_starts();

	enum Kind : std::uint8_t { Timers, Tweens, Players, Emitters, FixedPlayers, FixedTimers, kinds };
	void begin(Timed& timed, Kind kind);
	// For what had begun and stood still meanwhile.
	void go_on(Timed& timed, Kind kind);

	// Numbers that grow from tween to tween.
	std::uint64_t next_tween() { return ++_last_tween; }
	// The fields of an object that tweens move now, among those of a few others.
	Links<MovingField>& moving_fields(const Object& owner) { return _moving[owner.object_id() % std::size(_moving)]; }

private:
	void walk(Kind kind, std::uint64_t now, const TimePassed& passed);
	Tree& _tree;
	WalkedLinks<Timed> _lists[kinds];
	Links<MovingField> _moving[256];
	std::uint64_t _last_tween = 0;
	bool _some_began = false;
};

// Calls once after a time, unless the node leaves the tree before.
void after(Node& node, double seconds, std::function<void()> call, TimeOptions options = {});

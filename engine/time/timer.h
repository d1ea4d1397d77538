#pragma once
#include "engine/time/timeline.h"
#include "engine/tree/node.h"

ENUM_NAMES(PauseRule, WithNode, RunsOn, Stops)

// Tells when a time has passed, once or again and again. Outside of the tree it stands still.
class Timer : public Node, public Timed {
public:
	// With the whole time before it, also when it is running; a new time stays for later ones.
	void start();
	void start(double new_seconds);
	void stop();
	bool running() const { return _running; }
	double time_left() const { return _running ? std::max(0.0, _left) : 0; }

	Signal<> timeout;

	double seconds = 1;
	bool once = false;
	bool autostart = false;
	bool scaled = true;
	PauseRule pause_rule = PauseRule::WithNode;
	// Counts fixed steps, for what fights: it is then over in the same step at every game speed. Set before it starts.
	bool fixed_time = false;

	void engine_enter() override;
	void engine_exit() override { Timed::unlink(); }
	void advance(const TimePassed& passed) override;
	FIELDS(Timer, Node, seconds, once, autostart, scaled, pause_rule, fixed_time)

private:
	Timeline::Kind list() const { return fixed_time ? Timeline::FixedTimers : Timeline::Timers; }
	double _left = 0;
	bool _running = false;
	int _starts = 0;
};

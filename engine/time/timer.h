#pragma once
#include "engine/time/timeline.h"
#include "engine/tree/node.h"

ENUM_NAMES(PauseRule, WithNode, RunsOn, Stops)

// Emits `timeout` when a time has passed, once or repeatedly. Outside of the tree the timer stands still.
class Timer : public Node, public Timed {
public:
	// Starts the timer from the full time, even if it is running already. `new_seconds` is also used for later starts.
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
	// Counts fixed steps instead of frames, so that the time is up in the same step at every speed of the game. Use
	// this for everything that influences fights. Set it before the timer starts.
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

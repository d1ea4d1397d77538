#pragma once
#include "engine/core/id.h"

class Node;

// Times and counts for the performance tools.
class Counters {
public:
	using Clock = std::chrono::steady_clock;

	double frames_per_second = 0;
	// Seconds spent in the last whole frame. `frame_time` includes the other two.
	double frame_time = 0, fixed_time = 0, drawing_time = 0;
	// The same times for the current frame. Stopwatches add to them.
	struct {
		double frame = 0, fixed = 0, drawing = 0;
	} running;
	int draw_calls = 0, drawn_objects = 0;
	int moving_bodies = 0, colliding_pairs = 0;
	int nodes_in_tree = 0, nodes_outside = 0;
	int resources = 0;      // all objects that are not nodes
	std::size_t memory = 0; // bytes; the last result of held_memory()

	static std::size_t held_memory(); // physical memory used by the process, in bytes

	// Called by the tree at the end of each frame. Frame rate and memory are measured only a few times a second.
	void frame_done();

private:
	static constexpr double measured_for = 0.5;
	Clock::time_point _measured_since = Clock::now();
	int _frames = 0;
};

// Adds the seconds between its construction and its destruction to a counter.
class Stopwatch {
public:
	explicit Stopwatch(double& seconds) : _seconds(seconds) {}
	~Stopwatch() { _seconds += std::chrono::duration<double>(Counters::Clock::now() - _start).count(); }
	Stopwatch(const Stopwatch&) = delete;

private:
	double& _seconds;
	Counters::Clock::time_point _start = Counters::Clock::now();
};

// The number of nodes in a branch, by their class.
std::map<Id, int> nodes_by_kind(const Node& top);

#pragma once
#include "engine/core/id.h"

class Node;

// What the performance tools read, and so do we. Kept from the first day on.
class Counters {
public:
	using Clock = std::chrono::steady_clock;

	double frames_per_second = 0;
	// Seconds of the last whole frame. The physics' share (overlaps, rays, moving bodies) is part of the fixed steps,
	// and all are part of the frame.
	double frame_time = 0, fixed_time = 0, physics_time = 0, drawing_time = 0;
	// The same of the frame that is running, for those who measure it.
	struct {
		double frame = 0, fixed = 0, physics = 0, drawing = 0;
	} running;
	int draw_calls = 0, drawn_objects = 0;
	int moving_bodies = 0, colliding_pairs = 0;
	int nodes_in_tree = 0, nodes_outside = 0;
	int resources = 0;      // objects that are no nodes
	std::size_t memory = 0; // held_memory(), as it lately was

	static std::size_t held_memory(); // bytes that the process has from the system

	// Called by the tree when a frame has come to its end. Rates and memory are looked at a few times a second.
	void frame_done();

private:
	static constexpr double measured_for = 0.5;
	Clock::time_point _measured_since = Clock::now();
	int _frames = 0;
};

// Adds the time until its end to a counter.
class Stopwatch {
public:
	explicit Stopwatch(double& seconds) : _seconds(seconds) {}
	~Stopwatch() { _seconds += std::chrono::duration<double>(Counters::Clock::now() - _start).count(); }
	Stopwatch(const Stopwatch&) = delete;

private:
	double& _seconds;
	Counters::Clock::time_point _start = Counters::Clock::now();
};

// How many nodes a branch has of each class, and from each scene file; a node counts for the nearest scene above it.
std::map<Id, int> nodes_by_kind(const Node& top);
std::map<Id, int> nodes_by_source(const Node& top);

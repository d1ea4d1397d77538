#pragma once
#include "engine/std.h"

// What the performance tools read, and so do we. Kept from the first day on.
class Counters {
public:
	double frames_per_second = 0;
	double frame_time = 0, fixed_time = 0, drawing_time = 0;  // seconds, of the last frame
	int draw_calls = 0, drawn_objects = 0;
	int moving_bodies = 0, colliding_pairs = 0;
	int nodes_in_tree = 0, nodes_outside = 0, resources = 0;
	std::size_t memory = 0;	 // bytes
};

#pragma once
#include "engine/core/id.h"

// What a plan says of one of its events.
struct 编排条目 {
	Id event_id;
	std::string event_name;
	Id stage_id;
	std::string stage_name;
	int stage_index = -1;
	bool is_random = false;
	Id random_source; // ordered_slot, insertion_pool or nothing
	Id sequence_slot_id, insertion_id;
	int global_index = 0;
	std::string event_instance_id;
	std::int64_t event_seed = 1;
};

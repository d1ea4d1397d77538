#pragma once
#include "engine/core/resource.h"

// One event of a plan. Checkpoints save the fields under their names.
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

	STRUCT_FIELDS(编排条目, event_id, event_name, stage_id, stage_name, stage_index, is_random, random_source,
	              sequence_slot_id, insertion_id, global_index, event_instance_id, event_seed)
};

#pragma once
#include "code/event_planning/编排条目.h"
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class EncounterEventResource;
class EventDifficultyProfileData;

struct 阶段编排快照 {
	Id stage_id;
	std::string stage_name;
	int stage_index = 0;
	int target_count = 0; // how many events the stage should have
	int event_count = 0;
	int guaranteed_count = 0; // how many of the events are fixed or come from a slot
	int ordered_random_count = 0, inserted_random_count = 0;
	int random_count() const { return ordered_random_count + inserted_random_count; }
};

// The plan of a run. If planning has failed, only the reason, `at` and a warning with the events in question are set.
struct 编排结果 : 操作结果 {
	std::int64_t seed = 0;
	Id difficulty_id;
	std::string difficulty_name;
	std::vector<Res<EncounterEventResource>> sequence; // the run, event by event
	std::vector<编排条目> entries;                     // the details of each event, in the same order
	std::vector<阶段编排快照> stages;
	int ordered_random_count = 0, inserted_random_count = 0;
	int random_count() const { return ordered_random_count + inserted_random_count; }
	std::vector<std::string> warnings; // for the log

	// Where planning has failed. Fields that don't apply are empty or −1.
	struct 位置 {
		Id stage_id;
		int stage_index = -1;
		int sequence_index = -1; // index among the stage's fixed events
		Id sequence_slot_id;
		int event_index = -1; // index in the whole run
		bool operator==(const 位置&) const = default;
	} at;
};

// Makes the list of a run's events. The same difficulty and seed always give the same list. Each stage has its fixed
// events, with their slots filled, and between them events drawn from the stage's pool. No event is inserted where it
// would make three events in a row without a fight, or two facilities in a row (places to rest, buy or forge). Each
// stage is planned by itself, so planning can fail where two stages meet; another seed may then work.
class EventSequencePlanner {
public:
	编排结果 生成本局事件序列(const EventDifficultyProfileData* 难度配置, std::int64_t 随机种子) const;
};

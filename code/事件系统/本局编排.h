#pragma once
#include "code/event_planning/event_sequence_planner.h"

class Event_system;

struct 阶段内位置 {
	int index = -1, count = 0;
};

// One of the difficulties to choose from. Its position in the list is the index for 设置当前难度配置索引.
struct 难度配置摘要 {
	Id difficulty_id;
	std::string difficulty_name;
	bool selected = false;
};

struct 阶段跳转结果 : 操作结果 {
	int event_index = -1;
};

// Statistics of many trial plans; the averages are those of the plans that succeeded.
struct 编排模拟结果 : 操作结果 {
	int simulation_count = 0, failure_count = 0;
	double average_event_count = 0, average_random_count = 0;
	double average_ordered_random_count = 0, average_inserted_random_count = 0;
	std::map<Id, int> random_event_occurrences;
};

// The run's plan: makes it from the chosen difficulty, writes it into checkpoints and reads it from them.
class 本局编排 {
public:
	// The id of the difficulty when no plan could be made and the fixed list of events is played
	static constexpr Id 兜底难度标识 = "fixed_fallback";

	explicit 本局编排(Event_system& 系统) : _系统(系统) {}

	// --- Called by the driver
	// Makes a plan if there is none yet, for a scene that begins without a prepared run.
	void 确保生成本局事件序列();
	void 清理本局事件编排运行状态();
	// True while SaveManager restores a saved run.
	bool 是否正在恢复存档路线() const;
	阶段内位置 获取阶段内事件位置(int 事件索引) const;

	// --- For the other parts
	Id 获取当前难度标识() const;
	int 获取有效阶段数量() const;

	// --- Called by the functions of the same names in Event_system
	操作结果 设置当前难度配置(Res<EventDifficultyProfileData> 难度配置);
	// With 随机种子 0, the seed comes from the clock. With −1, the seed is 固定随机种子; if 固定随机种子 is 0, the seed
	// comes from the clock.
	操作结果 重新生成本局事件序列(std::int64_t 随机种子);
	Value 导出本局存档() const;
	操作结果 验证本局存档(const Value& 快照) const;
	操作结果 导入本局存档(const Value& 快照);

	// --- For debug tools
	Value 获取本局事件编排快照() const; // the section of a checkpoint, without its version
	std::vector<难度配置摘要> 获取可用难度配置摘要() const;
	操作结果 设置当前难度配置索引(int 配置索引);
	// Makes the first event of that stage the next one to be played.
	阶段跳转结果 调试跳转到阶段(Id 阶段标识);
	// Makes many plans with consecutive seeds and returns their statistics. The run's own plan stays.
	编排模拟结果 模拟生成事件序列(int 模拟次数 = 1000, std::int64_t 起始随机种子 = 1);

private:
	bool 有事件在运行() const;
	// All valid difficulties, without duplicates. The present one is included even if 可用难度事件配置 doesn't have it.
	std::vector<Res<EventDifficultyProfileData>> 获取全部难度配置() const;
	// The present difficulty. If it isn't valid, the first valid one takes its place.
	Res<EventDifficultyProfileData> 获取有效难度配置();
	编排结果 生成固定事件序列兜底(std::int64_t 随机种子) const;
	void 装入(const 编排结果& 编排);
	void 清空编排();

	Event_system& _系统;
};

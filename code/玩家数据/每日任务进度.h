#pragma once
#include "code/玩家数据/玩家数据状态.h"

struct 每日任务状态 : 每日任务数据 {
	bool has_claimable = false;
};

struct 每日任务奖励结果 : 玩家数据结果 {
	std::int64_t granted_raven_copper = 0, granted_miracle_crystal = 0;
};

// The daily tasks: start a run, defeat three bosses, clear a run. No signal comes at midnight; the first call on a new
// day finds fresh tasks.
class 每日任务进度 : public virtual 玩家数据状态 {
public:
	Signal<const 每日任务状态&> 每日任务状态变化;

	每日任务状态 获取每日任务状态() const; // today's tasks
	// Pays a task's reward once. The same write also saves progress that is not saved yet.
	每日任务奖励结果 尝试领取每日任务奖励(Id 任务标识);
	// Writes progress whose write has failed before; true when nothing is left to write. May be called at any time.
	bool 重试每日任务保存();

	void 记录每日任务挑战();
	void 记录每日任务通关();

protected:
	void on每日任务敌人被击败(Node& 敌人);
	void 放弃待保存进度() { _待保存.reset(); } // call after a write that already contained this progress

private:
	每日任务数据 获取今日任务数据() const;
	void 记录每日任务进度(每日任务 任务, Id Boss标识 = {});
	bool 是否正式本局() const;
	bool 是否正式每日任务事件() const;

	std::optional<每日任务数据> _待保存;
};

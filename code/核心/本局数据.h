#pragma once
#include "engine/core/object.h"

// Everything that is counted in one run. The parts of Global_stats share this object; each run begins with a fresh one.
struct 本局数据 {
	bool 进行中 = false, 已结算 = false; // 已结算: the run has ended, but its data can still be read
	double 游玩秒数 = 0;
	int 杀敌数量 = 0;
	std::unordered_set<ObjectId> 已统计敌人;

	// --- The best damage within one interval
	double 伤害区间剩余秒数 = 0;
	std::int64_t 当前区间伤害 = 0, 最高区间伤害 = 0;

	// --- Heroes
	std::vector<ObjectId> 已监听角色;
	int 免费复活已使用次数 = 0, 广告复活已使用次数 = 0;
	std::optional<std::int64_t> 全灭结局截止毫秒; // set when all heroes have fallen: the time at which the run ends

	// --- Permanent earnings
	std::int64_t 渡鸦铜币 = 0, 奇迹晶石 = 0;
	bool 货币结算成功 = false;
	Id 货币结算失败原因;
	std::vector<Id> 已获取拓展包圣遗物;
};

#pragma once
#include "code/玩家数据/玩家数据状态.h"

struct 本局货币结果 : 玩家数据结果 {
	std::int64_t granted_raven_copper = 0, granted_miracle_crystal = 0;
	bool already_settled = false; // this run was paid before; nothing was granted now
};

// Gives the player raven copper and miracle crystals directly. Goods, gifts and tasks change them in their own parts of
// PlayerData.
class 永久货币 : public virtual 玩家数据状态 {
public:
	玩家数据结果 发放渡鸦铜币(std::int64_t 数量);
	玩家数据结果 发放奇迹晶石(std::int64_t 数量);
	// Pays what a run has earned. Further calls for the same run pay nothing. A run without earnings is settled too.
	本局货币结果 发放本局永久货币(std::string_view 对局标识, std::int64_t 渡鸦铜币数量, std::int64_t 奇迹晶石数量);
};

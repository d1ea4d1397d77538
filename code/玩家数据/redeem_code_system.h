#pragma once
#include "code/玩家数据/玩家数据状态.h"

// The reward for each code. Upper and lower case differ; spaces around a code are ignored.
class RedeemCodeTable : public Resource {
public:
	std::map<Id, 货币数量> 奖励;
	FIELDS(RedeemCodeTable, Resource, 奖励)
};

// Codes that the player types give permanent currencies, each code once per profile. This works without a server.
class RedeemCodeSystem : public virtual 玩家数据状态 {
public:
	// The result always has a message for the player.
	操作结果 兑换(std::string_view 原始兑换码);
	bool 是否已使用(std::string_view 兑换码) const;
};

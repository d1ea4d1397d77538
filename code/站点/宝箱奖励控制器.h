#pragma once
#include "code/核心/操作结果.h"
#include "engine/tree/node.h"

class ChestRewardData;
class ChestRewardProfileData;
struct 事件运行上下文;

// Keeps the rewards that were drawn for one chest while its panel is open. The event driver creates this node and frees
// it when the panel has closed.
class 宝箱奖励控制器 : public Node {
public:
	// Draws the rewards. If there is a 事件上下文, its seed is used.
	virtual void 配置宝箱(Res<ChestRewardProfileData> 奖励配置, const std::optional<事件运行上下文>& 事件上下文,
	                      bool 只选一项) = 0;
	virtual std::vector<Res<ChestRewardData>> 获取奖励列表() const = 0;
	// Replaces the rewards by new ones. If no others can be drawn, returns an empty list and changes nothing.
	virtual std::vector<Res<ChestRewardData>> 重新生成奖励() = 0;

	// 奖励 must come from 获取奖励列表. If the backpack is full, this fails and the reward stays in the chest.
	virtual 操作结果 尝试领取奖励(const Res<ChestRewardData>& 奖励) = 0;
	// Refused if the player must take one of the rewards
	virtual 操作结果 放弃奖励(const Res<ChestRewardData>& 奖励) = 0;
	virtual bool 是否全部处理() const = 0; // whether all rewards were taken or thrown away
};

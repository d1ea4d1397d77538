#pragma once
#include "code/核心/操作结果.h"
#include "engine/tree/node.h"

class ChestRewardData;
class ChestRewardProfileData;
struct 事件运行上下文;

// Keeps the rewards that were drawn for one chest while its panel is open. The event driver makes it and frees it
// afterwards.
class 宝箱奖励控制器 : public Node {
public:
	// Draws the rewards, with the event's seed if there is one.
	virtual void 配置宝箱(Res<ChestRewardProfileData> 奖励配置, const std::optional<事件运行上下文>& 事件上下文,
	                      bool 只选一项) = 0;
	virtual std::vector<Res<ChestRewardData>> 获取奖励列表() const = 0;
	// Draws other rewards in place of these. If there are none, the answer is empty and nothing has changed.
	virtual std::vector<Res<ChestRewardData>> 重新生成奖励() = 0;

	// 奖励 must be one of the list. If the backpack is full, the reward waits.
	virtual 操作结果 尝试领取奖励(const Res<ChestRewardData>& 奖励) = 0;
	virtual 操作结果 放弃奖励(const Res<ChestRewardData>& 奖励) = 0; // refused if one of them must be taken
	virtual bool 是否全部处理() const = 0;                           // each is taken or thrown away
};

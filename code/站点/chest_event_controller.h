#pragma once
#include "code/事件系统/当前事件.h"
#include "code/站点/宝箱奖励控制器.h"
#include "engine/core/resource.h"

struct 宝箱红色保底;

// Draws the rewards of a chest from its profile and gives them to the player.
class ChestEventController : public 宝箱奖励控制器 {
public:
	void 配置宝箱(Res<ChestRewardProfileData> 奖励配置, const std::optional<事件运行上下文>& 事件上下文,
	              bool 只选一项) override;
	std::vector<Res<ChestRewardData>> 获取奖励列表() const override;
	std::vector<Res<ChestRewardData>> 重新生成奖励() override;
	操作结果 尝试领取奖励(const Res<ChestRewardData>& 奖励) override;
	操作结果 放弃奖励(const Res<ChestRewardData>& 奖励) override;
	bool 是否全部处理() const override;

private:
	struct 奖励项 {
		Res<ChestRewardData> 奖励;
		bool 已处理 = false;
	};
	std::vector<奖励项> 抽取(int 刷新次数) const;
	std::optional<宝箱红色保底> 获取红色保底() const;
	操作结果 检查(const Res<ChestRewardData>& 奖励) const;
	void 标记处理(const Res<ChestRewardData>& 奖励);

	Res<ChestRewardProfileData> _奖励配置;
	std::optional<事件运行上下文> _上下文;
	bool _只选一项 = false;
	int _刷新次数 = 0;
	std::vector<奖励项> _奖励列表;
};

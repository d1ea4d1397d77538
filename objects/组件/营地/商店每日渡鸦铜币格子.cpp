#include "code/核心/数值文本.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/player_data.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"
#include "objects/组件/营地/每日供给格子.h"

namespace {
// Gives some copper once a day.
class 商店每日渡鸦铜币格子 : public 每日供给格子 {
	int 每日奖励数量 = 40;
	Ref<Label> 描述节点;

	void ready() override {
		每日供给格子::ready();
		描述节点->set_text(奖励描述());
	}
	std::int64_t 每日限定次数() const override { return 1; }
	std::int64_t 今日次数(const 每日补给& 玩家) const override { return 玩家.是否今日已领取渡鸦铜币(); }
	bool 需要广告(std::int64_t) const override { return false; }
	赠送 准备(bool) override {
		return [数量 = 每日奖励数量, 描述 = 奖励描述()](PlayerData& 玩家) {
			if (auto 结果 = 玩家.尝试领取每日渡鸦铜币(数量); !结果)
				return 提醒失败(玩家, 结果.reason,
				                {{"save_failed", "领取失败：长期档案写入失败，未发放渡鸦铜币"},
				                 {"currency_overflow", "领取失败：渡鸦铜币数量已达上限"}},
				                "领取失败，请稍后重试");
			提醒玩家(玩家, 描述);
			return true;
		};
	}
	std::string 奖励描述() const { return 填入数量("获得%d个渡鸦铜币", 每日奖励数量); }
	FIELDS(商店每日渡鸦铜币格子, 每日供给格子, 每日奖励数量, 描述节点)
};

DEFINE_FIELDS(商店每日渡鸦铜币格子, field_range("每日奖励数量", 1, 1000000))
}

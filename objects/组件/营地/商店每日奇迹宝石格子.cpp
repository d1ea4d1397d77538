#include "code/shop_item/补给/daily_gem_shop_item.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/player_data.h"
#include "engine/tree/tree.h"
#include "objects/组件/营地/每日供给格子.h"

namespace {
// Gives miracle crystals, each time for an advertisement.
class 商店每日奇迹宝石格子 : public 每日供给格子 {
	Res<DailyGemShopItem> 奇迹宝石商品;

	std::int64_t 每日限定次数() const override { return 长期档案::每日奇迹宝石上限; }
	std::int64_t 今日次数(const 每日补给& 玩家) const override { return 玩家.获取每日奇迹宝石今日领取次数(); }
	bool 需要广告(std::int64_t) const override { return true; }
	赠送 准备(bool 已看广告) override {
		return [商品 = 奇迹宝石商品, 已看广告](PlayerData& 玩家) {
			auto 奖励 = 商品->创建奖励结果();
			if (auto 结果 = 玩家.尝试领取每日奇迹宝石(奖励->已获得奇迹晶石数量, 已看广告); !结果)
				return 提醒失败(玩家, 结果.reason,
				                {{"save_failed", "领取失败：长期档案写入失败，未发放奇迹宝石"},
				                 {"currency_overflow", "领取失败：奇迹晶石数量已达上限"}},
				                "领取失败，请稍后重试");
			提醒玩家(玩家, 奖励->获取奖励描述());
			return true;
		};
	}
	FIELDS(商店每日奇迹宝石格子, 每日供给格子, 奇迹宝石商品)
};

DEFINE_FIELDS(商店每日奇迹宝石格子)
}

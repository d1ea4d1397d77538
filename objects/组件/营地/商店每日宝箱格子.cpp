#include "code/shop_item/补给/daily_chest_coin_shop_item.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/player_data.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "objects/组件/营地/每日供给格子.h"
#include "objects/组件/营地/每日宝箱奖励面板.h"
#include "objects/组件/通用/自行弹出.h"

namespace {
// The day's chests, of which the first one is free. The reward is credited before the panel shows it, since the player
// may have left the camp when a video ends.
class 商店每日宝箱格子 : public 每日供给格子 {
	Res<DailyChestCoinShopItem> 免费金币商品, 广告金币商品;
	Ref<每日宝箱奖励面板> 奖励面板;

	std::int64_t 每日限定次数() const override { return 长期档案::每日宝箱上限; }
	std::int64_t 今日次数(const 每日补给& 玩家) const override { return 玩家.获取每日宝箱今日领取次数(); }
	bool 需要广告(std::int64_t 今日次数) const override { return 今日次数 > 0; }

	赠送 准备(bool 已看广告) override {
		return [这里 = Ref(*this), 商品 = 已看广告 ? 广告金币商品 : 免费金币商品, 已看广告](PlayerData& 玩家) {
			auto 奖励 = 商品->抽取奖励(玩家.tree()->random());
			if (!奖励) return 提醒失败(玩家, {}, {}, "领取失败：每日宝箱奖励配置无效");
			// If midnight has passed during the video, this is the first chest of the new day and counts as free.
			bool 广告领取 = 已看广告 && 玩家.获取每日宝箱今日领取次数() > 0;
			auto 结果 = 玩家.尝试领取每日宝箱渡鸦铜币(奖励->已获得渡鸦铜币数量, 广告领取, 奖励->已获得奇迹晶石数量);
			if (!结果)
				return 提醒失败(玩家, 结果.reason,
				                {{"save_failed", "领取失败：长期档案写入失败，未发放渡鸦铜币"},
				                 {"currency_overflow", "领取失败：渡鸦铜币数量已达上限"}},
				                "领取失败，请稍后重试");
			if (这里 && (!已看广告 || 可自行弹出(*这里->奖励面板)))
				这里->start(这里->开箱(奖励));
			else
				说明(玩家, *奖励);
			return true;
		};
	}
	Task<> 开箱(Res<DailyChestCoinShopItem> 奖励) {
		设置忙碌(true);
		co_await 奖励面板->打开金箱子(奖励);
		说明(*this, *奖励);
		co_await 奖励面板->关闭();
		设置忙碌(false);
	}
	static void 说明(const Node& 节点, const DailyChestCoinShopItem& 奖励) {
		auto 铜币 = 奖励.已获得渡鸦铜币数量, 晶石 = 奖励.已获得奇迹晶石数量;
		提醒玩家(节点, 填入数量("获得%d个渡鸦铜币", 铜币) + (晶石 > 0 ? 填入数量("，以及%d个奇迹宝石", 晶石) : ""));
	}
	FIELDS(商店每日宝箱格子, 每日供给格子, 免费金币商品, 广告金币商品, 奖励面板)
};

DEFINE_FIELDS(商店每日宝箱格子)
}

#include "code/shop_item/补给/daily_refresh_ticket_shop_item.h"
#include "code/核心/数值文本.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/player_data.h"
#include "engine/tree/tree.h"
#include "objects/组件/营地/每日供给格子.h"
#include "objects/组件/营地/货币价格.h"

namespace {
// Tickets to refresh offers, for copper or for an advertisement.
class 商店每日刷新券格子 : public 每日供给格子 {
	Res<DailyRefreshTicketShopItem> 刷新券商品;
	Ref<货币价格> 价格节点; // null if the tickets cost an advertisement

	void ready() override {
		每日供给格子::ready();
		if (价格节点) 价格节点->显示价格(刷新券商品->渡鸦铜币价格);
	}
	std::int64_t 每日限定次数() const override { return 刷新券商品->每日限定次数; }
	std::int64_t 今日次数(const 每日补给& 玩家) const override {
		return 玩家.获取商店刷新券今日购买次数(刷新券商品->是否广告获得);
	}
	bool 需要广告(std::int64_t) const override { return 刷新券商品->是否广告获得; }
	赠送 准备(bool) override {
		return [商品 = 刷新券商品](PlayerData& 玩家) {
			if (auto 结果 = 玩家.尝试购买商店刷新券(*商品); !结果)
				return 提醒失败(玩家, 结果.reason,
				                {{"insufficient_raven_copper", "渡鸦铜币不足"},
				                 {"save_failed", "购买失败：长期档案写入失败，未发放刷新券"}},
				                "购买失败，请稍后重试");
			提醒玩家(玩家, 填入数量("获得%d张商店刷新券", 商品->发放刷新券数量));
			return true;
		};
	}
	FIELDS(商店每日刷新券格子, 每日供给格子, 刷新券商品, 价格节点)
};

DEFINE_FIELDS(商店每日刷新券格子)
}

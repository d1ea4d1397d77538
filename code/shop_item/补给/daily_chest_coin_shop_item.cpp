#include "code/shop_item/补给/daily_chest_coin_shop_item.h"
#include "engine/system/log.h"
#include "engine/system/random.h"

DEFINE_FIELDS(DailyChestCoinShopItem, field_range("奇迹宝石1个概率", 0, 1), field_range("奇迹宝石2个概率", 0, 1))

DailyChestCoinShopItem::DailyChestCoinShopItem() {
	标题 = "获得渡鸦铜币";
	描述格式 = "获得%d个渡鸦铜币";
}

bool DailyChestCoinShopItem::是否配置有效() const {
	auto 大于零 = [](auto 数) { return 数 > 0; };
	return 渡鸦铜币数量列表.size() == 数量权重列表.size() && std::ranges::all_of(渡鸦铜币数量列表, 大于零) &&
	       std::ranges::any_of(数量权重列表, 大于零);
}

Res<DailyChestCoinShopItem> DailyChestCoinShopItem::抽取奖励(Random& 随机) const {
	if (!是否配置有效()) return log_error("[每日宝箱金币商品] 奖励数量或权重配置无效。"), nullptr;
	auto 结果 = copy_resource(*this, CopyDepth::Deep).as<DailyChestCoinShopItem>();
	auto& 奖励 = 结果.edit();
	奖励.已获得渡鸦铜币数量 = 渡鸦铜币数量列表[*随机.pick(数量权重列表)];
	auto 运气 = 随机.real();
	奖励.已获得奇迹晶石数量 = 运气 < 奇迹宝石2个概率 ? 2 : 运气 < 奇迹宝石2个概率 + 奇迹宝石1个概率 ? 1 : 0;
	return 结果;
}

std::string DailyChestCoinShopItem::获取奖励描述() const {
	auto 描述 = 填入数量(描述格式, 已获得渡鸦铜币数量);
	return 已获得奇迹晶石数量 > 0 ? 描述 + 填入数量("，并获得%d个奇迹宝石", 已获得奇迹晶石数量) : 描述;
}

#include "code/shop_item/补给/daily_gem_shop_item.h"
#include "engine/system/log.h"

DEFINE_FIELDS(DailyGemShopItem, field_range("奇迹晶石数量", 1, 1000))

DailyGemShopItem::DailyGemShopItem() {
	标题 = "获得奇迹宝石";
	描述格式 = "获得%d个奇迹宝石";
}

Res<DailyGemShopItem> DailyGemShopItem::创建奖励结果() const {
	if (!是否配置有效()) return log_error("[每日奇迹宝石商品] 发放数量配置无效。"), nullptr;
	auto 结果 = copy_resource(*this, CopyDepth::Deep).as<DailyGemShopItem>();
	结果.edit().已获得奇迹晶石数量 = 奇迹晶石数量;
	return 结果;
}

#include "code/商店/shop_price_catalog_data.h"

DEFINE_FIELDS(ShopPriceCatalogData)

template <class T> static T 查表(const std::map<Id, T>& 表, Id 物品标识, T 缺省) {
	auto 找到 = 表.find(物品标识);
	return 找到 == 表.end() ? 缺省 : 找到->second;
}

int ShopPriceCatalogData::获取价格(Id 物品标识, int 回退价格) const {
	return std::max(查表(标准价格表, 物品标识, 回退价格), 0);
}

bool ShopPriceCatalogData::商店是否启用(Id 物品标识) const { return 查表(商店启用表, 物品标识, true); }

Id ShopPriceCatalogData::获取分类(Id 物品标识) const { return 查表(分类表, 物品标识, Id()); }

int ShopPriceCatalogData::获取单局购买上限(Id 物品标识) const {
	return std::max(查表(单局购买上限表, 物品标识, -1), -1);
}

double ShopPriceCatalogData::获取购买后权重倍率(Id 物品标识, int 已购买次数) const {
	auto 规则 = 购买后权重规则表.find(物品标识);
	if (已购买次数 <= 0 || 规则 == 购买后权重规则表.end() || 规则->second.empty()) return 1;
	auto& 倍率 = 规则->second;
	return std::max(倍率[std::min(std::size_t(已购买次数), 倍率.size()) - 1], 0.0);
}

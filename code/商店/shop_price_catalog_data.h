#pragma once
#include "code/物品/物品定义.h"

// Prices and other rules for single items in shops. An item that isn't in a table has the default.
class ShopPriceCatalogData : public Resource {
public:
	int 获取价格(Id 物品标识, int 回退价格 = 1) const;
	bool 商店是否启用(Id 物品标识) const;
	Id 获取分类(Id 物品标识) const;
	int 获取单局购买上限(Id 物品标识) const; // −1: no limit
	// The factor for an item's weight after 已购买次数 purchases of it in this run.
	double 获取购买后权重倍率(Id 物品标识, int 已购买次数) const;

	std::string 数据版本; // for designers
	std::map<Id, int> 标准价格表;
	std::map<Id, bool> 商店启用表;
	std::map<Id, 稀有度> 稀有度表; // must match the items' definitions
	std::map<Id, Id> 分类表;
	std::map<Id, int> 单局购买上限表;
	// For each item the factors of its weight: after one purchase, after two, and so on. When there are more purchases
	// than factors, the factor at the end of the list is used.
	std::map<Id, std::vector<double>> 购买后权重规则表;

	FIELDS(ShopPriceCatalogData, Resource, 数据版本, 标准价格表, 商店启用表, 稀有度表, 分类表, 单局购买上限表,
	       购买后权重规则表)
};

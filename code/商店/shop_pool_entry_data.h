#pragma once
#include "code/物品/物品定义.h"

enum class 商品大类枚举 : std::uint8_t { 未分类, 武器装备, 圣遗物, 奇迹物, 经济物, 药水 };
ENUM_NAMES(商品大类枚举, 未分类, 武器装备, 圣遗物, 奇迹物, 经济物, 药水)

// An item that shops and chests may offer.
struct ShopPoolEntryData {
	Id 物品标识;
	Res<物品定义> 物品资源; // if set, used instead of 物品标识
	商品大类枚举 商品大类 = 商品大类枚举::未分类;
	double 基础权重 = 1;
	std::vector<Id> 标签; // a stage can change the weights of all entries with the same tag
	int 最低事件等级 = 1;
	int 最高事件等级 = -1; // −1: no limit

	bool 匹配事件等级(int 事件等级) const {
		return 事件等级 >= 最低事件等级 && (最高事件等级 < 0 || 事件等级 <= 最高事件等级);
	}

	STRUCT_FIELDS(ShopPoolEntryData, 物品标识, 物品资源, 商品大类, 基础权重, 标签, 最低事件等级, 最高事件等级)
};

// A pack of entries. A stage offers all of them or none.
class ItemPackData : public Resource {
public:
	Id 拓展包标识;
	std::string 显示名称; // for designers
	std::vector<ShopPoolEntryData> 条目列表;

	FIELDS(ItemPackData, Resource, 拓展包标识, 显示名称, 条目列表)
};

#pragma once
#include "code/物品/物品定义.h"

// A plain item: goods to sell, materials, potions, miracle items.
class ItemResource : public 物品定义 {
public:
	virtual Id 获取道具类型名() const { return "普通道具"; }
	int 获取最大堆叠数量() const override { return 允许堆叠 ? std::max(最大堆叠数量, 1) : 1; }

	bool 允许堆叠 = true;
	int 最大堆叠数量 = 99;

	FIELDS(ItemResource, 物品定义, 允许堆叠, 最大堆叠数量)
};

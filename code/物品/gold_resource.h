#pragma once
#include "code/物品/item_resource.h"

// Gold as a possible item in a chest.
class GoldResource : public ItemResource {
public:
	Id 获取道具类型名() const override { return "金币"; }
	int 获取金币数量() const { return std::max(金币数量, 0); }

	int 金币数量 = 1; // how much gold one piece of this item gives

	FIELDS(GoldResource, ItemResource, 金币数量)
};

#pragma once
#include "code/核心/操作结果.h"
#include "code/物品/物品定义.h"

class Tree;

// An item that can't be worn: goods to sell, materials, potions, miracle items.
class ItemResource : public 物品定义 {
public:
	virtual Id 获取道具类型名() const { return "普通道具"; }
	int 获取最大堆叠数量() const override { return 允许堆叠 ? std::max(最大堆叠数量, 1) : 1; }
	// For items that are used without choosing a hero. After a successful 直接使用, the caller must remove one piece.
	virtual bool 可以直接使用() const { return false; }
	virtual 操作结果 直接使用(Tree& 树) const { return 失败("not_usable"); }

	bool 允许堆叠 = true;
	int 最大堆叠数量 = 99;

	FIELDS(ItemResource, 物品定义, 允许堆叠, 最大堆叠数量)
};

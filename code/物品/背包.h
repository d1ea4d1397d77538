#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class Tree;
class 物品定义;

// The player's backpack in a run, as others see it.
class 背包 {
public:
	static constexpr Id 组名 = "inventory_panels_ui"; // it is in this group
	static 背包* 查找(const Tree& 树);                // null where there is none

	virtual ~背包() = default;
	// The whole quantity or nothing.
	virtual 操作结果 尝试添加物品(Res<物品定义> 物品, int 数量 = 1) = 0;
	virtual std::vector<Res<物品定义>> 获取全部背包物品列表() const { return {}; } // one for each place that is taken
	virtual int 获取物品总数量(const 物品定义& 物品) const { return 0; }           // of this very object
	virtual bool 整备背包排序() { return false; } // puts everything together by its kind; false: this one cannot
};

#pragma once
#include "engine/core/object.h"
#include "engine/core/resource.h"

class 主角色;
class 物品定义;

struct 投放结果 {
	bool success = false;  // the drop was taken
	bool consumed = false; // one of the items was used up
	Ref<主角色> target_role;
};

// A control on which a consumable from the backpack can be dropped, to be used on its hero. The backpack asks the ones
// that can be seen, in the tree's order, and takes the first under the finger that would have the item.
class 消耗品投放目标 {
public:
	static constexpr Id 组名 = "consumable_drop_targets_ui";

	virtual ~消耗品投放目标() = default;
	virtual Rect 获取拖拽判定矩形() const = 0; // design pixels of the screen
	bool can_receive_consumable_item(const Res<物品定义>& 物品);
	投放结果 尝试接收消耗品(const Res<物品定义>& 物品);

protected:
	virtual 主角色* 投放目标角色() = 0; // null for none
};

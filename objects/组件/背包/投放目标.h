#pragma once
#include "code/核心/操作结果.h"
#include "code/物品/物品堆.h"
#include "engine/core/object.h"

class EquipNode;
class Tree;
class 主角色;

// What the player drops: a stack out of the backpack, or a piece that a hero wears.
struct 投放物 {
	物品堆 内容;
	Vec2 位置;             // of the finger, in design pixels of the screen
	Ref<EquipNode> 穿着者; // null: it comes out of the backpack
	Id 槽位名;             // of the wearer's
};

struct 投放结果 : 操作结果 {
	int 接收数量 = 0;      // what leaves the place that it comes from
	物品堆 换回;           // what comes there in its stead
	bool 展示换回 = false; // tell the player what that is
	int 目标格 = -1;       // which place of the target took it, where that counts them
};

// The groups of controls on which items are dropped.
namespace 投放组 {
inline constexpr Id 熔炉 = "magic_forge_input_panels_ui", 售出栏 = "shop_sell_panels_ui",
                    消耗品 = "consumable_drop_targets_ui", 装备栏 = "equipment_bars_ui",
                    背包面板 = "inventory_panels_ui";
}

// A control on which items can be dropped. Whoever asks it takes out of the place that the item comes from what the
// answer says.
class 投放目标 {
public:
	virtual ~投放目标() = default;
	virtual Rect 获取拖拽判定矩形() const = 0; // design pixels of the screen
	virtual bool 可以接收(const 投放物& 物) = 0;
	virtual 投放结果 尝试接收(const 投放物& 物) = 0;
	// After a double tap: wherever there is room for it.
	virtual 投放结果 尝试快速接收(投放物 物) {
		物.位置 = 获取拖拽判定矩形().center();
		return 尝试接收(物);
	}
	// While this one is open, a tap on such an item of the backpack is enough to hand over one of it.
	virtual bool 点击即收(const 投放物& 物) const { return false; }
	// It has refused after a double tap: the player is shown what else can be done with the item.
	virtual bool 拒绝后选择() const { return false; }
	// The place that it comes from cannot let go of it, so it goes back there.
	virtual void 撤销接收(const 投放物& 物, const 投放结果& 结果) {}

	// The first one of a group that can be seen and would have it. On a drop, it also lies under the finger.
	static 投放目标* 查找(const Tree& 树, Id 组, const 投放物& 物, bool 指针下 = true);
};

// One whose hero is given what can be drunk or eaten.
class 消耗品投放目标 : public 投放目标 {
public:
	bool 可以接收(const 投放物& 物) override;
	投放结果 尝试接收(const 投放物& 物) override;

protected:
	virtual 主角色* 投放目标角色() = 0; // null for none
};

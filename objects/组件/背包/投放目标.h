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
	Vec2 位置;             // the finger's position, in design pixels of the screen
	Ref<EquipNode> 穿着者; // null: the item comes from the backpack
	Id 槽位名;             // the slot in which 穿着者 wears the item
	bool 搁着 = false;     // it lies among the backpack's normal items, where a miracle item doesn't work
};

struct 投放结果 : 操作结果 {
	int 接收数量 = 0;      // the quantity to remove from where the item came from
	物品堆 换回;           // the item that the source gets in exchange
	bool 展示换回 = false; // show the player the details of 换回
	int 目标格 = -1;       // the target's cell that has taken the item, if its cells are numbered
};

// The groups of controls on which items are dropped.
namespace 投放组 {
inline constexpr Id 熔炉 = "magic_forge_input_panels_ui", 售出栏 = "shop_sell_panels_ui",
                    消耗品 = "consumable_drop_targets_ui", 装备栏 = "equipment_bars_ui",
                    背包面板 = "inventory_panels_ui";
}

// A control on which items can be dropped. After a successful drop, the caller uses 投放结果 to remove the item from
// where it came from.
class 投放目标 {
public:
	virtual ~投放目标() = default;
	virtual Rect 获取拖拽判定矩形() const = 0; // design pixels of the screen
	virtual bool 可以接收(const 投放物& 物) = 0;
	virtual 投放结果 尝试接收(const 投放物& 物) = 0;
	// Called after a double tap: the item goes wherever there is room.
	virtual 投放结果 尝试快速接收(投放物 物) {
		物.位置 = 获取拖拽判定矩形().center();
		return 尝试接收(物);
	}
	// Whether a single tap on this item in the backpack hands over one piece while the target is open.
	virtual bool 点击即收(const 投放物& 物) const { return false; }
	// Whether the player is shown the item's other actions after the target has refused a double tap.
	virtual bool 拒绝后选择() const { return false; }
	// Undoes a drop. Called if the item couldn't be removed from where it came from.
	virtual void 撤销接收(const 投放物& 物, const 投放结果& 结果) {}

	// The first visible target of a group that accepts the item. `指针下`: the target must also lie under the finger.
	static 投放目标* 查找(const Tree& 树, Id 组, const 投放物& 物, bool 指针下 = true);
};

// A target that gives consumables to its hero.
class 消耗品投放目标 : public 投放目标 {
public:
	bool 可以接收(const 投放物& 物) override;
	投放结果 尝试接收(const 投放物& 物) override;

protected:
	virtual 主角色* 投放目标角色() = 0; // null: there is no hero
};

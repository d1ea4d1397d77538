#pragma once
#include "engine/ui/control.h"
#include "objects/组件/背包/投放目标.h"

class scroll_container_滑动块;
class 物品格子;

// A control from which items can be dragged, such as the backpack or an equipment bar.
class 拖拽来源 {
public:
	virtual ~拖拽来源() = default;
	// The present content of a cell; empty: it can't be dragged.
	virtual 投放物 获取投放物(物品格子& 格子) = 0;
	// The groups of drop targets (投放组) to which the item is offered, in this order.
	virtual std::span<const Id> 投放次序() const = 0;
	// Called when a target has taken the item: removes the item from the source. Returns false if the item can't be
	// removed; the target must then give it back.
	virtual bool 交出(物品格子& 格子, const 投放物& 物, const 投放结果& 结果) = 0;
	// Called when no target has taken the item: the player may have moved it to another cell of this source or of the
	// backpack.
	virtual void 自行放下(物品格子& 格子, const 投放物& 物);
	// Number of the backpack's cell that `格子` shows; −1: none.
	virtual int 获取格号(const 物品格子& 格子) const { return -1; }
	// Number of the backpack's cell that is visible at `屏幕位置`; −1: none.
	static int 查找格号(Tree& 树, Vec2 屏幕位置);
};

// Carries an item under the finger until the finger lifts, then offers the item to the drop targets. The only node
// of this class is a child of 背包面板节点.
class 选中格子 : public Control {
public:
	选中格子();
	static 选中格子* 查找(const Tree& 树);
	// An item that is still being dragged is dropped first.
	void 开始拖拽(拖拽来源& 来源, 物品格子& 格子);
	void 放弃拖拽(); // the item stays where it was
	bool 正在拖拽() const { return bool(_物品); }

	// For a double tap: hands over a single piece without dragging. True: a target has taken it.
	static bool 快速投放(拖拽来源& 来源, 物品格子& 格子, Id 投放组);

	void enter() override;
	void ready() override;
	void input(InputEvent& event) override;
	FIELDS(选中格子, Control)

private:
	struct 手指 {
		Vec2 起点, 位置;
	};
	void 移动();
	void 放下();
	void 收起();

	std::map<int, 手指> _手指; // all fingers on the screen; −1: the mouse
	int _携带手指 = 0;
	Ref<拖拽来源> _来源;
	Ref<物品格子> _格子, _预览;
	Res<物品定义> _物品; // the dragged item; null: none
	Ref<scroll_container_滑动块> _列表;
};

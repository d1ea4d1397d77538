#pragma once
#include "engine/ui/control.h"
#include "objects/组件/背包/投放目标.h"

class scroll_container_滑动块;
class 物品格子;

// Where items can be lifted off: the backpack, the equipment bars.
class 拖拽来源 {
public:
	virtual ~拖拽来源() = default;
	// What a cell holds now; nothing: it cannot be carried away.
	virtual 投放物 获取投放物(物品格子& 格子) = 0;
	// The groups of drop targets (投放组) that are asked for it, in their order.
	virtual std::span<const Id> 投放次序() const = 0;
	// A target has taken it. False: it cannot be let go, and the target gives it back.
	virtual bool 交出(物品格子& 格子, const 投放物& 物, const 投放结果& 结果) = 0;
	// No target wanted it: perhaps it was only moved to another place of its own, or of the backpack.
	virtual void 自行放下(物品格子& 格子, const 投放物& 物);
	// Which place of the backpack a cell shows; −1: none.
	virtual int 获取格号(const 物品格子& 格子) const { return -1; }
	// Of the cell that is to be seen there.
	static int 查找格号(Tree& 树, Vec2 屏幕位置);
};

// Carries an item under the finger until that lets go, and offers it to the drop targets. There is one for all, below
// the backpack's host.
class 选中格子 : public Control {
public:
	选中格子();
	static 选中格子* 查找(const Tree& 树);
	// One that is still on its way is dropped first.
	void 开始拖拽(拖拽来源& 来源, 物品格子& 格子);
	void 放弃拖拽(); // nothing moves
	bool 正在拖拽() const { return bool(_物品); }

	// A single piece without a finger, after a double tap. True: somebody has taken it.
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

	std::map<int, 手指> _手指; // all that are down; −1 is the mouse
	int _携带手指 = 0;
	Ref<拖拽来源> _来源;
	Ref<物品格子> _格子, _预览;
	Res<物品定义> _物品; // what was lifted; null: nothing is being carried
	Ref<scroll_container_滑动块> _列表;
};

#pragma once
#include "engine/ui/boxes.h"
#include "objects/组件/背包/选中格子.h"

class 物品格子;

// Cells into which the player lays items for a while, to sell or to forge them. What lies here is in no backpack and on
// no hero. Items come and go as everywhere: dragged, or after two taps. They go back to where they came from: to the
// hero, if his slot is still free, else into the backpack.
class 寄放栏 : public Panel, public 投放目标, public 拖拽来源 {
public:
	Signal<> 内容变化;

	// Where an item of the player's would lie, and how many of it. Nothing of it: it is refused, with a message if the
	// player should know why. Set by the page to which the cells belong.
	struct 安排 {
		int 格 = -1, 数量 = 0;
		std::string 拒绝提示;
	};
	std::function<安排(const 投放物& 物)> 安排物品;
	std::function<bool(const 物品定义& 物品)> 接受;     // does the page want such a thing at all?
	std::function<bool(const 物品定义& 物品)> 单击存取; // one tap moves one of it

	int 格数() const;
	const 物品堆& 获取内容(int 格) const;
	void 设置内容(int 格, 物品堆 新的);  // what the page itself makes of it
	void 清空(int 格);                   // it is used up
	EquipNode* 获取穿着者(int 格) const; // from whom it was taken; null: out of the backpack
	Id 获取来源槽位(int 格) const;
	操作结果 交还(int 格, const Res<物品定义>& 物品); // this one, to where the cell's content came from

	bool 尝试退回(int 格); // the player is told when there is no room
	bool 尝试全部退回();   // all or nothing
	void 结束拖拽();       // before a button acts on what lies here; nothing moves

	Rect 获取拖拽判定矩形() const override { return screen_rect(); }
	bool 可以接收(const 投放物& 物) override;
	投放结果 尝试接收(const 投放物& 物) override;
	bool 点击即收(const 投放物& 物) const override;
	void 撤销接收(const 投放物& 物, const 投放结果& 结果) override;

	投放物 获取投放物(物品格子& 格子) override;
	std::span<const Id> 投放次序() const override;
	bool 交出(物品格子& 格子, const 投放物& 物, const 投放结果& 结果) override;

	double 双击取回间隔 = 0.32; // seconds

	void ready() override;
	FIELDS(寄放栏, Panel, 双击取回间隔)
};

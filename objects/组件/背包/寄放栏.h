#pragma once
#include "engine/ui/boxes.h"
#include "objects/组件/背包/选中格子.h"

class Button;
class 物品格子;

// Cells into which the player puts items for a while, to sell or to forge them: all 物品格子 below this panel. Items
// here belong neither to the backpack nor to a hero. The player moves them by dragging or by a double tap. A piece
// that a hero wore returns to him if his slot is still free. All other items return into the backpack.
class 寄放栏 : public Panel, public 投放目标, public 拖拽来源 {
public:
	Signal<> 内容变化;
	Signal<> 收到物品; // the player has put in an item; sent after 内容变化

	// --- Set by the page to which the cells belong
	std::function<bool(const 投放物& 物)> 接受; // whether the page takes this item now; empty: it takes everything
	// Whether a single tap moves one piece of this item into a cell or back.
	std::function<bool(const 投放物& 物)> 单击存取;
	// The cell and the quantity for a new item. 数量 0: the item is refused, and 拒绝提示 tells the player why. Without
	// 安排物品 the item goes into the cell under the finger, in exchange for its content, or into a free cell.
	struct 安排 {
		int 格 = -1, 数量 = 0;
		std::string 拒绝提示;
	};
	std::function<安排(const 投放物& 物)> 安排物品;

	// --- Called by the page
	int 格数() const { return int(_各处.size()); }
	const 物品堆& 获取内容(int 格) const;
	void 设置内容(int 格, 物品堆 新的); // an item that differs from the former one counts as coming from the backpack
	void 清空(int 格) { 设置内容(格, {}); }
	// Returns `什么` to where the content of `格` came from. The cell itself doesn't change.
	操作结果 交还(int 格, const 物品堆& 什么);

	bool 可全部退回() const;       // whether there is room for everything
	bool 尽量全部退回();           // true: nothing is left in the cells
	void 清场();                   // empties all cells; if the backpack is full, the items wait until it has room
	void 结束拖拽();               // cancels a drag; call this before a button acts on the contents
	void 点亮(Button& 按钮) const; // makes the button golden while 可动手 is true
	bool 锁定 = false;             // the player can neither put in nor take out items

	// --- Dragging
	Rect 获取拖拽判定矩形() const override { return screen_rect(); }
	bool 可以接收(const 投放物& 物) override { return 物.内容 && !锁定 && (!接受 || 接受(物)); }
	投放结果 尝试接收(const 投放物& 物) override { return 放入(物, 指下格(物.位置)); }
	投放结果 尝试快速接收(投放物 物) override { return 放入(物, -1); }
	bool 点击即收(const 投放物& 物) const override { return 单击存取 && 单击存取(物); }
	bool 拒绝后选择() const override { return 被拒后选择; }
	void 撤销接收(const 投放物& 物, const 投放结果& 结果) override;

	投放物 获取投放物(物品格子& 格子) override;
	std::span<const Id> 投放次序() const override;
	bool 交出(物品格子& 格子, const 投放物& 物, const 投放结果& 结果) override;
	void 自行放下(物品格子& 格子, const 投放物& 物) override;

	double 长按拖拽时长 = 0.2, 双击取回间隔 = 0.32; // seconds
	std::string 已满提示 = "没有空位了", 无法退回提示 = "背包已满，无法退回物品";
	// if the panel refuses an item after a double tap, the player is shown other actions for the item
	bool 被拒后选择 = false;

	void ready() override;
	FIELDS(寄放栏, Panel, 长按拖拽时长, 双击取回间隔, 已满提示, 无法退回提示, 被拒后选择)

protected:
	virtual bool 可动手() const; // whether the page can act on the contents; by default true if there are any

private:
	struct 一处 {
		Ref<物品格子> 格子;
		投放物 来处; // the drop that has brought the cell's content
	};
	int 格号(const 物品格子& 格子) const;
	int 指下格(Vec2 屏幕位置) const; // −1: none
	int 自由格(const 投放物& 物, int 指下) const;
	投放结果 放入(const 投放物& 物, int 指下);
	void 放上(int 格, 物品堆 新的, 投放物 来处);

	void 提起(物品格子& 格子);
	void 点击(物品格子& 格子);

	std::vector<一处> _各处;
	投放物 _原来处; // the 来处 that the last drop has replaced, in case that drop is undone
};

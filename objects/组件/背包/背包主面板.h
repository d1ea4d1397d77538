#pragma once
#include "code/物品/背包.h"
#include "engine/time/tween.h"
#include "engine/ui/boxes.h"
#include "objects/组件/背包/选中格子.h"

class ScrollBox;
class 背包选择栏;

// The panel of the open backpack, with the miracle row above the other cells. Its child 背包 owns the items; the panel
// shows them, and the player moves them here.
class 背包主面板 : public Panel, public 背包显示, public 投放目标, public 拖拽来源 {
public:
	物品格子* 获取格子控件(int 格号) const; // null: the panel doesn't show this cell

	Control* 获取场景物品飞行目标(int 格号) override;
	void 播放场景物品格子弹跳(int 格号) override;

	// As a 投放目标 the panel takes items that come from heroes or from the shop.
	Rect 获取拖拽判定矩形() const override { return screen_rect(); }
	bool 可以接收(const 投放物& 物) override { return bool(物.内容); }
	投放结果 尝试接收(const 投放物& 物) override;
	void 撤销接收(const 投放物& 物, const 投放结果& 结果) override;

	投放物 获取投放物(物品格子& 格子) override;
	std::span<const Id> 投放次序() const override;
	bool 交出(物品格子& 格子, const 投放物& 物, const 投放结果& 结果) override;
	int 获取格号(const 物品格子& 格子) const override;

	double 双击售出间隔 = 0.32; // seconds that a tap waits for a second one

	void enter() override;
	void ready() override;
	FIELDS(背包主面板, Panel, 双击售出间隔)

private:
	void 刷新();
	void 刷新背包行显示();
	void 刷新更多提示();

	void 处理点击(物品格子& 格子);
	void 处理双击(物品格子& 格子);
	void 关闭详情();
	void 打开选择栏(物品格子& 格子);
	void 提起(物品格子& 格子);

	Ref<背包> _包;
	Ref<背包选择栏> _选择栏;
	Ref<ScrollBox> _列表;          // contains the normal cells
	Ref<Control> _更多;            // a sign that the list continues below
	std::vector<Ref<Control>> _行; // the rows of `_列表`
	std::vector<Ref<物品格子>> _格子;
	Tween _待打开;
};

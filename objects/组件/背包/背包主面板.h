#pragma once
#include "code/物品/背包.h"
#include "engine/ui/boxes.h"
#include "objects/组件/背包/选中格子.h"

// The opened backpack, with the miracle row above its other places. What lies in it is kept by its child 背包.
class 背包主面板 : public Panel, public 背包显示, public 投放目标, public 拖拽来源 {
public:
	物品格子* 获取格子控件(int 格号) const; // null where the panel has none
	int 获取格号(const 物品格子& 格子) const;

	Control* 获取场景物品飞行目标(int 格号) override;
	void 播放场景物品格子弹跳(int 格号) override;

	Rect 获取拖拽判定矩形() const override { return screen_rect(); }
	bool 可以接收(const 投放物& 物) override;
	投放结果 尝试接收(const 投放物& 物) override;

	投放物 获取投放物(物品格子& 格子) override;
	std::span<const Id> 投放次序() const override;
	bool 交出(物品格子& 格子, const 投放物& 物, const 投放结果& 结果) override;

	FIELDS(背包主面板, Panel)
};

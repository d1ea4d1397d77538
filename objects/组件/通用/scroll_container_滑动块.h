#pragma once
#include "engine/ui/scroll_box.h"

// A list for cards and items. While the player drags an item near the list's upper or lower edge, the list scrolls by
// itself. For this, callers report each movement of the pointer.
//
// If a card contains the list and can itself be tapped, give the list `pointer_mode: Pass`: the card then gets the tap,
// unless the list moves. If lists are nested, a drag moves the one that scrolls in its direction.
class scroll_container_滑动块 : public ScrollBox {
public:
	bool 是否启用物品拖拽底部自动滚动() const { return 启用物品拖拽边缘自动滚动 && !sideways; }
	// `指针位置` is in screen coordinates.
	void 开始物品拖拽底部自动滚动(Vec2 指针位置);
	void 更新物品拖拽底部自动滚动(Vec2 指针位置);
	void 结束物品拖拽底部自动滚动();

	bool 启用物品拖拽边缘自动滚动 = false;
	double 边缘自动滚动触发高度 = 28;
	double 物品拖拽自动滚动速度 = 180; // pixels a second

	void frame(double delta) override;
	FIELDS(scroll_container_滑动块, ScrollBox, 启用物品拖拽边缘自动滚动, 边缘自动滚动触发高度, 物品拖拽自动滚动速度)

private:
	// −1 near the upper edge, 1 near the lower one, otherwise 0.
	int 滚动方向(Vec2 指针位置) const;
	std::optional<Vec2> _物品拖拽指针位置;
};

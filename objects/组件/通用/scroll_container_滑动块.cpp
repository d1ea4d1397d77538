/*
 * Scrolls the list each frame while a dragged item's pointer is held near an edge. The stored
 * pointer position also serves as the sign that a drag is active, so updates without a start are
 * ignored.
 */
#include "objects/组件/通用/scroll_container_滑动块.h"

DEFINE_FIELDS(scroll_container_滑动块, field_range("边缘自动滚动触发高度", 1, 128),
              field_range("物品拖拽自动滚动速度", 1, 1000))

void scroll_container_滑动块::开始物品拖拽底部自动滚动(Vec2 指针位置) {
	if (!是否启用物品拖拽底部自动滚动()) return;
	stop();
	_物品拖拽指针位置 = 指针位置;
}

void scroll_container_滑动块::更新物品拖拽底部自动滚动(Vec2 指针位置) {
	if (_物品拖拽指针位置) _物品拖拽指针位置 = 指针位置;
}

void scroll_container_滑动块::结束物品拖拽底部自动滚动() {
	stop();
	_物品拖拽指针位置.reset();
}

int scroll_container_滑动块::滚动方向(Vec2 指针位置) const {
	Rect 范围 = screen_rect();
	if (!范围.contains(指针位置)) return 0;
	// In a list 40 high a trigger height of 28 is cut to 20, so the two zones can't overlap.
	double 触发高度 = std::min(边缘自动滚动触发高度, 范围.size.y / 2);
	if (指针位置.y < 范围.position.y + 触发高度) return -1;
	return 指针位置.y >= 范围.end().y - 触发高度;
}

void scroll_container_滑动块::frame(double delta) {
	if (_物品拖拽指针位置 && (!是否启用物品拖拽底部自动滚动() || !visible_in_tree())) 结束物品拖拽底部自动滚动();
	if (int 方向 = _物品拖拽指针位置 ? 滚动方向(*_物品拖拽指针位置) : 0) {
		stop();
		set_offset(offset() + 方向 * 物品拖拽自动滚动速度 * delta);
	}
	ScrollBox::frame(delta);
}

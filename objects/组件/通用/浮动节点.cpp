/*
 * Moves a Control by its shift and other nodes by their position, to one end and then to the
 * other.
 */
#include "objects/组件/通用/浮动节点.h"
#include "engine/ui/control.h"

DEFINE_FIELDS(浮动节点, field_range("浮动幅度", 0, 256), field_range("浮动半周期", 0.05, 10))

浮动节点::浮动节点() {
	随机相位 = true;
	随机相位最大延迟 = 0.8;
}

Id 浮动节点::属性(const CanvasNode& 目标) const {
	return dynamic_cast<const Control*>(&目标) ? Id("shift") : Id("position");
}

void 浮动节点::编排(Tween& 循环, CanvasNode& 目标) {
	Vec2 中间 = 基准<Vec2>(), 偏移 = 浮动方向.dot(浮动方向) > 0.0001 ? 浮动方向.normalized() : Vec2{0, -1};
	偏移 = 偏移 * (浮动模式 == 浮动方式::向反方向 ? -浮动幅度 : 浮动幅度);
	// With a base y of 100, an upward direction and 浮动幅度 6, 围绕基准 moves between 94 and 106, 向方向
	// between 94 and 100.
	Vec2 另一端 = 浮动模式 == 浮动方式::围绕基准 ? 中间 - 偏移 : 中间;
	循环.to(目标, 属性(目标), 中间 + 偏移, 浮动半周期).ease(曲线).then();
	循环.to(目标, 属性(目标), 另一端, 浮动半周期).ease(曲线);
}

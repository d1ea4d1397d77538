#pragma once
#include "objects/组件/通用/循环动效.h"

enum class 浮动方式 : std::uint8_t { 围绕基准, 向方向, 向反方向 };
ENUM_NAMES(浮动方式, 围绕基准, 向方向, 向反方向)

// Lets its target bob: around its place, or from there to one side and back. A control is only drawn shifted, and keeps
// its place in its container.
class 浮动节点 : public 循环动效 {
public:
	浮动节点();
	void 开始浮动() { 开始(); }
	void 停止浮动() { 停止(停止时复位); }
	void 停止浮动并回到基准() { 停止(true); }
	void 停止浮动但保持当前位置() { 停止(false); }
	void 重启浮动() { 重启(); }
	void 设置基准为当前位置() { 设置基准(); }

	double 浮动幅度 = 6; // pixels
	double 浮动半周期 = 0.8;
	Vec2 浮动方向{0, -1};
	浮动方式 浮动模式 = 浮动方式::围绕基准;

	FIELDS(浮动节点, 循环动效, 浮动幅度, 浮动半周期, 浮动方向, 浮动模式)

private:
	bool 有幅度() const override { return 浮动幅度 > 0; }
	Id 属性(const CanvasNode& 目标) const override;
	void 编排(Tween& 循环, CanvasNode& 目标) override;
};

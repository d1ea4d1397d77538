/*
 * Declares a fading effect on top of 循环动效, which handles starting, stopping and the base value;
 * this class supplies only the animated field, the movements of a round and their settings.
 */
#pragma once
#include "objects/组件/通用/循环动效.h"

enum class 浮现方式 : std::uint8_t { 先隐后现, 先现后隐 };
ENUM_NAMES(浮现方式, 先隐后现, 先现后隐)

// Lets its target fade out and in again.
class 浮现节点 : public 循环动效 {
public:
	浮现节点();
	void 开始浮现() { 开始(); }
	void 停止浮现() { 停止(停止时复位); }
	void 停止浮现并恢复原透明度() { 停止(true); }
	void 停止浮现但保持当前透明度() { 停止(false); }
	void 重启浮现() { 重启(); }
	void 设置基准为当前透明度() { 设置基准(); }

	bool 只变自身 = false; // true: the target's children stay visible
	浮现方式 浮现模式 = 浮现方式::先隐后现;
	double 最小透明度 = 0.35, 最大透明度 = 1;
	// With the defaults a round takes 1.66 seconds: two fades of 0.75 and two rests of 0.08.
	double 淡隐时间 = 0.75, 淡现时间 = 0.75;
	double 隐后停留 = 0.08, 现后停留 = 0.08;

	FIELDS(浮现节点, 循环动效, 只变自身, 浮现模式, 最小透明度, 最大透明度, 淡隐时间, 淡现时间, 隐后停留, 现后停留)

private:
	Id 属性(const CanvasNode&) const override { return 只变自身 ? Id("self_tint.a") : Id("tint.a"); }
	void 编排(Tween& 循环, CanvasNode& 目标) override;
};

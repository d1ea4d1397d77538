/*
 * Fades the target to two opacities in turn, with a rest after each, in the order that 浮现模式
 * chooses.
 */
#include "objects/组件/通用/浮现节点.h"

DEFINE_FIELDS(浮现节点, field_range("最小透明度", 0, 1), field_range("最大透明度", 0, 1),
              field_range("淡隐时间", 0.05, 10), field_range("淡现时间", 0.05, 10), field_range("隐后停留", 0, 10),
              field_range("现后停留", 0, 10))

浮现节点::浮现节点() {
	随机相位 = true;
	随机相位最大延迟 = 0.6;
}

void 浮现节点::编排(Tween& 循环, CanvasNode& 目标) {
	// The limits may be set in either order: 1 and 0.35 still give 0.35 as 低.
	auto [低, 高] = std::minmax(最小透明度, 最大透明度);
	auto 隐 = [&, 低 = 低] { 循环.to(目标, 属性(目标), 低, 淡隐时间).ease(曲线).then().wait(隐后停留); };
	auto 现 = [&, 高 = 高] { 循环.to(目标, 属性(目标), 高, 淡现时间).ease(曲线).then().wait(现后停留); };
	bool 先隐 = 浮现模式 == 浮现方式::先隐后现;
	先隐 ? 隐() : 现();
	循环.then();
	先隐 ? 现() : 隐();
}

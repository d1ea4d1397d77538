/*
 * Describes one round of swinging for the loop of the base class: to the far side, then back to
 * the starting side.
 */
#include "objects/组件/通用/晃动节点.h"

DEFINE_FIELDS(晃动节点, field_range("自定义基准角度", -360, 360), field_range("晃动角度", 0, 180),
              field_range("单程时间", 0.03, 10), field_range("正角停留", 0, 5), field_range("负角停留", 0, 5))

namespace {
constexpr double 度 = std::numbers::pi / 180;
}

void 晃动节点::已取基准() {
	if (自定义基准角度) 替换基准(*自定义基准角度 * 度);
}

void 晃动节点::编排(Tween& 循环, CanvasNode& 目标) {
	bool 正先 = 起始方向 == 晃动起始::正角;
	double 中间 = 基准<double>(), 偏角 = (正先 ? 晃动角度 : -晃动角度) * 度;
	// With a base of 0 and an angle of 6, 正角 starts at +6, goes to -6 and returns, so the rounds
	// join without a jump.
	if (启动时先设置到起始角) 立即置于(目标, 中间 + 偏角);
	循环.to(目标, "rotation", 中间 - 偏角, 单程时间).ease(曲线).then().wait(正先 ? 负角停留 : 正角停留).then();
	循环.to(目标, "rotation", 中间 + 偏角, 单程时间).ease(曲线).then().wait(正先 ? 正角停留 : 负角停留);
}

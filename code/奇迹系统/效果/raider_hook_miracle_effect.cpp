#include "code/奇迹系统/miracle_controller.h"

namespace {
// Enemies drop 经济物 (items that can only be sold) more often.
class RaiderHookMiracleEffect : public MiracleEffectResource {
	double 经济物掉落概率加成 = 0.1;

	static constexpr 编排参数 概率参数{
	    .参数标识 = "经济物掉落概率加成", .极性 = 数值极性::正面, .类别 = 数值类别::概率, .最小值 = 0, .最大值 = 1};
	std::vector<编排数值> 全部编排数值() const override { return {{概率参数, 经济物掉落概率加成}}; }

	double 获取经济物掉落概率加成(MiracleController& 控制器) override {
		return 获取编排数值(控制器, 概率参数, 经济物掉落概率加成);
	}
	// Called for each 经济物 that drops. It is unknown which of them are due to the hook, so all are reported.
	void 经济物实际掉落(MiracleController& 控制器) override {
		if (获取经济物掉落概率加成(控制器) > 0) 控制器.通知奇迹触发(*this);
	}

	FIELDS(RaiderHookMiracleEffect, MiracleEffectResource, 经济物掉落概率加成)
};
DEFINE_FIELDS(RaiderHookMiracleEffect, field_range("经济物掉落概率加成", 0, 1))
}

#include "code/奇迹系统/miracle_controller.h"

namespace {
// Adds gold to the first income of a fight.
class LuckyCopperMiracleEffect : public MiracleEffectResource {
	int 额外金币 = 1;
	// The number of the latest fight in which the coin has acted. Not saved, because runs are only saved between two
	// fights.
	int _触发遭遇 = 0;

	static constexpr 编排参数 额外金币参数{
	    .参数标识 = "额外金币", .极性 = 数值极性::正面, .最小值 = 0, .最大值 = 999, .取整 = 取整方式::四舍五入};
	std::vector<编排数值> 全部编排数值() const override { return {{额外金币参数, 额外金币}}; }

	void 结算金币收入(金币结算& 结算, MiracleController& 控制器) override {
		if (!控制器.是否处于敌人遭遇() || 结算.原始金币 <= 0) return;
		const int 这场 = 控制器.获取当前敌人遭遇序号();
		if (std::exchange(_触发遭遇, 这场) == 这场) return;
		const int 额外 = int(获取编排数值(控制器, 额外金币参数, 额外金币));
		结算.原始金币 += 额外;
		结算.到账金币 += 额外;
		控制器.通知奇迹触发(*this);
	}

	FIELDS(LuckyCopperMiracleEffect, MiracleEffectResource, 额外金币)
};
DEFINE_FIELDS(LuckyCopperMiracleEffect, field_range("额外金币", 0, 99))
}

/*
 * Joins the settlement of gold income and raises small amounts from one source, up to a limit for
 * each fight. The count is stored with the number of its fight, and 本场次数 treats a count from
 * another fight as 0, so nothing has to be reset when a fight starts. The limit and the
 * description both read the count through that method.
 */
#include "code/奇迹系统/miracle_controller.h"

namespace {
struct 零钱串状态 {
	int 遭遇序号 = 0, 本场已触发次数 = 0;
	STRUCT_FIELDS(零钱串状态, 遭遇序号, 本场已触发次数)
};
DEFINE_FIELDS(零钱串状态, field_range("本场已触发次数", 0, 99))

// Adds gold when the party picks up a small amount. This works only a few times; each new fight resets the count.
class CrowCoinStringMiracleEffect : public MiracleEffectResource {
	int 小额收入上限 = 2, 额外金币 = 1, 每场触发上限 = 3;
	零钱串状态 状态;

	static constexpr 编排参数 小额收入上限参数{
	    .参数标识 = "小额收入上限", .极性 = 数值极性::正面, .最小值 = 1, .最大值 = 999, .取整 = 取整方式::向下};
	static constexpr 编排参数 额外金币参数{
	    .参数标识 = "额外金币", .极性 = 数值极性::正面, .最小值 = 0, .最大值 = 999, .取整 = 取整方式::四舍五入};
	static constexpr 编排参数 每场触发上限参数{.参数标识 = "每场触发上限",
	                                           .极性 = 数值极性::正面,
	                                           .类别 = 数值类别::次数,
	                                           .最小值 = 0,
	                                           .最大值 = 99,
	                                           .取整 = 取整方式::向下};
	std::vector<编排数值> 全部编排数值() const override {
		return {{小额收入上限参数, 小额收入上限}, {额外金币参数, 额外金币}, {每场触发上限参数, 每场触发上限}};
	}

	奇迹效果状态 本局状态() override { return 状态; }

	void 结算金币收入(金币结算& 结算, MiracleController& 控制器) override {
		if (结算.来源 != Id("普通收入") || 结算.原始金币 <= 0) return;
		// Compares the amount as earlier effects have left it, not the first one.
		if (double(结算.原始金币) > 获取编排数值(控制器, 小额收入上限参数, 小额收入上限)) return;
		if (本场次数(控制器) >= 上限(控制器)) return;
		// The right side is computed before the assignment, so 本场次数 still sees the old state. With
		// 3 uses stored for fight 4, the first use in fight 5 stores {5, 1}.
		状态 = {控制器.获取当前敌人遭遇序号(), 本场次数(控制器) + 1};
		const int 额外 = int(获取编排数值(控制器, 额外金币参数, 额外金币));
		// Raising 原始金币 as well means that later effects see the larger income: 2 becomes 3, which
		// is above a limit of 2.
		结算.原始金币 += 额外;
		结算.到账金币 += 额外;
		控制器.通知奇迹触发(*this);
	}

	std::string 获取当前积累提示(MiracleController& 控制器) override {
		if (!控制器.是否处于敌人遭遇()) return {};
		return "本场已触发：" + std::to_string(本场次数(控制器)) + "/" + std::to_string(上限(控制器));
	}

	int 上限(MiracleController& 控制器) const { return int(获取编排数值(控制器, 每场触发上限参数, 每场触发上限)); }
	int 本场次数(const MiracleController& 控制器) const {
		return 状态.遭遇序号 == 控制器.获取当前敌人遭遇序号() ? 状态.本场已触发次数 : 0;
	}

	FIELDS(CrowCoinStringMiracleEffect, MiracleEffectResource, 小额收入上限, 额外金币, 每场触发上限)
};
DEFINE_FIELDS(CrowCoinStringMiracleEffect, field_range("小额收入上限", 1, 99), field_range("额外金币", 1, 99),
              field_range("每场触发上限", 0, 99))
}

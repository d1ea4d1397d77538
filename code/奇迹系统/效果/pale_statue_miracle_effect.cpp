/*
 * Registers a defence bonus on each hero while the item is active and removes it under the same
 * source id afterwards. A changed value is passed on by running the activation again.
 */
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"

namespace {
// All heroes have more defence.
class PaleStatueMiracleEffect : public MiracleEffectResource {
	double 全体防御加成 = 2;

	static constexpr Id 防御来源 = "pale_statue_defense";
	static constexpr 编排参数 全体防御加成参数{
	    .参数标识 = "全体防御加成", .极性 = 数值极性::正面, .最小值 = 0, .最大值 = 999, .取整 = 取整方式::四舍五入};
	std::vector<编排数值> 全部编排数值() const override { return {{全体防御加成参数, 全体防御加成}}; }

	double 加成(MiracleController& 控制器) const { return 获取编排数值(控制器, 全体防御加成参数, 全体防御加成); }

	// Includes fallen heroes, because they may be revived.
	void 激活时(MiracleController& 控制器) override {
		const double 现在 = 加成(控制器);
		for (主角色& 英雄 : 全队(*控制器.tree())) 英雄.属性节点->设置临时防御加成来源(防御来源, 现在);
	}
	void 编排数值变化时(MiracleController& 控制器) override { 激活时(控制器); }
	void 停用时(MiracleController& 控制器) override {
		for (主角色& 英雄 : 全队(*控制器.tree())) 英雄.属性节点->移除临时防御加成来源(防御来源);
	}

	// The bonus already sits in the heroes' stats, so this returns the damage as it came. It only
	// reports the item, and only for a hit that still does damage, in which defence took part and
	// the bonus is above zero.
	double 修改承受伤害(Node&, double 当前伤害, const HitResult& 结果, MiracleController& 控制器) override {
		if (当前伤害 > 0 && 结果.防御是否参与结算 && 加成(控制器) > 0) 控制器.通知奇迹触发(*this);
		return 当前伤害;
	}

	FIELDS(PaleStatueMiracleEffect, MiracleEffectResource, 全体防御加成)
};
DEFINE_FIELDS(PaleStatueMiracleEffect, field_range("全体防御加成", 0, 99))
}

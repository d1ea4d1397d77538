/*
 * Restores part of one hero's missing health when an encounter ends, with a cap set by that hero's
 * maximum.
 */
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"

namespace {
// After a fight, heals the hero with the lowest health in relation to the maximum.
class WarmCandleMiracleEffect : public MiracleEffectResource {
	double 已损失生命恢复比例 = 0.12, 单次恢复上限比例 = 0.08;

	static constexpr 编排参数 已损失生命恢复比例参数{
	    .参数标识 = "已损失生命恢复比例", .极性 = 数值极性::正面, .类别 = 数值类别::比例, .最小值 = 0, .最大值 = 1};
	static constexpr 编排参数 单次恢复上限比例参数{
	    .参数标识 = "单次恢复上限比例", .极性 = 数值极性::正面, .类别 = 数值类别::比例, .最小值 = 0, .最大值 = 1};
	std::vector<编排数值> 全部编排数值() const override {
		return {{已损失生命恢复比例参数, 已损失生命恢复比例}, {单次恢复上限比例参数, 单次恢复上限比例}};
	}

	void 敌人遭遇结束(MiracleController& 控制器) override {
		auto 英雄 = 在场英雄(*控制器.tree()).最近([](const 主角色& 谁) { return 谁.属性节点->血量比例(); });
		if (!英雄) return;
		auto& 属性 = *英雄->属性节点;
		// With a maximum of 100 and 20 health left, 12% of the missing 80 would be 9.6, but the
		// cap of 8% of 100 lowers it to 8.
		const double 恢复 =
		    (属性.最大血量 - 属性.血量) * 获取编排数值(控制器, 已损失生命恢复比例参数, 已损失生命恢复比例);
		const double 上限 = 属性.最大血量 * 获取编排数值(控制器, 单次恢复上限比例参数, 单次恢复上限比例);
		// The item counts as triggered only if health was really restored, so a hero at full
		// health causes no notice.
		if (属性.恢复血量(std::min(恢复, 上限)) > 0) 控制器.通知奇迹触发(*this);
	}

	FIELDS(WarmCandleMiracleEffect, MiracleEffectResource, 已损失生命恢复比例, 单次恢复上限比例)
};
DEFINE_FIELDS(WarmCandleMiracleEffect, field_range("已损失生命恢复比例", 0, 1), field_range("单次恢复上限比例", 0, 1))
}

/*
 * Pays for a skill in two parts, first the energy the hero still has, then health for the missing
 * points. Uses are counted in _已用 by hero and fight, and 撤销赊命 gives one back after a cancelled
 * cast.
 */
#include "code/奇迹系统/效果/本场次数.h"
#include "code/战斗/stats.h"

namespace {
// A hero without enough energy for a skill pays the rest with health, and the skill becomes stronger.
class LifeCreditMiracleEffect : public MiracleEffectResource {
	double 每点缺失精力生命比例 = 0.08, 本次技能效果倍率 = 1.4;
	int 每名角色每场次数 = 1;
	static constexpr 编排参数 次数参数{.参数标识 = "每名角色每场次数",
	                                   .极性 = 数值极性::正面,
	                                   .类别 = 数值类别::次数,
	                                   .最小值 = 1,
	                                   .最大值 = 99,
	                                   .取整 = 取整方式::向下};
	static constexpr 编排参数 生命参数{
	    .参数标识 = "每点缺失精力生命比例", .极性 = 数值极性::负面, .类别 = 数值类别::比例, .最小值 = 0, .最大值 = 1};
	static constexpr 编排参数 效果参数 = 倍率参数("本次技能效果倍率", 数值极性::正面, 0, 10);
	std::vector<编排数值> 全部编排数值() const override {
		return {{次数参数, 每名角色每场次数}, {生命参数, 每点缺失精力生命比例}, {效果参数, 本次技能效果倍率}};
	}

	消耗支付结果 尝试赊命支付(Node& 角色, Stats& 属性, double 需要精力, MiracleController& 控制器) override {
		constexpr double 误差 = 0.0001;
		const auto 不付 = 失败<消耗支付结果>(Id());
		// Must be computed before 消耗精力 empties the energy that it is measured against.
		const double 缺少精力 = 需要精力 - 属性.精力;
		if (!控制器.是否处于敌人遭遇() || 缺少精力 <= 误差) return 不付;
		int& 已用 = _已用.次数(角色, 控制器);
		if (已用 >= 获取编排数值(控制器, 次数参数, 每名角色每场次数)) return 不付;

		消耗支付结果 支付;
		支付.实际精力消耗 = 属性.精力;
		if (支付.实际精力消耗 > 0 && !属性.消耗精力(支付.实际精力消耗)) return 不付;
		// Counted only after the energy was taken, so a refusal costs no use.
		已用++;
		支付.技能效果倍率 = 获取编排数值(控制器, 效果参数, 本次技能效果倍率);
		// With 50 health, 0.08 and 2 points missing, the price is 8 health.
		const double 生命 = 属性.血量 * 获取编排数值(控制器, 生命参数, 每点缺失精力生命比例) * 缺少精力;
		// Leaves the hero at least 1 health, so the payment can't kill.
		支付.实际生命消耗 = std::clamp(生命, 0.0, std::max(属性.血量 - 1, 0.0));
		if (支付.实际生命消耗 > 0) 属性.设置血量(属性.血量 - 支付.实际生命消耗);
		控制器.通知奇迹触发(*this);
		return 支付;
	}
	void 撤销赊命(Node& 角色, MiracleController& 控制器) override {
		int& 已用 = _已用.次数(角色, 控制器);
		已用 = std::max(已用 - 1, 0); // a new fight may have reset the count to 0
	}
	本场次数 _已用;
	FIELDS(LifeCreditMiracleEffect, MiracleEffectResource, 每点缺失精力生命比例, 本次技能效果倍率, 每名角色每场次数)
};
DEFINE_FIELDS(LifeCreditMiracleEffect, field_range("每点缺失精力生命比例", 0, 1), field_range("本次技能效果倍率", 1, 5),
              field_range("每名角色每场次数", 1, 10))
}

/*
 * Counts the 经济物 in the backpack whenever the bonus is asked for, so buying or selling takes
 * effect at once. 获取全体暴击率加成 is the common source for the hit, the report and the description. A
 * report is sent only after a critical hit, not when the chance is raised.
 */
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/命中判断.h"
#include "code/核心/数值文本.h"
#include "code/物品/背包.h"

namespace {
// Each 经济物 in the backpack (an item that can only be sold) raises the party's chance of critical hits.
class EconomyCritMagnetMiracleEffect : public MiracleEffectResource {
	double 每件经济物暴击率加成 = 0.02;
	static constexpr 编排参数 每件参数{
	    .参数标识 = "每件经济物暴击率加成", .极性 = 数值极性::正面, .类别 = 数值类别::比例, .最小值 = 0, .最大值 = 1};
	std::vector<编排数值> 全部编排数值() const override { return {{每件参数, 每件经济物暴击率加成}}; }

	static int 经济物数量(const MiracleController& 控制器) {
		auto 包 = 背包::查找(*控制器.tree());
		return 包 ? 包->获取普通背包经济物总数量() : 0;
	}
	double 获取全体暴击率加成(MiracleController& 控制器) override {
		const int 数量 = 经济物数量(控制器);
		// Turns the share into percentage points: 3 items at 0.02 give 6, which the description
		// shows as +6%.
		return 数量 ? 数量 * 获取编排数值(控制器, 每件参数, 每件经济物暴击率加成) * 100 : 0;
	}
	double 修改暴击率加成(const Record& 攻击数据, Node& 目标, double 当前加成, MiracleController& 控制器) override {
		return 是否英雄命中敌人(攻击数据, 目标) ? 当前加成 + 获取全体暴击率加成(控制器) : 当前加成;
	}
	void 攻击造成暴击(const Record& 攻击数据, Node& 目标, const HitResult&, MiracleController& 控制器) override {
		// Without items in the backpack the bonus is 0, and the critical hit owes nothing to this
		// effect.
		if (是否英雄命中敌人(攻击数据, 目标) && 获取全体暴击率加成(控制器) > 0) 控制器.通知奇迹触发(*this);
	}
	std::string 获取当前积累提示(MiracleController& 控制器) override {
		const int 数量 = 经济物数量(控制器);
		if (数量 == 0) return {};
		return "当前经济物：" + std::to_string(数量) + " 件，暴击率 +" + 一位小数(获取全体暴击率加成(控制器)) + "%";
	}
	FIELDS(EconomyCritMagnetMiracleEffect, MiracleEffectResource, 每件经济物暴击率加成)
};
DEFINE_FIELDS(EconomyCritMagnetMiracleEffect, field_range("每件经济物暴击率加成", 0, 1))
}

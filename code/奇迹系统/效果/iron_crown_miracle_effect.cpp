/*
 * Turns the party's present gold into a flat addition to the damage of heroes' hits on enemies.
 * The gold is read anew for each hit and isn't spent, and the description uses the same
 * calculation.
 */
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/命中判断.h"
#include "code/核心/global_data.h"
#include "code/核心/数值文本.h"
#include "engine/tree/tree.h"

namespace {
// The more gold the party has, the more damage its hits do.
class IronCrownMiracleEffect : public MiracleEffectResource {
	double 金币伤害系数 = 0.1;
	static constexpr 编排参数 系数参数{
	    .参数标识 = "金币伤害系数", .极性 = 数值极性::正面, .类别 = 数值类别::比例, .最小值 = 0, .最大值 = 10};
	std::vector<编排数值> 全部编排数值() const override { return {{系数参数, 金币伤害系数}}; }

	static std::int64_t 金币(const MiracleController& 控制器) {
		auto 经济 = singleton<GlobalData>(控制器);
		// Missing GlobalData or a negative balance counts as no gold, so the bonus can't lower
		// damage.
		return 经济 ? std::max<std::int64_t>(经济->coin(), 0) : 0;
	}
	double 伤害加成(MiracleController& 控制器) const {
		return double(金币(控制器)) * 获取编排数值(控制器, 系数参数, 金币伤害系数);
	}
	double 修改造成伤害(const Record& 攻击数据, Node& 目标, double 当前伤害, MiracleController& 控制器) override {
		// A hit whose damage is already 0 stays at 0, however rich the party is.
		if (当前伤害 <= 0 || !是否英雄命中敌人(攻击数据, 目标)) return 当前伤害;
		const double 加成 = 伤害加成(控制器);
		if (加成 > 0) 控制器.通知奇迹触发(*this);
		// With 35 gold and 0.1, 3.5 is added.
		return 当前伤害 + 加成;
	}
	std::string 获取当前积累提示(MiracleController& 控制器) override {
		const auto 数量 = 金币(控制器);
		if (数量 == 0) return {};
		return "当前金币：" + std::to_string(数量) + "，伤害加成 +" + 一位小数(伤害加成(控制器));
	}
	FIELDS(IronCrownMiracleEffect, MiracleEffectResource, 金币伤害系数)
};
DEFINE_FIELDS(IronCrownMiracleEffect, field_range("金币伤害系数", 0, 1))
}

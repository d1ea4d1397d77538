/*
 * Supplies the base class with a damage bonus for normal attacks: an amount per item times the
 * number of items that the controller counts.
 */
#include "code/奇迹系统/效果/普攻加伤.h"

namespace {
// Normal attacks do more damage for each item in the bar.
class PlayingCardMiracleEffect : public 普攻加伤 {
	double 每奇迹伤害加成 = 1;
	static constexpr 编排参数 每件参数{
	    .参数标识 = "每奇迹伤害加成", .极性 = 数值极性::正面, .最小值 = 0, .最大值 = 999};
	std::vector<编排数值> 全部编排数值() const override { return {{每件参数, 每奇迹伤害加成}}; }

	double 每件(MiracleController& 控制器) const { return 获取编排数值(控制器, 每件参数, 每奇迹伤害加成); }
	// With 1 per item and a count of 5, the bonus is 5. Both factors are read on each call, so no
	// stored total can go stale.
	double 伤害加成(MiracleController& 控制器) const override { return 每件(控制器) * 控制器.连同此件数量(*this); }
	std::string 获取当前积累提示(MiracleController& 控制器) override {
		return "当前武器伤害加成：+" + 两位小数(伤害加成(控制器)) + "（奇迹物" +
		       std::to_string(控制器.连同此件数量(*this)) + "件×每件+" + 两位小数(每件(控制器)) + "）";
	}
	FIELDS(PlayingCardMiracleEffect, MiracleEffectResource, 每奇迹伤害加成)
};
DEFINE_FIELDS(PlayingCardMiracleEffect, field_range("每奇迹伤害加成", 0, 99))
}

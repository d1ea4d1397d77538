/*
 * Supplies 伤害加成 to the base class 普攻加伤, computed anew from the present content of the bar, so no
 * state has to be kept. The description uses the same functions as the bonus.
 */
#include "code/奇迹系统/效果/普攻加伤.h"

namespace {
// Normal attacks do more damage for each empty slot of the bar.
class ChessPieceMiracleEffect : public 普攻加伤 {
	static constexpr double 每格伤害 = 1;
	static constexpr 编排参数 每格参数{
	    .参数标识 = "每缺一武器伤害", .极性 = 数值极性::正面, .最小值 = 0, .最大值 = 999};
	std::vector<编排数值> 全部编排数值() const override { return {{每格参数, 每格伤害}}; }

	// With 5 slots and a count of 2, three are empty, which gives 3 extra damage at 1 for each.
	int 空格数(const MiracleController& 控制器) const { return 奇迹栏::槽位数 - 控制器.连同此件数量(*this); }
	double 每格(MiracleController& 控制器) const { return 获取编排数值(控制器, 每格参数, 每格伤害); }
	double 伤害加成(MiracleController& 控制器) const override { return 每格(控制器) * 空格数(控制器); }
	std::string 获取当前积累提示(MiracleController& 控制器) override {
		const int 数量 = 空格数(控制器);
		if (数量 == 0) return "奇迹栏已满，无加成";
		return "当前武器伤害加成：+" + 两位小数(伤害加成(控制器)) + "（缺" + std::to_string(数量) + "件奇迹物×每件+" +
		       两位小数(每格(控制器)) + "）";
	}
	FIELDS(ChessPieceMiracleEffect, MiracleEffectResource)
};
DEFINE_FIELDS(ChessPieceMiracleEffect)
}

/*
 * Multiplies the damage of a hit if the target is in the enemy group and its health is still full,
 * and otherwise returns the damage unchanged.
 */
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/分组.h"
#include "code/战斗/战斗者.h"

namespace {
// Hits on enemies at full health do more damage.
class NotchedKnifeMiracleEffect : public MiracleEffectResource {
	double 满血增伤比例 = 0.04;
	static constexpr 编排参数 增伤参数{
	    .参数标识 = "满血增伤比例", .极性 = 数值极性::正面, .类别 = 数值类别::比例, .最小值 = 0, .最大值 = 10};
	std::vector<编排数值> 全部编排数值() const override { return {{增伤参数, 满血增伤比例}}; }

	double 修改造成伤害(const Record&, Node& 目标, double 当前伤害, MiracleController& 控制器) override {
		if (当前伤害 <= 0 || !目标.in_group(分组::敌人)) return 当前伤害;
		auto 属性 = 查找属性(&目标);
		if (!属性 || !属性->血量是否已满()) return 当前伤害;
		// A value of 0.04 gives a factor of 1.04, so a hit of 50 becomes 52.
		const double 倍率 = 1 + 获取编排数值(控制器, 增伤参数, 满血增伤比例);
		控制器.通知奇迹触发(*this);
		return 当前伤害 * 倍率;
	}
	FIELDS(NotchedKnifeMiracleEffect, MiracleEffectResource, 满血增伤比例)
};
DEFINE_FIELDS(NotchedKnifeMiracleEffect, field_range("满血增伤比例", 0, 10))
}

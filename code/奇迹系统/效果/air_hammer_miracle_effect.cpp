/*
 * Answers a parry by putting 晕眩状态 on the character who was attacked, for a time that goes through
 * 获取编排数值. The trigger is reported only if 添加状态 succeeds.
 */
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/分组.h"
#include "code/战斗/战斗者.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/状态管理器.h"

namespace {
// Stuns every enemy who parries a hero's attack.
class AirHammerMiracleEffect : public MiracleEffectResource {
	Res<StatusData> 晕眩状态;
	double 晕眩持续秒数 = 1.5;
	static constexpr 编排参数 秒数参数{
	    .参数标识 = "晕眩持续秒数", .极性 = 数值极性::正面, .类别 = 数值类别::秒数, .最小值 = 0, .最大值 = 30};
	std::vector<编排数值> 全部编排数值() const override { return {{秒数参数, 晕眩持续秒数}}; }

	void 攻击被招架(const Record&, Node& 目标, const HitResult&, MiracleController& 控制器) override {
		auto 属性 = 查找属性(&目标);
		// Without the group test, a hero who parries would be stunned too.
		if (!晕眩状态 || !属性 || !属性->是否存活() || 目标.in_group(分组::主角色)) return;
		const double 秒数 = 获取编排数值(控制器, 秒数参数, 晕眩持续秒数);
		if (属性->添加状态(晕眩状态, 秒数, &控制器)) 控制器.通知奇迹触发(*this);
	}
	FIELDS(AirHammerMiracleEffect, MiracleEffectResource, 晕眩状态, 晕眩持续秒数)
};
DEFINE_FIELDS(AirHammerMiracleEffect, field_range("晕眩持续秒数", 0, 10))
}

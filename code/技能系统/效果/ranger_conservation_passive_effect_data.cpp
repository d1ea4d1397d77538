#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/runtime/技能运行状态.h"
#include "code/技能系统/runtime/被动运行时.h"
#include "engine/system/text.h"

namespace {
// A skill that hits the marked prey restores some energy: once for each cast, and only a few times in each encounter.
class RangerConservationPassiveEffectData : public PassiveSkillEffectData {
public:
	std::unique_ptr<被动运行时> 创建运行时() const override;

	std::vector<double> 每场返还次数表{1, 2, 2};
	double 每次返还精力 = 1;
	// When energy is restored, the cool-downs of all active skills get this many seconds shorter.
	double 回转缩短冷却秒 = 0;
	FIELDS(RangerConservationPassiveEffectData, PassiveSkillEffectData, 每场返还次数表, 每次返还精力, 回转缩短冷却秒)
};
DEFINE_FIELDS(RangerConservationPassiveEffectData, field_range("每次返还精力", 0, 20),
              field_range("回转缩短冷却秒", 0, 10))

class 节用 : public 被动<RangerConservationPassiveEffectData> {
	void on_direct_hit(战斗者& 目标, const Record& 攻击数据, const HitResult&) override {
		auto 控制器 = 释放器->职业战斗控制器.get();
		if (!控制器 || !可以返还(*控制器, 目标, 攻击数据) || !恢复精力(配置().每次返还精力)) return;
		控制器->登记节用消耗(攻击数据.get(攻击键::施法编号));
		if (配置().回转缩短冷却秒 > 0) 释放器->缩短其他主动技能冷却(*实例->data, 配置().回转缩短冷却秒);
		报告视觉触发("精力返还", 攻击视觉键(攻击数据));
		报告事实(SkillFactIds::PASSIVE_TRIGGER, "conservation_refund");
	}

	std::string 获取调试文本() const override {
		auto 控制器 = 释放器->职业战斗控制器.get();
		return formatted("本场%d/%d次", 控制器 ? 控制器->获取节用已用次数() : 0, 每场返还次数());
	}

	int 每场返还次数() const { return int(本级(配置().每场返还次数表, 1)); }
	bool 可以返还(const RangerCombatController& 控制器, const 战斗者& 目标, const Record& 攻击数据) {
		auto 技能 = 攻击数据.get(攻击键::技能数据);
		if (!技能 || !技能->是否主动技能() || !技能->占用技能槽 || SkillFactIds::是否核心来源攻击(攻击数据))
			return false;
		int 施法 = 攻击数据.get(攻击键::施法编号);
		auto 记录 = 释放器->获取施法记录(施法); // an echo has cost no energy, so it restores none
		if (!记录 || 记录->花费.实际精力消耗 <= 0 || 控制器.是否节用施法已消耗(施法)) return false;
		return 控制器.获取节用已用次数() < 每场返还次数() && 控制器.获取有效标记目标() == &目标 &&
		       是否自己攻击(攻击数据);
	}
};

std::unique_ptr<被动运行时> RangerConservationPassiveEffectData::创建运行时() const { return std::make_unique<节用>(); }
}

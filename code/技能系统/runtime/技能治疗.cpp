#include "code/技能系统/runtime/技能治疗.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_context.h"

治疗结果 技能治疗(const SkillContext& context, Stats& 属性, double 治疗量, Id 哪一种) {
	Record 上下文;
	上下文.set(治疗键::技能, context.skill_data.get());
	if (!哪一种.empty()) 上下文.set(Key<bool>(哪一种), true);
	return 属性.结算治疗(std::max(治疗量, 0.0) * context.获取治疗效果倍率(), 上下文);
}

void 宣告治疗(const SkillContext& context, const 战斗者& 受治疗者, double 实际恢复量, Id source_system) {
	播放音效(受治疗者, "SFX_SKILL_HUIFU_HEAL", 受治疗者.world_position(), 0, 0.02, 80);
	Id 事实 = 实际恢复量 > 0 ? SkillFactIds::ACTUAL_HEAL : SkillFactIds::HEAL_NO_EFFECT;
	if (auto 技能 = context.释放器()) 技能->报告核心充能事实(context, 事实, source_system);
}

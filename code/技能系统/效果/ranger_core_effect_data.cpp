#include "code/技能系统/效果/ranger_core_effect_data.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/效果/ranger_arrow_effect_data.h"
#include "code/技能系统/核心/core_controller.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(RangerCoreEffectData, field_range("箭飞行速度", 50, 2000), field_range("箭最大射程", 50, 2000))

void RangerCoreEffectData::loaded() {
	_箭 = make_resource<RangerArrowEffectData>();
	auto& 箭 = _箭.edit();
	箭.箭场景 = 箭场景;
	箭.粒子尾迹场景 = 粒子尾迹场景;
	箭.命中伤害 = make_resource<RangerArrowDamageEffectData>();
	箭.追加箭 = true;
	箭.来源系统 = 攻击来源::核心;
	箭.飞行速度 = 箭飞行速度;
	箭.最大射程 = 箭最大射程;
}

std::optional<SkillContext> RangerCoreEffectData::张弓(CoreController& 控制器) {
	auto 主人 = 控制器._get_character_node();
	auto 猎手 = 主人 ? RangerCombatController::查找(*主人) : nullptr;
	auto 快照 = 猎手 ? 猎手->创建弓技能快照() : nullptr;
	if (!快照) return {};
	SkillContext 这次(主人, {}, nullptr);
	这次.effect_data.ranger_snapshot = 快照;
	这次.effect_data.cast_uid = 控制器.下一核心箭编号();
	return 这次;
}

SkillContext RangerCoreEffectData::瞄准(const SkillContext& 这次, 战斗者& 目标, int 段号) {
	战斗者* 目标列表[] = {&目标};
	SkillContext 这支 = 这次.新目标(目标列表);
	这支.effect_data.ranger_segment = 段号;
	return 这支;
}

void RangerCoreEffectData::射箭(const SkillContext& 这支, double 倍率, bool 放弦声) const {
	if (auto 猎手 = RangerCombatController::查找(*这支.caster))
		_箭->发射单箭(*猎手, 这支,
		              {.目标 = 这支.target(),
		               .倍率 = 倍率,
		               .追加 = true,
		               .段号 = 这支.effect_data.ranger_segment,
		               .放弦声 = 放弦声});
}

bool RangerCoreEffectData::是否命中(const Record& 攻击数据, int 编号) {
	return 攻击数据.get(攻击键::来源系统) == 攻击来源::核心 && 攻击数据.get(攻击键::施法编号) == 编号;
}

#include "code/技能系统/效果/damage_effect_data.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/战斗/敌人.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/runtime/普攻数值.h"
#include "code/物品/装备组件.h"

DEFINE_FIELDS(DamageEffectData, field_range("基础伤害", 0, 999999), field_range("施法者普攻伤害倍率", 0, 100),
              field_range("攻击属性倍率", 0, 999), field_range("暴击伤害倍率", 1, 10),
              field_range("目标生命比例阈值", 0, 1), field_range("目标生命比例伤害倍率", 0, 100),
              field_range("目标防御伤害倍率", 0, 100))

namespace {
void 播放命中音效(const SkillData& 技能, const 战斗者& 目标) {
	static constexpr struct {
		std::string_view 词;
		Id 音效;
	} 音效表[] = {{"裂地斩", "SFX_SKILL_LIEDI_IMPACT"},
	              {"断首突进", "SFX_SKILL_DUANSHOU_HIT"},
	              {"旋风斩", "SFX_SKILL_XUANFENG_HIT"},
	              {"破甲重击", "SFX_SKILL_POJIA_CRUSH"},
	              {"飓风横扫", "SFX_SKILL_JUFENG_PULL"}};
	for (auto& [词, 音效] : 音效表)
		if (技能.名称含有(词)) return 播放音效(目标, 音效, 目标.world_position(), 0, 0.035, 45);
}
}

void DamageEffectData::apply(SkillContext& context) const {
	for (战斗者* 目标 : context.获取效果目标列表(应用于全部目标)) {
		if (context.caster && 是否同一方(*context.caster, *目标)) continue;
		HitResult 结果 = 击中(context, *目标);
		context.记录命中结果(*目标, 结果);
		if (context.skill_data && 有效命中(结果)) 播放命中音效(*context.skill_data, *目标);
		if (命中后重置目标攻击连击) 重置连击(context, *目标);
	}
}

HitResult DamageEffectData::击中(const SkillContext& context, 战斗者& target) const {
	Record 攻击数据 = _build_attack_data(context, target);
	if (target.受击框) return target.受击框->受到武器伤害(攻击数据);
	if (!target.属性节点) return {};
	// This target has no HurtBox, which would otherwise tell the caster's skills about the hit. So tell them here,
	// before and after the hit.
	auto 技能 = context.释放器();
	if (技能) 技能->处理造成伤害前(target, 攻击数据);
	结算选项 选项{.是否真实伤害 = 真实伤害,
	              .忽略无敌 = 忽略无敌,
	              .忽略闪避 = 忽略闪避,
	              .忽略招架 = 忽略招架,
	              .忽略防御 = 忽略防御,
	              .强制暴击 = 强制暴击,
	              .禁止暴击 = 禁用暴击,
	              .不触发无敌帧 = 禁用无敌帧,
	              .攻击数据 = &攻击数据};
	HitResult 结果 = target.属性节点->结算受击(攻击数据.get(攻击键::基础伤害), context.获取攻击者属性(),
	                                           攻击数据.get(攻击键::暴击伤害倍率), 选项);
	if (技能) 技能->通知造成有效命中(target, 攻击数据, 结果);
	return 结果;
}

void DamageEffectData::重置连击(const SkillContext& context, 战斗者& target) {
	auto 敌方 = dynamic_cast<敌人*>(&target);
	if (!敌方 || !敌方->重置攻击连击(true) || !context.caster) return;
	if (auto 装备 = context.caster->child<装备组件>("Equip_node")) 装备->处理拥有者重置目标连击(target);
}

Record DamageEffectData::_build_attack_data(const SkillContext& context, const 战斗者& target) const {
	auto 普攻 = 使用施法者普攻暴击倍率 && context.caster ? 获取普攻数值(*context.caster) : std::nullopt;
	auto& 数据 = context.effect_data;
	Record 攻击;
	攻击.set(攻击键::基础伤害, _get_final_damage(context, target));
	攻击.set(攻击键::击退值, 0);
	攻击.set(攻击键::击退方向, context.获取目标击退方向符号(target));
	攻击.set(攻击键::暴击伤害倍率, 普攻 ? 普攻->暴击伤害倍率 : 暴击伤害倍率);
	攻击.set(攻击键::攻击类型, "技能");
	攻击.set(攻击键::攻击者, context.caster);
	攻击.set(攻击键::攻击者属性, context.获取攻击者属性());
	攻击.set(攻击键::技能数据, context.skill_data.get());
	攻击.set(攻击键::技能等级, context.skill_level);
	攻击.set(攻击键::施法编号, 数据.cast_uid);
	攻击.set(攻击键::技能槽索引, 数据.skill_slot_index);
	攻击.set(攻击键::实际精力消耗, 数据.actual_energy_cost);
	攻击.set(攻击键::实际生命消耗, 数据.actual_health_cost);
	攻击.set(攻击键::强制暴击, 强制暴击);
	攻击.set(攻击键::是否真实伤害, 真实伤害);
	攻击.set(攻击键::忽略防御, 忽略防御);
	攻击.set(攻击键::忽略闪避, 忽略闪避);
	攻击.set(攻击键::忽略招架, 忽略招架);
	攻击.set(攻击键::忽略无敌, 忽略无敌);
	攻击.set(攻击键::禁止暴击, 禁用暴击);
	攻击.set(攻击键::不触发无敌帧, 禁用无敌帧);
	return 攻击;
}

// The factor for wounded targets multiplies the damage first. After that, damage is added for the target's defence and
// for the caster's attribute.
double DamageEffectData::_get_final_damage(const SkillContext& context, const 战斗者& target) const {
	auto& 数值 = context.effect_data.数值;
	double 伤害 = 数值.get(Key<double>(上下文伤害键), 基础伤害);
	if (使用施法者普攻伤害 || 追加施法者普攻伤害)
		if (auto 普攻 = context.caster ? 获取普攻数值(*context.caster) : std::nullopt)
			伤害 = 使用施法者普攻伤害 ? 普攻->基础伤害 * 施法者普攻伤害倍率 : 伤害 + 普攻->基础伤害;
	伤害 += std::max(数值.get(Key<double>(上下文追加伤害键)), 0.0);
	if (auto 属性 = target.属性节点.get()) 伤害 = 伤害 * 生命比例倍率(context, *属性) + 属性->防御 * 目标防御伤害倍率;
	if (auto 自己 = context.获取攻击者属性(); 自己 && 攻击属性倍率 > 0)
		伤害 += get_field(*自己, 攻击属性名).as_real().value_or(0) * 攻击属性倍率;
	return 伤害;
}

double DamageEffectData::生命比例倍率(const SkillContext& context, const Stats& 属性) const {
	if (!使用目标生命比例倍率) return 1;
	double 阈值 = 目标生命比例阈值;
	if (使用追加次数阈值阶梯 && !追加次数阈值阶梯.empty()) {
		auto 位置 = std::min(std::size_t(context.effect_data.followup_index), 追加次数阈值阶梯.size() - 1);
		阈值 = std::clamp(追加次数阈值阶梯[位置], 0.0, 1.0);
	}
	double 比例 = 属性.血量比例();
	return 比例 < 阈值 || (目标生命比例包含等于 && 比例 == 阈值) ? 目标生命比例伤害倍率 : 1;
}

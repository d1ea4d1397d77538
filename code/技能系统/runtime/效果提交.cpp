#include "code/技能系统/runtime/效果提交.h"
#include "code/奇迹系统/奇迹结算.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能运行状态.h"
#include "code/技能系统/runtime/施法流程.h"
#include "code/技能系统/runtime/武器技能动画.h"
#include "code/技能系统/runtime/被动技能组.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/技能系统/target_rule_data.h"
#include "engine/tree/tree.h"

namespace {
std::vector<战斗者*> 寻找目标(const SkillData& 技能, 战斗者& 主人) {
	return 技能.目标规则 ? 技能.目标规则->find_targets(主人) : std::vector<战斗者*>();
}
}

bool 效果提交::可以提交(const SkillData* 技能) const {
	const char* 原因 = !技能                        ? "没有技能数据"
	                   : _释放器.技能运行是否暂停() ? "角色处于事件停留状态"
	                   : _释放器.是否施法锁定()     ? "角色处于控制状态"
	                   : !_释放器.主人()            ? "没有施法者"
	                                                : nullptr;
	if (原因) _释放器.调试日志(技能, "效果触发失败：%s", 原因);
	return !原因;
}

void 效果提交::施加(SkillContext& context) {
	auto 技能 = context.skill_data;
	应用效果(技能->获取有效效果列表(context.skill_level), context);
	生成表现(_释放器, 技能->获取有效表现列表(context.skill_level), context);
	_释放器.调试日志(技能.get(), "效果触发：目标数 %zu", context.targets.size());
}

技能效果数据 效果提交::效果数据(int cast_uid, const 施法记录& 记录) const {
	技能效果数据 数据;
	数据.cast_uid = cast_uid;
	数据.skill_slot_index = 记录.slot_index;
	数据.actual_energy_cost = 记录.花费.实际精力消耗;
	数据.actual_health_cost = 记录.花费.实际生命消耗;
	数据.requires_weapon_animation = _释放器.是否武器技能动画施法有效(cast_uid);
	数据.is_relic_echo = 记录.is_relic_echo;
	数据.followup_index = 记录.followup_count;
	数据.skill_effect_multiplier = 数据.healing_effect_multiplier = 记录.花费.技能效果倍率;
	if (记录.is_relic_echo) 数据.healing_effect_multiplier *= 记录.echo_power_multiplier;
	数据.禁止核心充能 = 记录.core_charge_blocked;
	数据.ranger_snapshot = 记录.ranger_snapshot;
	return 数据;
}

bool 效果提交::落空(const 施法记录& 记录, bool 有目标) const {
	if (有目标 || !记录.skill_data->目标规则) return false;
	// An aimed shot flies at its target even if he has left her reach meanwhile.
	if (记录.ranger_snapshot && 仍存活(记录.ranger_snapshot->ranger_locked_target.alive())) return false;
	auto& 效果列表 = 记录.skill_data->获取有效效果列表(记录.skill_level);
	return !在场敌人(*_释放器.tree()).第一个() ||
	       std::ranges::none_of(效果列表, [](auto& 效果) { return 效果->无人也有用(); });
}

bool 效果提交::提交技能效果(int cast_uid, bool 是否追加释放) {
	auto 记录 = _释放器.获取施法记录(cast_uid);
	Res<SkillData> 技能 = 记录 ? 记录->skill_data : nullptr;
	if (!可以提交(技能.get())) return false;
	auto 目标 = 寻找目标(*技能, *_释放器.主人());
	if (是否追加释放 && 目标.empty()) return false;
	if (落空(*记录, !目标.empty())) {
		_释放器.施法->退还(cast_uid);
		if (_释放器.是否武器技能动画施法有效(cast_uid)) _释放器.动画->中断();
		return false;
	}

	SkillContext context(_释放器.主人(), 目标, 技能, 记录->skill_level);
	context.effect_data = 效果数据(cast_uid, *记录);
	context.effect_data.is_followup_cast = 是否追加释放;
	// If the cast has a clip, 武器技能动画::开始 has already played this sound, a little before the blow.
	if (!context.effect_data.requires_weapon_animation && 技能->名称含有("旋风斩"))
		_释放器.施法->播放音效(cast_uid, "SFX_SKILL_XUANFENG_START", 0);
	施加(context);
	_释放器.被动组->技能释放(context);
	_释放器.skill_cast(*技能, context);
	宣告(cast_uid);
	return true;
}

// Tells the miracle items that the hero has cast a skill. Called when the effects have begun: a cast that is broken off
// earlier doesn't count.
void 效果提交::宣告(int cast_uid) {
	auto 记录 = _释放器.状态->获取记录(cast_uid);
	if (!记录 || std::exchange(记录->submitted, true) || 记录->is_relic_echo) return;
	auto 奇迹 = singleton<奇迹结算>(_释放器);
	if (奇迹) 奇迹->通知主动技能已释放(*_释放器.主人(), 记录->花费.实际精力消耗);
}

bool 效果提交::提交外部技能效果(Res<SkillData> 技能, int 技能等级) {
	if (!可以提交(技能.get())) return false;
	auto& 主人 = *_释放器.主人();
	SkillContext context(&主人, 寻找目标(*技能, 主人), 技能, std::clamp(技能等级, 1, 技能->获取最大等级()));
	context.effect_data.cast_uid = ++_外部施法编号;
	context.effect_data.is_followup_cast = true;
	施加(context);
	return true;
}

/*
 * Passes each hit through two stages. Before the damage, the one-time factors, core, equipment,
 * class controller and passives edit the same attack record in turn, so each sees the changes made
 * before it. After the hit, the results go to these listeners, and effective hits by active skills
 * become facts for the core.
 */
#include "code/技能系统/runtime/命中响应.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能运行状态.h"
#include "code/技能系统/runtime/核心控制器.h"
#include "code/技能系统/runtime/被动技能组.h"
#include "code/物品/装备组件.h"
#include "engine/tree/tree.h"

namespace {
// Multiplies the damage by the factor, unless this attack has it already.
void 乘一次(Record& 攻击数据, Key<bool> 已应用, double 倍率) {
	if (攻击数据.get(已应用)) return;
	攻击数据.set(攻击键::基础伤害, std::max(攻击数据.get(攻击键::基础伤害) * 倍率, 0.0));
	攻击数据.set(已应用, true);
}
}

// A flag in the record guards each factor, so a second call changes nothing. Base damage 100 with
// an echo factor of 0.5 and a 技能效果倍率 of 1.2 becomes 60.
void 命中响应::应用一次性倍率(Record& 攻击数据) {
	if (auto 属性 = _释放器.主人()->属性节点.get())
		乘一次(攻击数据, 攻击键::已应用造成伤害倍率, 属性->获取造成伤害倍率());
	auto 记录 = _释放器.获取施法记录(攻击数据.get(攻击键::施法编号));
	if (!记录) return;
	if (记录->is_relic_echo) 乘一次(攻击数据, 攻击键::已应用回声伤害倍率, 记录->echo_power_multiplier);
	乘一次(攻击数据, 攻击键::已应用奇迹技能倍率, 记录->花费.技能效果倍率);
}

void 命中响应::处理造成伤害前(战斗者& 目标, Record& 攻击数据) {
	应用一次性倍率(攻击数据);
	if (auto 核心 = _释放器.获取核心控制器()) 核心->处理造成伤害前(目标, 攻击数据);
	if (auto 装备 = _释放器.获取装备组件()) 装备->处理拥有者造成伤害前(目标, 攻击数据);
	if (auto 职业 = _释放器.职业战斗控制器.get()) 职业->处理直接伤害前(目标, 攻击数据);
	if (!攻击数据.get(攻击键::阻断被动触发)) _释放器.被动组->修改攻击(目标, 攻击数据);
}

void 命中响应::通知造成有效命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果) {
	_释放器.拥有者攻击有效命中(目标, 攻击数据, 结果);
	if (auto 职业 = _释放器.职业战斗控制器.get()) 职业->通知有效命中(目标, 攻击数据, 结果);
	if (auto 核心 = _释放器.获取核心控制器()) 核心->通知任意直接有效命中(目标, 攻击数据, 结果);
	// The listeners above also hear of hits that had no effect; those below don't.
	if (!有效命中(结果)) return;
	报告有效命中(目标, 攻击数据, 结果);
	if (攻击数据.get(攻击键::是否连招攻击)) 播放音效(_释放器, "SFX_COMBO_HIT", 目标.world_position(), 0, 0.03, 80);
	if (!攻击数据.get(攻击键::阻断被动触发)) _释放器.被动组->直接命中(目标, 攻击数据, 结果);
}

void 命中响应::报告有效命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果) {
	auto 技能 = 攻击数据.get(攻击键::技能数据);
	if (!技能 || !技能->是否主动技能() || SkillFactIds::是否核心来源攻击(攻击数据)) return;
	int uid = 攻击数据.get(攻击键::施法编号);
	if (auto 核心 = _释放器.获取核心控制器()) 核心->通知有效命中(*技能, 目标, 目标.world_position(), uid);
	报告核心充能事实({.技能 = 技能,
	                  .技能等级 = 攻击数据.get(攻击键::技能等级, 1),
	                  .编号 = uid,
	                  .事实标识 = SkillFactIds::ACTIVE_VALID_HIT,
	                  .source_system = "direct_skill_hit"});
}

void 命中响应::报告核心充能事实(技能事实 事实) {
	if (!事实.技能 || 事实.禁止核心充能) return;
	// A passive's number counts its events, so looking it up here could find an unrelated cast.
	auto 记录 = 事实.来自被动 ? nullptr : _释放器.获取施法记录(事实.编号);
	if (记录 && 记录->core_charge_blocked) return;
	if (事实.来自被动)
		事实.编号 = ++_被动事件编号;
	else if (事实.编号 <= 0)
		事实.编号 = --_散击编号;
	_释放器.核心充能事实(事实);
}

std::size_t 命中响应::触发记录::位置() const {
	// The multiplication carries differences in the low bits upwards, so the index, 0 to 511, is
	// taken from the upper half.
	std::uint64_t 混合 = (技能标识.hash() ^ 键.编号 * 4 ^ std::uint64_t(键.属于)) * 0x9e3779b97f4a7c15u;
	return (混合 >> 32) % 已触发数;
}

void 命中响应::报告视觉触发(const SkillData& 技能, Id 触发类型, 视觉触发键 键) {
	if (!_释放器.是否拥有技能(技能.获取skill_id())) return;
	// The caller's number is replaced by the current step, so two such triggers of one skill in
	// the same step have equal keys.
	if (键.属于 == 视觉触发键::种类::帧) 键.编号 = _释放器.tree()->fixed_number();
	触发记录 这次{技能.获取skill_id(), 键};
	if (std::exchange(_已触发[这次.位置()], 这次) == 这次) return;
	_释放器.被动技能视觉触发(技能, 触发类型, 键);
}

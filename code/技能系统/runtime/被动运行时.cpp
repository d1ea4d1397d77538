#include "code/技能系统/runtime/被动运行时.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/武器/武器组件.h"
#include "code/状态系统/status_controller.h"
#include "engine/system/random.h"
#include "engine/time/timeline.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(PassiveSkillEffectData)

战斗者* 被动运行时::主人() const { return 释放器->主人(); }
Stats* 被动运行时::属性() const { return 主人()->属性节点.get(); }
bool 被动运行时::抽中(double 概率) const { return 概率 > 0 && 释放器->tree()->random().chance(概率); }
int 被动运行时::技能等级() const { return 实例->技能等级; }

double 被动运行时::本级(std::span<const double> 数值表, double 默认值) const {
	return 按等级(数值表, 技能等级(), 默认值);
}

bool 被动运行时::到时(double& 计时, double delta, double 间隔) {
	if (间隔 <= 0 || (计时 += delta) + TimePassed::rounding < 间隔) return false;
	计时 -= 间隔;
	return true;
}

void 被动运行时::收回加成() {
	auto& 属性 = *this->属性();
	属性.移除攻击间隔倍率来源(来源);
	属性.移除敏捷倍率来源(来源);
	属性.移除闪避值加成来源(来源);
	属性.移除护甲获取倍率来源(来源);
	属性.移除防御倍率来源(来源);
	属性.移除护甲值来源(来源);
	属性.移除最大血量加成来源(来源);
	主人()->移除连击数加成来源(来源);
	主人()->移除连击冷却缩减来源(来源);
	if (auto 移动 = 主人()->移动节点.get()) 移动->移除移动速度倍率来源(来源);
}

// --- Reports

void 被动运行时::报告事实(Id 事实标识, Id source_system) {
	释放器->报告核心充能事实({.技能 = 实例->data.get(),
	                          .技能等级 = 技能等级(),
	                          .来自被动 = true,
	                          .事实标识 = 事实标识,
	                          .source_system = source_system});
}

void 被动运行时::报告视觉触发(Id 触发类型, 视觉触发键 键) { 释放器->报告被动技能视觉触发(*实例->data, 触发类型, 键); }

视觉触发键 被动运行时::攻击视觉键(const Record& 攻击数据) {
	if (int 施法 = 攻击数据.get(攻击键::施法编号); 施法 > 0) return {视觉触发键::种类::施法, std::uint64_t(施法)};
	if (auto 普攻 = 攻击数据.get(攻击键::普通攻击编号); 普攻 > 0) return {视觉触发键::种类::普攻, std::uint64_t(普攻)};
	return {};
}

void 被动运行时::播放表现(const Res<SkillVfxData>& 表现, 战斗者& 目标) {
	if (!表现) return;
	战斗者* const 目标列表[] = {&目标};
	生成表现(*释放器, 表现, SkillContext(主人(), 目标列表, 实例->data, 技能等级()));
}

// --- Attacks

bool 被动运行时::是否自己攻击(const Record& 攻击数据) const {
	auto 攻击者 = 查找攻击者(攻击数据);
	return 攻击者 && 攻击者 == 主人();
}

void 被动运行时::放大伤害(Record& 攻击数据, double 倍率) {
	攻击数据.set(攻击键::基础伤害, std::max(攻击数据.get(攻击键::基础伤害), 0.0) * 倍率);
}

int 被动运行时::持有状态数(const 战斗者& 谁, std::span<const Id> 状态标识列表) {
	auto 状态 = 谁.属性节点 ? 谁.属性节点->获取状态管理器() : nullptr;
	if (!状态) return 0;
	return int(std::ranges::count_if(状态标识列表, [&](Id 标识) { return !标识.empty() && 状态->拥有状态(标识); }));
}

// --- Restoring health and energy

bool 被动运行时::恢复生命(double 比例, Id source_system) {
	if (比例 <= 0 || !属性()->是否存活()) return false;
	if (属性()->恢复血量(属性()->最大血量 * 比例) <= 0) return false;
	if (!source_system.empty()) 报告事实(SkillFactIds::ACTUAL_HEAL, source_system);
	return true;
}

bool 被动运行时::恢复精力(double 数值) { return 数值 > 0 && 属性()->是否存活() && 属性()->恢复精力(数值) > 0; }

bool 被动运行时::try_heal_on_enemy_defeated(战斗者& 敌人, std::span<const Id> 状态标识列表, double 比例) {
	auto 状态 = 敌人.child<StatusController>("StatusController");
	auto 带有 = [&](Id 标识) { return !标识.empty() && (状态->拥有状态(标识) || 状态->死亡时持有状态(标识)); };
	if (!状态 || !std::ranges::any_of(状态标识列表, 带有)) return false;
	if (!恢复生命(比例, "opportunity_kill_heal")) return false;
	报告视觉触发("击杀恢复");
	return true;
}

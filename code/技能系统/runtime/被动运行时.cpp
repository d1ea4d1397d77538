#include "code/技能系统/runtime/被动运行时.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/skill_fact_ids.h"
#include "code/状态系统/status_controller.h"

DEFINE_FIELDS(PassiveSkillEffectData)

战斗者* 被动运行时::主人() const { return 释放器->主人(); }
Stats* 被动运行时::属性() const { return 主人() ? 主人()->属性节点.get() : nullptr; }
int 被动运行时::技能等级() const { return 实例->技能等级; }

double 被动运行时::本级(std::span<const double> 数值表, double 默认值) const {
	return 按等级(数值表, 技能等级(), 默认值);
}

Id 被动运行时::来源标识(std::string_view 后缀) const { return Id(技能标识.str() + ":" + std::string(后缀)); }

bool 被动运行时::是否自己攻击(const Record& 攻击数据) const {
	auto 攻击者 = 查找攻击者(攻击数据);
	return 攻击者 && 攻击者 == 主人();
}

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

bool 被动运行时::try_heal_on_enemy_defeated(战斗者& 敌人, std::span<const Id> 状态标识列表, double 比例) {
	auto 状态 = 敌人.child<StatusController>("StatusController");
	auto 带有 = [&](Id 标识) { return !标识.empty() && (状态->拥有状态(标识) || 状态->死亡时持有状态(标识)); };
	if (!状态 || !std::ranges::any_of(状态标识列表, 带有)) return false;
	if (比例 <= 0 || !属性() || !属性()->是否存活()) return false;
	if (属性()->恢复血量(属性()->最大血量 * 比例) <= 0) return false;
	报告事实(SkillFactIds::ACTUAL_HEAL, "opportunity_kill_heal");
	报告视觉触发("击杀恢复");
	return true;
}

#include "tools/src/whole_run/automatic_caster.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/target_rule_data.h"

DEFINE_FIELDS(AutomaticCaster)

namespace {
constexpr int steps_between_looks = 6;
constexpr double near = 300;                  // where an enemy is worth a skill that needs none
constexpr double hurt = 0.7, in_danger = 0.5; // shares of full health

int latest(const SkillCaster& caster) { return caster.状态.施法记录表.rbegin()->first; }

bool is_wanted(const SkillData& skill, 战斗者& hero, double health) {
	if (skill.禁止满血释放 && health > hurt) return false;
	if (skill.开关型技能 && health < hurt) return false;
	if (skill.目标规则 && skill.目标规则->目标类型 != TargetType::自身) return skill.目标规则->find_target(hero);
	return 在场敌人(*hero.tree()).圆内(hero.world_position(), near).第一个();
}
}

void AutomaticCaster::fixed(double) {
	if (tree()->fixed_number() % steps_between_looks) return;
	for (主角色* hero : 在场英雄(*tree()).列表()) {
		auto caster = hero->child<SkillCaster>("SkillCaster");
		if (!caster) continue;
		listen(*caster);
		for (int slot : caster->获取可占用技能槽索引列表()) tap(*caster, slot);
	}
}

void AutomaticCaster::tap(SkillCaster& caster, int slot) {
	auto& own = *caster.获取技能实例(slot);
	auto& hero = *caster.主人();
	Res<SkillData> skill = own.data;
	double health = hero.属性节点->血量 / hero.属性节点->最大血量;
	if (caster.是否开关技能开启中(skill->获取skill_id())) {
		if (health < in_danger) caster.cast_skill(slot, true);
		return;
	}
	if (!own.can_cast() || caster.是否处于武器技能动作中() || hero.属性节点->精力 < own.获取精力消耗() ||
	    !is_wanted(*skill, hero, health))
		return;
	if (caster.cast_skill(slot, true)) _casts[{caster.object_id(), latest(caster)}] = Id(skill->技能名称);
}

void AutomaticCaster::listen(SkillCaster& caster) {
	ObjectId who = caster.object_id();
	if (!_known.insert(who).second) return;
	caster.拥有者攻击有效命中.connect(*this, [=, this](auto&, const Record& attack, const HitResult& result) {
		if (有效命中(result)) _with_effect.emplace(who, attack.get(攻击键::施法编号));
	});
	caster.核心充能事实.connect(*this, [=, this](const 技能事实& fact) {
		if (!fact.来自被动 && fact.事实标识 != SkillFactIds::HEAL_NO_EFFECT) _with_effect.emplace(who, fact.编号);
	});
	// Who has got back what a cast has cost hasn't cast.
	caster.武器技能动画结束.connect(*this, [=, this](const SkillData* skill, int cast, bool) {
		if (!skill) _casts.erase({who, cast});
	});
	caster.开关技能状态变化.connect(*this,
	                                [=, this, &caster](auto&, bool) { _with_effect.emplace(who, latest(caster)); });
}

Value::Dict AutomaticCaster::casts() const {
	std::map<Id, std::pair<int, int>> counts;
	for (auto& [cast, skill] : _casts) {
		auto& [all, vain] = counts[skill];
		all++;
		if (!_with_effect.contains(cast)) vain++;
	}
	Value::Dict result;
	for (auto& [skill, count] : counts)
		result.set(skill.str(), Value::Dict{{"all", count.first}, {"vain", count.second}});
	return result;
}

#include "code/技能系统/runtime/skill_context.h"
#include "code/战斗/basic_move_node.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/target_rule_data.h"

double 朝向符号(const 战斗者& 角色) { return 角色.移动节点 && 角色.移动节点->获取朝向符号() < 0 ? -1 : 1; }

SkillContext::SkillContext(战斗者* caster, std::span<战斗者* const> targets, Res<SkillData> skill_data, int level)
    : caster(caster), targets(targets.begin(), targets.end()), skill_data(std::move(skill_data)),
      skill_level(std::max(level, 1)) {
	if (caster) cast_position = caster->world_position();
	hit_position = targets.empty() ? cast_position : targets.front()->world_position();
	Vec2 路程 = hit_position - cast_position;
	direction = 路程 == Vec2() ? Vec2{caster ? 朝向符号(*caster) : 1, 0} : 路程.normalized();
}

SkillContext SkillContext::新目标(std::span<战斗者* const> targets) const {
	SkillContext 新的(caster.get(), targets, skill_data, skill_level);
	新的.effect_data = effect_data;
	return 新的;
}

std::vector<战斗者*> SkillContext::获取效果目标列表(bool 作用于全部目标) const {
	std::vector<战斗者*> 列表;
	for (auto& 目标 : targets) {
		if (auto 仍在 = 目标.alive()) 列表.push_back(仍在);
		if (!作用于全部目标) break;
	}
	return 列表;
}

SkillCaster* SkillContext::释放器() const { return caster ? caster->child<SkillCaster>("SkillCaster") : nullptr; }

const TargetRuleData* SkillContext::选用规则(const TargetRuleData* 自己的) const {
	return 自己的 || !skill_data ? 自己的 : skill_data->目标规则.get();
}

double SkillContext::获取目标击退方向符号(const 战斗者& 目标) const {
	if (double 指定 = effect_data.knockback_direction_override) return 指定 < 0 ? -1 : 1;
	return caster && 目标.world_position().x < caster->world_position().x ? -1 : 1;
}

void SkillContext::记录命中结果(战斗者& 目标, const HitResult& 结果) {
	auto 已有 = std::ranges::find(_命中结果, 目标.object_id(), &命中::目标);
	if (已有 != _命中结果.end())
		已有->结果 = 结果;
	else
		_命中结果.push_back({目标.object_id(), 结果});
}

const HitResult* SkillContext::获取命中结果(const 战斗者& 目标) const {
	auto 找到 = std::ranges::find(_命中结果, 目标.object_id(), &命中::目标);
	return 找到 == _命中结果.end() ? nullptr : &找到->结果;
}

bool SkillContext::是否有效命中(const 战斗者& 目标) const {
	auto 结果 = 获取命中结果(目标);
	return 结果 && 有效命中(*结果);
}

bool SkillContext::是否击杀(const 战斗者& 目标) const { return 是否有效命中(目标) && 获取命中结果(目标)->是否死亡; }

#include "code/技能系统/target_rule_data.h"
#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/敌人.h"
#include "code/技能系统/runtime/skill_context.h"
#include "engine/system/random.h"

DEFINE_FIELDS(TargetRuleData, field_range("范围", 0, 2000), field_range("垂直范围", 0, 1000),
              field_range("最大目标数", 0, 99), field_range("最低生命比例", 0, 1), field_range("最高生命比例", 0, 1),
              field_range("即将攻击时间窗", 0, 3))

namespace {
bool 即将攻击(战斗者& 对象, double 时间窗) {
	if (auto 敌方 = dynamic_cast<敌人*>(&对象)) return 敌方->是否即将攻击(时间窗);
	return 对象.节奏.获取攻击冷却剩余时间() <= 时间窗;
}

// The candidate with the smallest 量; if several have the same, the first of them.
template <class 度量> 战斗者* 最小者(std::span<战斗者* const> 候选, 度量 量) {
	auto 找到 = std::ranges::min_element(候选, {}, 量);
	return 找到 == 候选.end() ? nullptr : *找到;
}
}

std::vector<战斗者*> TargetRuleData::find_targets(战斗者& caster) const {
	return find_targets_from_snapshot(caster, caster.world_position(), 朝向符号(caster));
}

战斗者* TargetRuleData::find_target(战斗者& caster) const {
	auto 目标 = find_targets(caster);
	return 目标.empty() ? nullptr : 目标.front();
}

std::vector<战斗者*> TargetRuleData::find_targets_from_snapshot(战斗者& caster, Vec2 origin, double facing_sign) const {
	if (目标类型 == TargetType::自身) return {&caster};
	bool 只看前方 = 目标类型 == TargetType::前方最近敌人 || 目标类型 == TargetType::前方区域;
	auto 候选 = _collect_enemies(caster, 只看前方, origin, facing_sign);

	auto 只要 = [&](战斗者* 对象) { 候选.assign(对象 ? 1 : 0, 对象); };
	switch (目标类型) {
	case TargetType::最近敌人:
	case TargetType::前方最近敌人:
		只要(最小者(候选, [&](auto 对象) { return (对象->world_position() - origin).length_squared(); }));
		break;
	case TargetType::随机敌人:
		if (!候选.empty()) 只要(caster.tree()->random().one_of(候选));
		break;
	case TargetType::最低生命敌人: 只要(最低生命(候选)); break;
	default: break;
	}
	if (最大目标数 > 0 && int(候选.size()) > 最大目标数) 候选.resize(std::size_t(最大目标数));
	return 候选;
}

std::vector<战斗者*> TargetRuleData::_collect_enemies(const 战斗者& caster, bool only_front, Vec2 origin,
                                                      double facing_sign) const {
	std::vector<战斗者*> 找到;
	if (!caster.in_tree()) return 找到;
	for (战斗者& 对象 : 在场者<战斗者>(*caster.tree(), 目标组, 忽略死亡目标)) {
		Vec2 距离 = 对象.world_position() - origin;
		if (only_front && 距离.x * (facing_sign < 0 ? -1 : 1) <= 0) continue;
		if (std::abs(距离.x) > 范围 || (垂直范围 > 0 && std::abs(距离.y) > 垂直范围)) continue;
		if (符合(对象)) 找到.push_back(&对象);
	}
	return 找到;
}

bool TargetRuleData::符合(战斗者& 对象) const {
	if (要求目标即将攻击 && !即将攻击(对象, 即将攻击时间窗)) return false;
	auto 属性 = 对象.属性节点.get();
	if (!属性 || (优先目标忽略生命筛选 && _is_priority_target(对象))) return true;
	double 比例 = 属性->血量比例();
	return 比例 >= 最低生命比例 && 比例 <= 最高生命比例;
}

bool TargetRuleData::_is_priority_target(const 战斗者& target) const {
	return std::ranges::any_of(优先目标组列表, [&](Id 组) { return target.in_group(组); });
}

战斗者* TargetRuleData::最低生命(std::span<战斗者* const> 候选) const {
	std::vector<战斗者*> 可选(候选.begin(), 候选.end());
	auto 优先 = [&](auto 对象) { return _is_priority_target(*对象); };
	if (std::ranges::any_of(可选, 优先)) std::erase_if(可选, std::not_fn(优先));
	std::erase_if(可选, [](auto 对象) { return !对象->属性节点; });
	return 最小者(可选, [](auto 对象) { return 对象->属性节点->血量比例(); });
}

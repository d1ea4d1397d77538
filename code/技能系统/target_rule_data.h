#pragma once
#include "code/战斗/分组.h"
#include "engine/core/resource.h"

class 战斗者;
struct 弓技能快照;

enum class TargetType : std::uint8_t { 自身, 最近敌人, 前方最近敌人, 随机敌人, 最低生命敌人, 前方区域, 自身周围区域 };
ENUM_NAMES(TargetType, 自身, 最近敌人, 前方最近敌人, 随机敌人, 最低生命敌人, 前方区域, 自身周围区域)

// Chooses the targets of a skill or an effect. To keep them beyond the current function, store Refs.
class TargetRuleData : public Resource {
public:
	// Finds targets as seen from the caster's current place and direction. Derived rules override this function.
	virtual std::vector<战斗者*> find_targets(战斗者& caster) const;
	战斗者* find_target(战斗者& caster) const; // the first one, or null
	// Like find_targets, but seen from another place, for example where the caster stood when he cast. He faces left if
	// facing_sign is below 0, and right if it is 0 or more.
	std::vector<战斗者*> find_targets_from_snapshot(战斗者& caster, Vec2 origin, double facing_sign) const;

	// For rules of bow skills: stores the chosen target in 快照 at the moment the cast is paid for.
	virtual void 创建起手快照(战斗者& caster, 弓技能快照& 快照) const {}

	TargetType 目标类型 = TargetType::最近敌人;
	Id 目标组 = 分组::敌人;
	double 范围 = 120, 垂直范围 = 48; // px to each side, and px up and down; 垂直范围 0: no limit
	int 最大目标数 = 0;               // 0: no limit
	bool 忽略死亡目标 = true;
	double 最低生命比例 = 0, 最高生命比例 = 1;
	std::vector<Id> 优先目标组列表;
	bool 优先目标忽略生命筛选 = true;
	bool 要求目标即将攻击 = false;
	double 即将攻击时间窗 = 0.35;

	FIELDS(TargetRuleData, Resource, 目标类型, 目标组, 范围, 垂直范围, 最大目标数, 忽略死亡目标, 最低生命比例,
	       最高生命比例, 优先目标组列表, 优先目标忽略生命筛选, 要求目标即将攻击, 即将攻击时间窗)

protected:
	// All possible targets, in the order of their group.
	std::vector<战斗者*> _collect_enemies(const 战斗者& caster, bool only_front, Vec2 origin, double facing_sign) const;
	bool _is_priority_target(const 战斗者& target) const;

private:
	bool 符合(战斗者& 对象) const;
	战斗者* 最低生命(std::span<战斗者* const> 候选) const;
};

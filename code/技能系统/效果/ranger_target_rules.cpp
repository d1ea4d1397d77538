#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/ranger_arrow_target_rule.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/武器/基础远程武器节点.h"

DEFINE_FIELDS(RangerArrowTargetRule)

namespace {
using 名单 = std::vector<战斗者*>;

double 距离平方(const 战斗者& 谁, Vec2 位置) { return (谁.world_position() - 位置).length_squared(); }

// Sorts by distance; at equal distance by the node's path, so that the order is always the same.
void 由近到远(名单& 候选, Vec2 位置) {
	std::ranges::sort(候选, [=](auto 甲, auto 乙) {
		double 到甲 = 距离平方(*甲, 位置), 到乙 = 距离平方(*乙, 位置);
		return 到甲 != 到乙 ? 到甲 < 到乙 : 甲->path() < 乙->path();
	});
}

// The ranger's marked prey if it is one of the candidates, else null.
战斗者* 候选中的猎物(const 战斗者& caster, const 名单& 候选) {
	auto 控制器 = RangerCombatController::查找(caster);
	auto 猎物 = 控制器 ? 控制器->获取有效标记目标() : nullptr;
	return std::ranges::count(候选, 猎物) ? 猎物 : nullptr;
}

名单 单个(战斗者* 目标) { return 名单(目标 ? 1 : 0, 目标); }

// Chooses the prey, else the enemy with the most health, when the cast is paid for. All arrows fly at that enemy while
// he lives, even out of her reach. Without him, each arrow chooses anew.
class RangerAimedTargetRule : public RangerArrowTargetRule {
	名单 find_targets(战斗者& caster) const override {
		Vec2 位置 = caster.world_position();
		auto 候选 = _collect_enemies(caster, false, 位置, 1);
		if (auto 猎物 = 候选中的猎物(caster, 候选)) return {猎物};
		std::erase_if(候选, [](auto 谁) { return !谁->属性节点; });
		由近到远(候选, 位置);
		auto 最厚 = std::ranges::max_element(候选, {}, [](auto 谁) { return 谁->属性节点->血量; });
		return 最厚 == 候选.end() ? 名单() : 名单{*最厚};
	}
	void 创建起手快照(战斗者& caster, 弓技能快照& 快照) const override {
		快照.ranger_aimed_lock = true;
		快照.ranger_locked_target = find_target(caster);
		快照.ranger_locked_facing = 朝向符号(caster);
	}
	战斗者* 获取本箭目标(战斗者& caster, const 弓技能快照& 快照, const Ref<战斗者>&) const override {
		auto& 锁定 = 快照.ranger_locked_target;
		return 仍存活(锁定.alive()) ? 锁定.get() : find_target(caster);
	}
	FIELDS(RangerAimedTargetRule, RangerArrowTargetRule)
};

// The enemy nearest to the warrior, and other enemies close to that enemy.
class RangerCoverTargetRule : public TargetRuleData {
	double 中心邻近范围 = 36;

	名单 find_targets(战斗者& caster) const override {
		auto 候选 = _collect_enemies(caster, false, caster.world_position(), 1);
		if (候选.empty()) return {};
		auto 战士 = 主角色::查找(*caster.tree(), 角色标识::战士);
		由近到远(候选, (仍存活(战士) ? *战士 : caster).world_position());
		Vec2 中心 = 候选.front()->world_position();
		由近到远(候选, 中心);
		std::erase_if(候选, [&](auto 谁) { return 距离平方(*谁, 中心) > 中心邻近范围 * 中心邻近范围; });
		候选.resize(std::min(候选.size(), std::size_t(std::max(最大目标数, 1))));
		return 候选;
	}
	FIELDS(RangerCoverTargetRule, TargetRuleData, 中心邻近范围)
};

// The nearest enemy at any distance.
class RangerPierceTargetRule : public TargetRuleData {
	名单 find_targets(战斗者& caster) const override {
		return 单个(caster.in_tree() ? 在场敌人(*caster.tree()).最近(caster.world_position()) : nullptr);
	}
	FIELDS(RangerPierceTargetRule, TargetRuleData)
};

// Chooses a target for each arrow: the prey, else the bow's target when the cast began, else the nearest enemy.
class RangerRapidTargetRule : public RangerArrowTargetRule {
	名单 find_targets(战斗者& caster) const override {
		弓技能快照 快照;
		创建起手快照(caster, 快照);
		return 单个(获取本箭目标(caster, 快照, {}));
	}
	void 创建起手快照(战斗者& caster, 弓技能快照& 快照) const override {
		auto 控制器 = RangerCombatController::查找(caster);
		auto 弓 = 控制器 ? 控制器->获取弓控制器() : nullptr;
		if (弓) 快照.ranger_rapid_target = dynamic_cast<战斗者*>(弓->获取当前普攻目标());
	}
	战斗者* 获取本箭目标(战斗者& caster, const 弓技能快照& 快照, const Ref<战斗者>& 上箭目标) const override {
		auto 候选 = 按距离排序候选(caster);
		if (候选.empty()) return nullptr;
		if (!上箭目标.empty() && !仍存活(上箭目标.alive())) return 候选.front();
		if (auto 猎物 = 候选中的猎物(caster, 候选)) return 猎物;
		auto 普攻目标 = 快照.ranger_rapid_target.alive();
		return std::ranges::count(候选, 普攻目标) ? 普攻目标 : 候选.front();
	}
	战斗者* 获取副箭目标(战斗者& caster, const 战斗者& 主目标) const override {
		auto 候选 = 按距离排序候选(caster);
		auto 别人 = std::ranges::find_if(候选, [&](auto 谁) { return 谁 != &主目标; });
		return 别人 == 候选.end() ? nullptr : *别人;
	}
	名单 按距离排序候选(const 战斗者& caster) const {
		auto 候选 = _collect_enemies(caster, false, caster.world_position(), 1);
		由近到远(候选, caster.world_position());
		return 候选;
	}
	FIELDS(RangerRapidTargetRule, RangerArrowTargetRule)
};

DEFINE_FIELDS(RangerAimedTargetRule)
DEFINE_FIELDS(RangerCoverTargetRule, field_range("中心邻近范围", 0, 200))
DEFINE_FIELDS(RangerPierceTargetRule)
DEFINE_FIELDS(RangerRapidTargetRule)
}

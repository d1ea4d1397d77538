#include "code/战斗/命中判断.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/rush_to_target_runner.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/target_rule_data.h"
#include "code/物品/equip_node.h"

namespace {
// When the wearer is hurt twice in a short time, the wearer rushes at the nearest enemy. Skills that the player casts
// during the rush wait until it is over.
class ReturningEdgeRuneRelicEffect : public EquipmentEffectResource {
	Res<SkillData> 回锋技能; // must be a rush
	double 连击窗口秒数 = 1.4;
	double 触发追加真实伤害 = 0; // dealt to the enemy who dealt the second hit

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "rune_wide")
			连击窗口秒数 = 2;
		else if (重铸标识 == "rune_threat")
			触发追加真实伤害 = 3;
		else
			return false;
		return true;
	}

	void 装备时生效(EquipNode& 装备组件) override {
		if (回锋技能 && 回锋技能->目标规则) _技能 = 装备组件.find<SkillCaster>("../SkillCaster");
		if (_技能) _技能->设置手动施法延后条件(*this, [this] { return _出手中; });
	}
	void 卸下时失效(EquipNode&) override {
		_上次受伤.reset();
		_出手中 = false;
		if (!_技能) return;
		_技能->排空延后手动施法();
		_技能->清除手动施法延后条件(*this);
	}

	void 受击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		const Record& 攻击 = *上下文.攻击数据;
		if (_出手中 || !_技能 || !有效命中(*上下文.结算结果) || !是否来自敌人(攻击)) return;
		if (!连挨两下(装备组件.tree()->game_time())) return;
		_出手中 = true;
		// Waits until this hit is completely handled. Otherwise its knockback would interrupt the rush.
		装备组件.tree()->defer(*this, [this, &装备组件, 攻击] { 出手(装备组件, 攻击); });
	}
	bool 连挨两下(double 现在) {
		if (_上次受伤 && 现在 - *_上次受伤 <= 连击窗口秒数) {
			_上次受伤.reset();
			return true;
		}
		_上次受伤 = 现在;
		return false;
	}

	void 出手(EquipNode& 装备组件, const Record& 攻击数据) {
		auto 冲锋 = _出手中 ? 冲向敌人() : nullptr;
		if (!冲锋) return 出手结束();
		冲锋->left_tree.connect(*this, &ReturningEdgeRuneRelicEffect::出手结束);
		装备组件.对攻击者造成真实伤害(攻击数据, 触发追加真实伤害);
		报告圣遗物实际触发(装备组件, "回锋");
	}
	// Starts the rush. Returns null if the hero can't rush, or if no enemy is near enough.
	RushToTargetRunner* 冲向敌人() const {
		auto 英雄 = _技能->主人();
		if (!仍存活(英雄) || !回锋技能->目标规则->find_target(*英雄)) return nullptr;
		if (!_技能->提交外部技能效果(回锋技能)) return nullptr;
		RushToTargetRunner* 最新 = nullptr;
		for (Node* 子 : 英雄->children())
			if (auto 冲锋 = dynamic_cast<RushToTargetRunner*>(子)) 最新 = 冲锋;
		return 最新;
	}
	void 出手结束() {
		_出手中 = false;
		if (_技能) _技能->defer([技能 = _技能.get()] { 技能->排空延后手动施法(); });
	}

	Ref<SkillCaster> _技能;
	std::optional<double> _上次受伤; // game time at which the wearer was last hurt
	bool _出手中 = false;
	FIELDS(ReturningEdgeRuneRelicEffect, EquipmentEffectResource, 回锋技能, 连击窗口秒数, 触发追加真实伤害)
};

DEFINE_FIELDS(ReturningEdgeRuneRelicEffect, field_range("连击窗口秒数", 0.2, 5), field_range("触发追加真实伤害", 0, 20))
}

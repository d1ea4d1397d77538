#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/物品/equip_node.h"

namespace {
// The ranger's arrows do more damage to her marked target, and her active skills cost less energy.
class SoulHuntBowEffect : public EquipmentEffectResource {
public:
	double 标记目标伤害倍率 = 1.25;
	double 主动精力消耗减免 = 1;

	void 装备时生效(EquipNode& 装备组件) override {
		auto 角色 = dynamic_cast<战斗者*>(装备组件.获取持有者());
		_猎手 = 角色 ? RangerCombatController::查找(*角色) : nullptr;
	}
	void 修改造成伤害前(Node* 目标节点, Record& 攻击数据, EquipNode&) override {
		if (!是否亲手射箭(攻击数据) || !_猎手 || _猎手->获取有效标记目标() != 目标节点) return;
		攻击数据.set(攻击键::基础伤害, std::max(攻击数据.get(攻击键::基础伤害), 0.0) * 标记目标伤害倍率);
	}
	void 修改主动技能消耗(主动技能消耗& 消耗, EquipNode&) override {
		constexpr double 最少精力 = 1;
		if (!消耗.是否改用生命 && 消耗.精力 > 最少精力)
			消耗.精力 = 消耗.法力 = std::max(消耗.精力 - 主动精力消耗减免, 最少精力);
	}

	FIELDS(SoulHuntBowEffect, EquipmentEffectResource, 标记目标伤害倍率, 主动精力消耗减免)

private:
	// True for the arrows of the ranger's normal attacks and skills. False for extra arrows of a skill, and for arrows
	// of a skill that an echo repeats.
	static bool 是否亲手射箭(const Record& 攻击) {
		using namespace 攻击键;
		Id 来源 = 攻击.get(来源系统);
		bool 是箭 = 来源 == 攻击来源::普攻 ? 攻击.get(攻击类型) == Id("远程")
		                                   : 来源 == 攻击来源::游侠技能 && 攻击.get(游侠技能箭);
		return 是箭 && !攻击.get(阻断被动触发) && !攻击.get(已应用回声伤害倍率);
	}

	Ref<RangerCombatController> _猎手;
};

DEFINE_FIELDS(SoulHuntBowEffect, field_range("标记目标伤害倍率", 1, 3), field_range("主动精力消耗减免", 0, 10))
}

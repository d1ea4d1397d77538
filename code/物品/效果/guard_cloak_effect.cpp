#include "code/战斗/hit_result.h"
#include "code/战斗/受击抗打断.h"
#include "code/战斗/攻击键.h"
#include "code/物品/equip_node.h"

namespace {
constexpr Id 稳姿 = "cloak_poise";

// Arrows and orbs do less damage to the wearer and don't push the wearer back.
class GuardCloakEffect : public EquipmentEffectResource {
public:
	bool 应用重铸(Id 标识) override {
		if (标识 == Id("cloak_harden")) return 远程减伤比例 = 0.2, true;
		if (标识 == 稳姿) return 远程减伤比例 = 0.1, true;
		return false;
	}
	void 受击前处理(装备效果上下文& 上下文, EquipNode&) override {
		using namespace 攻击键;
		Record& 攻击 = *上下文.攻击数据;
		_已减伤 = _已免击退 = false;
		if (!攻击.get(远程投掷物伤害)) return;
		_已免击退 = 攻击.get(击退值) > 0 || 攻击.get(击退距离) > 0;
		if (_已免击退) {
			攻击.set(击退值, 0);
			攻击.set(击退距离, 0);
			攻击.set(使用定距击退, false);
		}
		const double 伤害 = 攻击.get(基础伤害);
		_已减伤 = 远程减伤比例 > 0 && 伤害 > 0;
		if (_已减伤) 攻击.set(基础伤害, 伤害 * (1 - 远程减伤比例));
		if (当前重铸标识 != 稳姿) return;
		攻击.set(跳过攻击冷却暂停, true);
		攻击.set(不打断英雄, true);
	}
	void 受击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		const HitResult& 结果 = *上下文.结算结果;
		if (!结果.是否闪避 && (_已免击退 || (_已减伤 && 结果.最终伤害 > 0))) 报告圣遗物实际触发(装备组件, "远程防护");
	}

	double 远程减伤比例 = 0;

	FIELDS(GuardCloakEffect, EquipmentEffectResource, 远程减伤比例)

private:
	// What the cloak has done about the present hit: reduced its damage, removed its knockback.
	bool _已减伤 = false, _已免击退 = false;
};
DEFINE_FIELDS(GuardCloakEffect, field_range("远程减伤比例", 0, 0.95))
}

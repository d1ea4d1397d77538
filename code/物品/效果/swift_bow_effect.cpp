/*
 * Registers a multiplier for the attack interval while the item is worn; at 0.85 an interval of 2
 * seconds becomes 1.7.
 */
#include "code/战斗/stats.h"
#include "code/物品/equip_node.h"

namespace {
// The wearer attacks more often.
class SwiftBowEffect : public EquipmentEffectResource {
public:
	double 攻击间隔倍率 = 0.85;
	Id 来源标识 = "swift_bow_attack_speed";

	void 装备时生效(EquipNode& 装备组件) override {
		if (auto 属性 = 装备组件.获取属性节点()) 属性->设置攻击间隔倍率来源(来源标识, 攻击间隔倍率);
	}
	void 卸下时失效(EquipNode& 装备组件) override {
		// Needs the same 来源标识 that 装备时生效 used, or the multiplier would stay.
		if (auto 属性 = 装备组件.获取属性节点()) 属性->移除攻击间隔倍率来源(来源标识);
	}

	FIELDS(SwiftBowEffect, EquipmentEffectResource, 攻击间隔倍率, 来源标识)
};

DEFINE_FIELDS(SwiftBowEffect, field_range("攻击间隔倍率", 0.3, 1))
}

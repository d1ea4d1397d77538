#include "code/物品/效果/吸血.h"

namespace {
// Heals the wearer by a share of all damage that the wearer deals, including damage by skills and other equipment.
class BloodthirstyArmorLifeStealEffect : public EquipmentEffectResource {
public:
	double 造成伤害吸血比例 = 5; // percent
	bool 满血时不再恢复 = true;

	void 造成任意伤害后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		if (吸血(上下文, 造成伤害吸血比例, 满血时不再恢复) > 0) 报告装备实际触发(装备组件, "伤害吸血", 上下文.标识);
	}

	FIELDS(BloodthirstyArmorLifeStealEffect, EquipmentEffectResource, 造成伤害吸血比例, 满血时不再恢复)
};

DEFINE_FIELDS(BloodthirstyArmorLifeStealEffect, field_range("造成伤害吸血比例", 0, 100))
}

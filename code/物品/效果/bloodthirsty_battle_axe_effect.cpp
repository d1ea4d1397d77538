#include "code/战斗/攻击键.h"
#include "code/物品/效果/吸血.h"

namespace {
// Each blow heals the wearer by a share of its damage.
class BloodthirstyBattleAxeEffect : public EquipmentEffectResource {
public:
	bool 仅普通近战触发 = true;
	double 造成伤害吸血比例 = 4; // percent
	bool 满血时不再回复 = true;

	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode&) override {
		if (仅普通近战触发 && 上下文.攻击数据->get(攻击键::攻击类型) != Id("近战")) return;
		吸血(上下文, 造成伤害吸血比例, 满血时不再回复);
	}

	FIELDS(BloodthirstyBattleAxeEffect, EquipmentEffectResource, 仅普通近战触发, 造成伤害吸血比例, 满血时不再回复)
};

DEFINE_FIELDS(BloodthirstyBattleAxeEffect, field_range("造成伤害吸血比例", 0, 100))
}

/*
 * Multiplies the base damage of ranged normal attacks while the main weapon is a bow; other
 * attacks pass unchanged.
 */
#include "code/战斗/攻击键.h"
#include "code/物品/equip_node.h"
#include "code/物品/main_weapon_resource.h"

namespace {
// Normal arrows of a bow do more damage.
class QuiverEffect : public EquipmentEffectResource {
public:
	double 普通箭伤害倍率 = 1.1;
	Id 普攻来源标识 = 攻击来源::普攻;

	void 修改造成伤害前(Node*, Record& 攻击数据, EquipNode& 装备组件) override {
		using namespace 攻击键;
		if (攻击数据.get(来源系统) != 普攻来源标识 || 攻击数据.get(攻击类型) != Id("远程")) return;
		auto 主武器 = 装备组件.获取装备资源("主武器").as<MainWeaponResource>();
		if (!主武器 || 主武器->获取武器类别标识() != Id("弓")) return;
		// A negative base counts as 0; a base of 10 becomes 11 at the default multiplier.
		攻击数据.set(基础伤害, std::max(攻击数据.get(基础伤害), 0.0) * 普通箭伤害倍率);
	}

	FIELDS(QuiverEffect, EquipmentEffectResource, 普通箭伤害倍率, 普攻来源标识)
};

DEFINE_FIELDS(QuiverEffect, field_range("普通箭伤害倍率", 1, 3))
}

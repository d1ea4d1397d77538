#include "code/战斗/stats.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/攻击键.h"
#include "code/物品/equipment_effect_resource.h"

namespace {
constexpr Key<bool> 已结算{"吸血小鬼已结算"};

// Normal attacks do less damage, but each one that hurts an enemy heals the wearer.
class BloodImpEffect : public EquipmentEffectResource {
	double 普通攻击命中恢复比例 = 0.3; // percent of the wearer's maximum health
	double 普通攻击伤害扣减比例 = 8;   // percent

	void 修改造成伤害前(Node*, Record& 攻击数据, EquipNode&) override {
		if (攻击数据.get(已结算) || !是否武器攻击(攻击数据)) return;
		攻击数据.set(攻击键::基础伤害, 攻击数据.get(攻击键::基础伤害) * (1 - 普通攻击伤害扣减比例 / 100));
		攻击数据.set(已结算, true);
	}

	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		Stats* 属性 = 上下文.属性节点;
		if (!是否武器攻击(*上下文.攻击数据) || !属性 || !属性->是否存活() || 属性->血量 >= 属性->最大血量) return;
		if (属性->恢复血量(属性->最大血量 * 普通攻击命中恢复比例 / 100) > 0) 报告圣遗物实际触发(装备组件, "命中吸血");
	}

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "imp_glutton")
			普通攻击命中恢复比例 = 0.8, 普通攻击伤害扣减比例 = 12;
		else if (重铸标识 == "imp_swift")
			普通攻击命中恢复比例 = 0.5, 普通攻击伤害扣减比例 = 4;
		else
			return false;
		return true;
	}

	FIELDS(BloodImpEffect, EquipmentEffectResource, 普通攻击命中恢复比例, 普通攻击伤害扣减比例)
};

DEFINE_FIELDS(BloodImpEffect, field_range("普通攻击命中恢复比例", 0, 100), field_range("普通攻击伤害扣减比例", 0, 100))
}

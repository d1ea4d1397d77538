#include "code/战斗/命中判断.h"
#include "code/物品/equip_node.h"

namespace {
// An enemy who hurts the wearer at close range takes damage in return. The drawback: the wearer hardly dodges any more.
class RustedThornEffect : public EquipmentEffectResource {
public:
	bool 应用重铸(Id 标识) override {
		if (标识 == Id("thorn_unbound")) return 反弹真实伤害 = 6, 保留闪避比例 = 0.3, true;
		if (标识 == Id("thorn_heavy")) return 反弹真实伤害 = 8, 保留闪避比例 = 0, true;
		return false;
	}
	double 修正最终属性(Id 属性名, double 当前值, EquipNode&) override {
		return 属性名 == Id("闪避值") ? 当前值 * 保留闪避比例 : 当前值;
	}
	void 受击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		const Record& 攻击 = *上下文.攻击数据;
		if (!是否近身攻击(攻击) || !有效命中(*上下文.结算结果)) return;
		if (装备组件.对攻击者造成真实伤害(攻击, 反弹真实伤害).最终伤害 > 0) 报告圣遗物实际触发(装备组件, "受击反伤");
	}

	double 反弹真实伤害 = 1;
	double 保留闪避比例 = 0;

	FIELDS(RustedThornEffect, EquipmentEffectResource, 反弹真实伤害, 保留闪避比例)
};
DEFINE_FIELDS(RustedThornEffect, field_range("反弹真实伤害", 0, 999999), field_range("保留闪避比例", 0, 1))
}

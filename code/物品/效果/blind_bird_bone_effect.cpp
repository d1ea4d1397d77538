#include "code/战斗/hit_result.h"
#include "code/物品/equip_node.h"

namespace {
// The wearer dodges more, but has less defence.
class BlindBirdBoneEffect : public EquipmentEffectResource {
public:
	bool 应用重铸(Id 标识) override {
		if (标识 == Id("bird_keen")) return 闪避加成 = 10, 防御扣减 = 1, true;
		if (标识 == Id("bird_sunken")) return 闪避加成 = 8, 防御扣减 = -1, true;
		return false;
	}
	double 修正最终属性(Id 属性名, double 当前值, EquipNode&) override {
		if (属性名 == Id("闪避值")) return 当前值 + 闪避加成;
		if (属性名 == Id("防御")) return std::max(当前值 - 防御扣减, 0.0);
		return 当前值;
	}
	void 受击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		if (上下文.结算结果->是否闪避) 报告圣遗物实际触发(装备组件, "闪避");
	}

	double 闪避加成 = 8; // percent points
	double 防御扣减 = 1; // below 0: adds defence

	FIELDS(BlindBirdBoneEffect, EquipmentEffectResource, 闪避加成, 防御扣减)
};
DEFINE_FIELDS(BlindBirdBoneEffect, field_range("闪避加成", 0, 100), field_range("防御扣减", -10, 100))
}

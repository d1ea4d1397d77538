/*
 * Answers an effective hit with a second attack record, built from the target's maximum health and
 * delivered through 击中. With a maximum of 200, 3 percent gives 6 damage.
 */
#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/物品/equip_node.h"
#include "code/物品/装备特技.h"

namespace {
// Each blow also removes a share of the target's maximum health, as a separate hit without knockback.
class TargetPercentDamageOnHitEffect : public EquipmentEffectResource {
public:
	bool 仅普通近战触发 = true;
	double 目标最大生命百分比 = 3;
	Id 伤害类型 = "装备特效";

	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		using namespace 攻击键;
		if (仅普通近战触发 && 上下文.攻击数据->get(攻击类型) != Id("近战")) return;
		auto 持有者 = 装备组件.获取持有者();
		auto 目标 = dynamic_cast<Node2D*>(上下文.目标节点);
		auto 属性 = 查找属性(目标);
		if (!持有者 || !属性) return;
		// Positive if the target has the larger x, negative if the wearer has.
		double 方向 = 目标->world_position().x - 持有者->world_position().x;
		Record 攻击 = 装备特技攻击(*持有者, 属性->最大血量 * 目标最大生命百分比 / 100, 0, 方向);
		// The default type differs from 近战, so while 仅普通近战触发 is true the extra hit can't trigger
		// this effect again.
		攻击.set(攻击类型, 伤害类型);
		for (auto 键 : {是否真实伤害, 跳过攻击冷却暂停, 跳过受击反馈}) 攻击.set(键, true);
		击中(*目标, 攻击);
	}

	FIELDS(TargetPercentDamageOnHitEffect, EquipmentEffectResource, 仅普通近战触发, 目标最大生命百分比, 伤害类型)
};

DEFINE_FIELDS(TargetPercentDamageOnHitEffect, field_range("目标最大生命百分比", 0, 100))
}

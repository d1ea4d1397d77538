#include "code/战斗/stats.h"
#include "code/物品/equip_node.h"
#include "code/特效/敌人特效.h"
#include "engine/system/random.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

namespace {
// When a hit has hurt the wearer, there is a chance that the helmet heals the wearer.
class HolyWarHelmetEffect : public EquipmentEffectResource {
	double 触发概率 = 0.15;
	double 恢复最大生命比例 = 0.1;
	Res<PackedScene> 十字治疗粒子场景;
	Vec2 十字治疗粒子偏移{0, -28};

	void 受击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		Stats* 属性 = 上下文.属性节点;
		if (!有效命中(*上下文.结算结果) || !属性 || !属性->是否存活()) return;
		if (!装备组件.tree()->random().chance(触发概率)) return;
		if (属性->恢复血量(属性->最大血量 * 恢复最大生命比例) <= 0) return;
		报告装备实际触发(装备组件, "受击圣辉");
		if (auto 十字 = 附上特效<十字治疗特效>(十字治疗粒子场景, 上下文.持有者, 十字治疗粒子偏移)) 十字->播放十字粒子();
	}

	FIELDS(HolyWarHelmetEffect, EquipmentEffectResource, 触发概率, 恢复最大生命比例, 十字治疗粒子场景, 十字治疗粒子偏移)
};
DEFINE_FIELDS(HolyWarHelmetEffect, field_range("触发概率", 0, 1), field_range("恢复最大生命比例", 0, 1))
}

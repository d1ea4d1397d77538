#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/equip_node.h"

namespace {
// Raises one of the hero's maximums for the rest of the run. The hero's `EquipNode` stores and saves the growth.
class 成长药剂 : public ConsumableResource {
protected:
	操作结果 可以对角色使用(主角色& 角色) const override {
		if (auto 结果 = 需要存活(角色); !结果) return 结果;
		return 装备(角色) ? 操作结果() : 失败("no_equip_node", "该角色没有装备组件");
	}
	static EquipNode* 装备(主角色& 角色) { return 角色.child<EquipNode>("Equip_node"); }
};

class AnticoagulantPotionResource : public 成长药剂 {
	int 精力上限增加 = 1, 使用时补充精力 = 1;

	Id 获取道具类型名() const override { return "抗凝药剂"; }
	void 生效(主角色& 角色) const override {
		装备(角色)->增加消耗品成长("最大精力", 精力上限增加);
		角色.属性节点->恢复精力(使用时补充精力); // also emits a signal, at which panels read the new maximum
	}
	FIELDS(AnticoagulantPotionResource, ConsumableResource, 精力上限增加, 使用时补充精力)
};

class RedSpringPotionResource : public 成长药剂 {
	int 血量上限增加 = 8;
	bool 使用时同时恢复等量生命 = false;

	Id 获取道具类型名() const override { return "红泉药剂"; }
	void 生效(主角色& 角色) const override {
		装备(角色)->增加消耗品成长("最大血量", 血量上限增加);
		if (使用时同时恢复等量生命) 角色.属性节点->恢复血量(血量上限增加);
	}
	FIELDS(RedSpringPotionResource, ConsumableResource, 血量上限增加, 使用时同时恢复等量生命)
};

DEFINE_FIELDS(AnticoagulantPotionResource, field_range("精力上限增加", 1, 99), field_range("使用时补充精力", 0, 99))
DEFINE_FIELDS(RedSpringPotionResource, field_range("血量上限增加", 1, 999))
}

#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/物品/equip_node.h"
#include "engine/tree/canvas_node.h"

namespace {
constexpr Id 伤害来源 = "broken_hourglass_damage_dealt";

// The wearer gains more experience, but deals less damage. The relic's icon appears at the start of a fight and when
// the wearer reaches a new level.
class BrokenHourglassEffect : public EquipmentEffectResource {
public:
	bool 应用重铸(Id 标识) override {
		if (标识 == Id("hourglass_pure")) return 经验收益倍率 = 1.1, 造成伤害倍率 = 1, true;
		if (标识 == Id("hourglass_greed")) return 经验收益倍率 = 1.5, 造成伤害倍率 = 0.6, true;
		return false;
	}
	void 装备时生效(EquipNode& 装备组件) override {
		if (auto 属性 = 装备组件.获取属性节点()) 属性->设置造成伤害倍率来源(伤害来源, 造成伤害倍率);
		if (auto 等级 = 等级节点(装备组件)) 等级->等级变化.connect(*this, &BrokenHourglassEffect::升级, Ref(装备组件));
	}
	void 卸下时失效(EquipNode& 装备组件) override {
		if (auto 属性 = 装备组件.获取属性节点()) 属性->移除造成伤害倍率来源(伤害来源);
		if (auto 等级 = 等级节点(装备组件))
			等级->等级变化.disconnect(*this, &BrokenHourglassEffect::升级, Ref(装备组件));
	}
	double 修改经验收益倍率(double 当前倍率, EquipNode&) override { return 当前倍率 * 经验收益倍率; }
	void 敌人遭遇开始(EquipNode& 装备组件) override { 报告圣遗物实际触发(装备组件, "遭遇沙漏"); }

	double 经验收益倍率 = 1.2, 造成伤害倍率 = 0.8;

	FIELDS(BrokenHourglassEffect, EquipmentEffectResource, 经验收益倍率, 造成伤害倍率)

private:
	static LevelNode* 等级节点(const EquipNode& 装备组件) {
		auto 英雄 = 装备组件.获取持有者();
		return 英雄 ? 英雄->child<LevelNode>("Level_node") : nullptr;
	}
	void 升级(int, const 等级成长&, Ref<EquipNode> 装备组件) {
		if (装备组件 && !等级节点(*装备组件)->正在恢复导入()) 报告圣遗物实际触发(*装备组件, "升级沙漏");
	}
};
DEFINE_FIELDS(BrokenHourglassEffect, field_range("经验收益倍率", 0, 100), field_range("造成伤害倍率", 0, 10))
}

#include "code/战斗/hit_result.h"
#include "code/战斗/stats.h"
#include "code/战斗/跳字显示.h"
#include "code/物品/equip_node.h"
#include "engine/tree/canvas_node.h"

namespace {
// Each hit that the wearer takes costs a little additional health. After the fight, the wearer gets back a part of all
// health lost in it.
class SpartanSoulRelicEffect : public EquipmentEffectResource {
public:
	bool 应用重铸(Id 标识) override {
		if (标识 == Id("sparta_endure")) return 每击生命税比例 = 0.015, true;
		if (标识 == Id("sparta_glory")) return 战斗结束返还比例 = 0.6, true;
		return false;
	}
	void 装备时生效(EquipNode&) override { _失血 = 0; }
	void 敌人遭遇开始(EquipNode&) override { _失血 = 0; }

	void 受击前处理(装备效果上下文& 上下文, EquipNode&) override {
		_受击前血量 = 上下文.属性节点 ? 上下文.属性节点->血量 : 0;
	}
	// Takes the additional health after every hit, even after one without damage. If the hero has dodged, nothing is
	// taken. After a deadly hit nothing is taken either, because the hero would die a second time.
	void 受击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		const HitResult& 结果 = *上下文.结算结果;
		if (结果.是否闪避) return;
		_失血 += 结果.最终伤害;
		if (结果.最终伤害 < _受击前血量) 扣血(*上下文.属性节点, 装备组件.获取持有者());
	}
	void 敌人遭遇结束(EquipNode& 装备组件) override {
		const double 返还 = std::exchange(_失血, 0) * 战斗结束返还比例;
		Stats* 属性 = 装备组件.获取属性节点();
		if (返还 <= 0 || !属性 || !属性->是否存活()) return;
		if (属性->恢复血量(返还) > 0) 报告圣遗物实际触发(装备组件, "斯巴达归还");
	}

	double 每击生命税比例 = 0.02; // of the wearer's maximum health
	double 战斗结束返还比例 = 0.35;
	Vec2 扣血跳字偏移{14, -14};

	FIELDS(SpartanSoulRelicEffect, EquipmentEffectResource, 每击生命税比例, 战斗结束返还比例, 扣血跳字偏移)

private:
	void 扣血(Stats& 属性, Node2D* 英雄) {
		const double 之前 = 属性.血量;
		属性.设置血量(之前 - 属性.最大血量 * 每击生命税比例);
		const double 扣去 = 之前 - 属性.血量;
		if (扣去 <= 0) return;
		_失血 += 扣去;
		if (auto 显示 = 英雄 ? _跳字层.寻找(*英雄) : nullptr)
			显示->create_hit_effect(int(std::ceil(扣去)), _跳字层.换算(英雄->world_position() + 扣血跳字偏移));
	}

	double _失血 = 0; // health lost in this fight
	double _受击前血量 = 0;
	跳字层 _跳字层;
};
DEFINE_FIELDS(SpartanSoulRelicEffect, field_range("每击生命税比例", 0, 0.2), field_range("战斗结束返还比例", 0, 1))
}

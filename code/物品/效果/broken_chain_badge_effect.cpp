#include "code/战斗/命中判断.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/物品/equip_node.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"

namespace {
constexpr Key<bool> 已结算{"断链徽章已结算"};

// The last swing of the wearer's combo is stronger. When the wearer interrupts an enemy's combo, the wearer's next
// combo begins immediately. When the wearer is stunned, the present combo is lost.
class BrokenChainBadgeEffect : public EquipmentEffectResource {
	double 连击末击伤害倍率 = 1.4;
	bool 眩晕不清空连击 = false;

	void 修改造成伤害前(Node*, Record& 攻击数据, EquipNode&) override {
		if (!攻击数据.get(攻击键::是否连击末击) || 攻击数据.get(已结算) || !是否武器攻击(攻击数据)) return;
		攻击数据.set(攻击键::基础伤害, 攻击数据.get(攻击键::基础伤害) * 连击末击伤害倍率);
		攻击数据.set(已结算, true);
	}

	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		if (上下文.攻击数据->get(已结算)) 报告圣遗物实际触发(装备组件, "连击末击");
	}

	void 重置目标连击后处理(装备效果上下文&, EquipNode& 装备组件) override {
		if (auto 英雄 = 佩戴者(装备组件)) 英雄->节奏.立即开始下一轮普通攻击连击();
	}

	void 装备时生效(EquipNode& 装备组件) override {
		if (auto 状态 = 状态控制器(装备组件))
			状态->状态添加.connect(*this, &BrokenChainBadgeEffect::状态到来, Ref(装备组件));
	}
	void 卸下时失效(EquipNode& 装备组件) override {
		if (auto 状态 = 状态控制器(装备组件))
			状态->状态添加.disconnect(*this, &BrokenChainBadgeEffect::状态到来, Ref(装备组件));
	}
	void 状态到来(const 状态快照& 状态, Ref<EquipNode> 装备组件) {
		if (眩晕不清空连击 || 状态.data->状态标识 != 晕眩状态标识) return;
		if (auto 英雄 = 佩戴者(*装备组件)) 英雄->节奏.清空普通攻击连击积累();
	}

	static 战斗者* 佩戴者(EquipNode& 装备组件) { return dynamic_cast<战斗者*>(装备组件.获取持有者()); }
	static StatusController* 状态控制器(EquipNode& 装备组件) {
		auto 英雄 = 装备组件.获取持有者();
		return 英雄 ? 英雄->child<StatusController>("StatusController") : nullptr;
	}

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "chain_finisher")
			连击末击伤害倍率 = 1.75, 眩晕不清空连击 = false;
		else if (重铸标识 == "chain_unbroken")
			连击末击伤害倍率 = 1.25, 眩晕不清空连击 = true;
		else
			return false;
		return true;
	}

	FIELDS(BrokenChainBadgeEffect, EquipmentEffectResource, 连击末击伤害倍率, 眩晕不清空连击)
};

DEFINE_FIELDS(BrokenChainBadgeEffect, field_range("连击末击伤害倍率", 1, 10))
}

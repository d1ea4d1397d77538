#include "code/战斗/stats.h"
#include "code/物品/equip_node.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

namespace {
constexpr Key<bool> 免耗{"破碎黄金护章免耗"}, 加耗{"破碎黄金护章加耗"};

// Now and then an active skill costs no energy. It never helps out who could not pay.
class BrokenGoldCharmEffect : public EquipmentEffectResource {
	double 不消耗精力概率 = 8; // percent
	double 未触发消耗倍率 = 1;

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "charm_frugal")
			不消耗精力概率 = 15, 未触发消耗倍率 = 1;
		else if (重铸标识 == "charm_gambler")
			不消耗精力概率 = 25, 未触发消耗倍率 = 1.5;
		else
			return false;
		return true;
	}

	void 修改主动技能消耗(主动技能消耗& 消耗, EquipNode& 装备组件) override {
		auto 属性 = 装备组件.获取属性节点();
		if (消耗.只是询问 || 不消耗精力概率 <= 0 || !属性 || 属性->精力 < 消耗.精力) return;
		if (装备组件.tree()->random().chance(不消耗精力概率 / 100)) {
			消耗.精力 = 消耗.法力 = 0;
			消耗.标记.set(免耗, true);
		} else if (未触发消耗倍率 > 1) {
			消耗.标记.set(加耗, 消耗.精力 > 0);
			消耗.精力 = 消耗.法力 = 消耗.精力 * 未触发消耗倍率;
		}
	}
	void 主动技能支付后处理(const 主动技能消耗& 消耗, EquipNode& 装备组件) override {
		if (消耗.标记.get(免耗)) 报告圣遗物实际触发(装备组件, "技能免耗");
		if (消耗.标记.get(加耗)) 报告圣遗物实际触发(装备组件, "技能加耗");
	}

	FIELDS(BrokenGoldCharmEffect, EquipmentEffectResource, 不消耗精力概率, 未触发消耗倍率)
};

DEFINE_FIELDS(BrokenGoldCharmEffect, field_range("不消耗精力概率", 0, 100), field_range("未触发消耗倍率", 1, 5))
}

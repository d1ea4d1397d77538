#include "code/战斗/stats.h"
#include "code/物品/equip_node.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

namespace {
constexpr Key<bool> 免耗{"破碎黄金护章免耗"}, 加耗{"破碎黄金护章加耗"};

// Sometimes an active skill costs no energy, but only if the hero has enough energy for it. This is drawn once for each
// cast: if the cast fails, the next attempt has the same price.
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
		if (不消耗精力概率 <= 0 || !属性) return;
		const bool 付得起 = 属性->精力 >= 消耗.精力;
		// A hero with too little energy never gets the skill for free. But the cast may still succeed, because a
		// miracle item may pay the missing energy. So the price must still rise if 未触发消耗倍率 is above 1.
		if (!付得起 && (未触发消耗倍率 <= 1 || 消耗.是否改用生命)) return;
		if (!_免费 && !消耗.只是询问) _免费 = 装备组件.tree()->random().chance(不消耗精力概率 / 100);
		if (!_免费) return;
		if (*_免费 && 付得起) {
			消耗.精力 = 消耗.法力 = 0;
			消耗.标记.set(免耗, true);
		} else if (!*_免费 && 未触发消耗倍率 > 1) {
			const double 加价后 = 消耗.精力 * 未触发消耗倍率;
			if (属性->精力 >= 加价后) {
				消耗.标记.set(加耗, 加价后 > 0);
				消耗.精力 = 消耗.法力 = 加价后;
			} else // A ring may let him pay with health instead. Only without one does the price rise.
				消耗.缺精力时倍率 = 未触发消耗倍率;
		}
	}
	void 主动技能支付后处理(const 主动技能消耗& 消耗, EquipNode& 装备组件) override {
		_免费.reset();
		if (消耗.标记.get(免耗)) 报告圣遗物实际触发(装备组件, "技能免耗");
		const bool 最后加耗 = 消耗.缺精力时倍率 > 1 && !消耗.是否改用生命;
		if (消耗.标记.get(加耗) || 最后加耗) 报告圣遗物实际触发(装备组件, "技能加耗");
	}

	std::optional<bool> _免费; // whether the next cast is free; empty: not drawn yet
	FIELDS(BrokenGoldCharmEffect, EquipmentEffectResource, 不消耗精力概率, 未触发消耗倍率)
};

DEFINE_FIELDS(BrokenGoldCharmEffect, field_range("不消耗精力概率", 0, 100), field_range("未触发消耗倍率", 1, 5))
}

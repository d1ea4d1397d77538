#include "code/战斗/stats.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/攻击键.h"
#include "code/武器/武器.h"
#include "code/武器/武器组件.h"
#include "code/物品/equip_node.h"

namespace {
constexpr Id 异种防御来源标识 = "lion_emblem_alien_defense";

// Defence makes normal attacks stronger. The reforge "lion_alien" (异种) reverses this: the damage of the main weapon
// gives defence.
class LionEmblemRelicEffect : public EquipmentEffectResource {
	double 每点伤害所需防御 = 4, 每阶梯武器伤害 = 1;
	double 异种每阶所需武器伤害 = 3, 异种每阶防御加成 = 1.5;

	void 修改造成伤害前(Node*, Record& 攻击数据, EquipNode& 装备组件) override {
		Stats* 属性 = 装备组件.获取属性节点();
		if (_异种 || !属性 || !是否普通攻击(攻击数据)) return;
		double 加成 = std::floor(属性->获取有效防御() / 每点伤害所需防御) * 每阶梯武器伤害;
		if (加成 <= 0) return;
		攻击数据.set(攻击键::基础伤害, 攻击数据.get(攻击键::基础伤害) + 加成);
		// Reports each swing only once, even if it hits several enemies.
		auto 编号 = 攻击数据.get(攻击键::普通攻击编号);
		if (编号 > 0 && std::exchange(_最近编号, 编号) != 编号) 报告圣遗物实际触发(装备组件, "防御转伤");
	}

	// 武器转防御 reads the damage from the weapon's node. `装备已刷新` is emitted when the node of a new weapon exists.
	void 装备时生效(EquipNode& 装备组件) override {
		_当前加成.reset();
		if (_异种) 装备组件.装备已刷新.connect(*this, &LionEmblemRelicEffect::武器转防御, Ref(装备组件));
	}
	void 卸下时失效(EquipNode& 装备组件) override {
		if (!_异种) return;
		装备组件.装备已刷新.disconnect(*this, &LionEmblemRelicEffect::武器转防御, Ref(装备组件));
		if (auto 属性 = 装备组件.获取属性节点()) 属性->移除临时防御加成来源(异种防御来源标识);
	}
	void 武器转防御(Ref<EquipNode> 装备组件) {
		Stats* 属性 = 装备组件->获取属性节点();
		if (!属性) return;
		auto 主武器 = dynamic_cast<武器*>(装备组件->获取槽位实例节点("主武器"));
		double 加成 = std::floor((主武器 ? 主武器->基础伤害 : 0) / 异种每阶所需武器伤害) * 异种每阶防御加成;
		属性->设置临时防御加成来源(异种防御来源标识, 加成);
		auto 之前 = std::exchange(_当前加成, 加成);
		if (之前 && 加成 > 0 && !approximately_equal(*之前, 加成)) 报告圣遗物实际触发(*装备组件, "异种转防");
	}

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "lion_fierce")
			每点伤害所需防御 = 2.5;
		else if (重铸标识 == "lion_alien")
			_异种 = true;
		else
			return false;
		return true;
	}

	FIELDS(LionEmblemRelicEffect, EquipmentEffectResource, 每点伤害所需防御, 每阶梯武器伤害, 异种每阶所需武器伤害,
	       异种每阶防御加成)

	bool _异种 = false;
	std::optional<double> _当前加成; // empty until it was first computed
	std::int64_t _最近编号 = 0;
};

DEFINE_FIELDS(LionEmblemRelicEffect, field_range("每点伤害所需防御", 0.5, 20), field_range("每阶梯武器伤害", 0, 20),
              field_range("异种每阶所需武器伤害", 0.5, 20), field_range("异种每阶防御加成", 0, 20))
}

#include "code/战斗/hurt_box.h"
#include "code/战斗/命中几何.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/在场.h"
#include "code/战斗/战斗者.h"
#include "code/物品/equip_node.h"
#include "code/物品/装备特技.h"

namespace {
// When an enemy hurts the wearer, all enemies near the wearer take damage and are pushed away.
class ThornGauntletRelicEffect : public EquipmentEffectResource {
public:
	bool 应用重铸(Id 标识) override {
		if (标识 == Id("thorn_wide")) return 反刺半径 = 150, true;
		if (标识 == Id("thorn_sharp")) return 反刺伤害 = 14, true;
		return false;
	}
	void 受击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		auto 英雄 = 装备组件.获取持有者();
		if (!英雄 || !有效命中(*上下文.结算结果) || !是否来自敌人(*上下文.攻击数据)) return;
		if (反刺周围(*英雄)) 报告(装备组件);
	}

	double 反刺伤害 = 8, 反刺半径 = 120, 反刺击退值 = 200;
	double 反馈冷却秒数 = 0.3; // least number of seconds between two reports

	FIELDS(ThornGauntletRelicEffect, EquipmentEffectResource, 反刺伤害, 反刺半径, 反刺击退值, 反馈冷却秒数)

private:
	// Returns whether anybody was hurt.
	bool 反刺周围(Node2D& 英雄) const {
		bool 刺伤 = false;
		for (战斗者& 敌人 : 在场敌人(*英雄.tree())) {
			if (!敌人.受击框 || !伸入圆内(*敌人.受击框, 英雄.world_position(), 反刺半径)) continue;
			auto 结果 = 击中(敌人, 装备反击(英雄, 敌人, 反刺伤害, 反刺击退值));
			刺伤 |= 结果 && 结果->最终伤害 > 0;
		}
		return 刺伤;
	}
	void 报告(EquipNode& 装备组件) {
		const double 现在 = 装备组件.tree()->game_time();
		if (现在 - _上次报告 < 反馈冷却秒数) return;
		_上次报告 = 现在;
		报告圣遗物实际触发(装备组件, "荆棘反刺");
	}
	double _上次报告 = -在场条件::无穷;
};
DEFINE_FIELDS(ThornGauntletRelicEffect, field_range("反刺伤害", 1, 200), field_range("反刺半径", 8, 300),
              field_range("反刺击退值", 0, 1000), field_range("反馈冷却秒数", 0, 2))
}

/*
 * Enters the changes of a status in the fighter's Stats and in the 战斗者, under the 运行时标识 of the
 * status, and withdraws them by the same id. When the status is renewed, the inherited 刷新 calls 应用
 * again, which sets the values anew for the current number of stacks.
 */
#include "code/状态系统/效果/status_stat_modifier_effect_data.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_instance.h"

DEFINE_FIELDS(StatusStatModifierEffectData, field_range("伤害承受倍率", 0, 10), field_range("攻击间隔倍率", 0.05, 10),
              field_range("临时防御加成", -999999, 999999), field_range("护甲百分比", 0, 100),
              field_range("造成伤害倍率", 0, 10), field_range("最终伤害倍率", 0, 10),
              field_range("受到治疗倍率", 0, 10), field_range("护甲获取倍率", 0, 10), field_range("连击数加成", 0, 10),
              field_range("连击冷却缩减", 0, 10))

void StatusStatModifierEffectData::应用(StatusController& 控制器, StatusInstance& 实例) const {
	auto 属性 = 控制器.获取属性节点();
	if (!属性) return;
	Id 来源 = 实例.运行时标识;
	// Factors are multiplied for each stack, so 1.2 with 2 stacks gives 1.44. The defence bonus
	// below is added instead, so 10 with 2 stacks gives 20.
	auto 叠层 = [层数 = 实例.获取层数()](double 倍率, double 下限 = 0) { return std::pow(std::max(倍率, 下限), 层数); };
	属性->设置伤害承受倍率来源(来源, 叠层(伤害承受倍率));
	属性->设置攻击间隔倍率来源(来源, 叠层(攻击间隔倍率, 0.05));
	属性->设置临时防御加成来源(来源, 临时防御加成 * 实例.获取层数());
	属性->设置造成伤害倍率来源(来源, 叠层(造成伤害倍率));
	属性->设置最终伤害倍率来源(来源, 叠层(最终伤害倍率));
	属性->设置受到治疗倍率来源(来源, 叠层(受到治疗倍率));
	属性->设置护甲获取倍率来源(来源, 叠层(护甲获取倍率));
	if (护甲百分比 > 0) {
		// With 500 maximum health, 20 percent and a skill factor of 1.5, this is 500 * 20 / 100 *
		// 1.5 = 150, before 计算护甲获取量 adjusts it.
		double 护甲 = 属性->最大血量 * 护甲百分比 / 100 * 实例.技能上下文.技能效果倍率;
		护甲 = 属性->计算护甲获取量(护甲);
		属性->设置最大护甲值来源(来源, 护甲);
		属性->设置护甲值来源(来源, 护甲);
	}
	auto 角色 = 控制器.获取战斗者();
	if (角色 && 连击数加成 > 0) 角色->设置连击数加成来源(来源, 连击数加成);
	if (角色 && 连击冷却缩减 > 0) 角色->设置连击冷却缩减来源(来源, 连击冷却缩减);
}

void StatusStatModifierEffectData::移除(StatusController& 控制器, StatusInstance& 实例) const {
	auto 属性 = 控制器.获取属性节点();
	if (!属性) return;
	Id 来源 = 实例.运行时标识;
	属性->移除伤害承受倍率来源(来源);
	属性->移除攻击间隔倍率来源(来源);
	属性->移除临时防御加成来源(来源);
	属性->移除造成伤害倍率来源(来源);
	属性->移除最终伤害倍率来源(来源);
	属性->移除受到治疗倍率来源(来源);
	属性->移除护甲获取倍率来源(来源);
	if (护甲百分比 > 0) 属性->移除护甲值来源(来源);
	if (auto 角色 = 控制器.获取战斗者()) {
		角色->移除连击数加成来源(来源);
		角色->移除连击冷却缩减来源(来源);
	}
}

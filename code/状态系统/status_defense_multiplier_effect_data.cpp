/*
 * Gives the fighter's Stats one defence factor for each status, kept under its 运行时标识, and takes
 * back exactly that factor when the status is removed.
 */
#include "code/状态系统/status_defense_multiplier_effect_data.h"
#include "code/战斗/stats.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_instance.h"

DEFINE_FIELDS(StatusDefenseMultiplierEffectData)

void StatusDefenseMultiplierEffectData::应用(StatusController& 控制器, StatusInstance& 实例) const {
	// Strength 0.8 with 3 stacks gives 0.8 * 0.8 * 0.8 = 0.512. A negative strength counts as 0.
	if (auto 属性 = 控制器.获取属性节点())
		属性->设置防御倍率来源(实例.运行时标识, std::pow(std::max(实例.状态强度, 0.0), 实例.获取层数()));
}

void StatusDefenseMultiplierEffectData::移除(StatusController& 控制器, StatusInstance& 实例) const {
	if (auto 属性 = 控制器.获取属性节点()) 属性->移除防御倍率来源(实例.运行时标识);
}

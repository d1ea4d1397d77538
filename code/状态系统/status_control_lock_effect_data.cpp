#include "code/状态系统/status_control_lock_effect_data.h"
#include "code/战斗/战斗者.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_instance.h"

DEFINE_FIELDS(StatusControlLockEffectData)

void StatusControlLockEffectData::应用(StatusController& 控制器, StatusInstance& 实例) const {
	if (auto 角色 = 控制器.获取战斗者()) 角色->设置控制状态来源(实例.运行时标识, true);
}

void StatusControlLockEffectData::移除(StatusController& 控制器, StatusInstance& 实例) const {
	auto 角色 = 控制器.获取战斗者();
	if (!角色) return;
	角色->设置控制状态来源(实例.运行时标识, false);
	if (实例.状态数据->状态标识 == 晕眩状态标识) 角色->重置眩晕后攻击连击();
}

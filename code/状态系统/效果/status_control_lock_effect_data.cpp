/*
 * Locks the fighter under the 运行时标识 of the status, so that each status releases only its own lock.
 */
#include "code/战斗/战斗者.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_instance.h"

namespace {
// Keeps the fighter from doing anything.
class StatusControlLockEffectData : public StatusEffectData {
	void 应用(StatusController& 控制器, StatusInstance& 实例) const override {
		if (auto 角色 = 控制器.获取战斗者()) 角色->设置控制状态来源(实例.运行时标识, true);
	}

	void 移除(StatusController& 控制器, StatusInstance& 实例) const override {
		auto 角色 = 控制器.获取战斗者();
		if (!角色) return;
		角色->设置控制状态来源(实例.运行时标识, false);
		// Only the end of a stun resets the attack combo; other statuses with this effect leave it
		// alone.
		if (实例.状态数据->状态标识 == 晕眩状态标识) 角色->重置眩晕后攻击连击();
	}

	FIELDS(StatusControlLockEffectData, StatusEffectData)
};

DEFINE_FIELDS(StatusControlLockEffectData)
}

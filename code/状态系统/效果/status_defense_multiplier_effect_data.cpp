#include "code/战斗/stats.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_instance.h"

namespace {
// Multiplies the fighter's defence by the strength of the status, once for each stack.
class StatusDefenseMultiplierEffectData : public StatusEffectData {
	void 应用(StatusController& 控制器, StatusInstance& 实例) const override {
		if (auto 属性 = 控制器.获取属性节点())
			属性->设置防御倍率来源(实例.运行时标识, std::pow(std::max(实例.状态强度, 0.0), 实例.获取层数()));
	}

	void 移除(StatusController& 控制器, StatusInstance& 实例) const override {
		if (auto 属性 = 控制器.获取属性节点()) 属性->移除防御倍率来源(实例.运行时标识);
	}

	FIELDS(StatusDefenseMultiplierEffectData, StatusEffectData)
};

DEFINE_FIELDS(StatusDefenseMultiplierEffectData)
}

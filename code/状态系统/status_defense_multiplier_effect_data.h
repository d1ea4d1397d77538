#pragma once
#include "code/状态系统/status_effect_data.h"

// Multiplies the fighter's defence by the strength of the status, once for each stack.
class StatusDefenseMultiplierEffectData : public StatusEffectData {
public:
	void 应用(StatusController& 控制器, StatusInstance& 实例) const override;
	void 移除(StatusController& 控制器, StatusInstance& 实例) const override;

	FIELDS(StatusDefenseMultiplierEffectData, StatusEffectData)
};

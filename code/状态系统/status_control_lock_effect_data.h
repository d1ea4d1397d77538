#pragma once
#include "code/状态系统/status_effect_data.h"

// The fighter can do nothing.
class StatusControlLockEffectData : public StatusEffectData {
public:
	// Who has this status dodges nothing either.
	static constexpr Id 晕眩状态标识 = "stunned";

	void 应用(StatusController& 控制器, StatusInstance& 实例) const override;
	void 移除(StatusController& 控制器, StatusInstance& 实例) const override;

	FIELDS(StatusControlLockEffectData, StatusEffectData)
};

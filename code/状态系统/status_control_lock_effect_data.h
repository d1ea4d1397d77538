#pragma once
#include "code/状态系统/status_effect_data.h"

// The fighter can do nothing.
class StatusControlLockEffectData : public StatusEffectData {
public:
	// Who has this status dodges nothing either.
	static constexpr Id 晕眩状态标识 = "stunned";

	FIELDS(StatusControlLockEffectData, StatusEffectData)
};

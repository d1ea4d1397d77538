#pragma once
#include "code/状态系统/status_effect_data.h"

// Potions restore more or less.
class StatusConsumableRecoveryEffectData : public StatusEffectData {
public:
	double 获取消耗品恢复倍率(Id 恢复类型, const StatusInstance& 实例) const override;

	double 生命药剂恢复倍率 = 1, 精力药剂恢复倍率 = 1;

	FIELDS(StatusConsumableRecoveryEffectData, StatusEffectData, 生命药剂恢复倍率, 精力药剂恢复倍率)
};

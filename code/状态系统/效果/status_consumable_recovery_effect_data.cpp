/*
 * Answers with a fixed factor for each kind of potion; the stacks and strength of the status play
 * no part.
 */
#include "code/状态系统/status_effect_data.h"

namespace {
// Changes how much potions restore.
class StatusConsumableRecoveryEffectData : public StatusEffectData {
	double 生命药剂恢复倍率 = 1, 精力药剂恢复倍率 = 1;

	double 获取消耗品恢复倍率(Id 恢复类型, const StatusInstance& 实例) const override {
		// Other types get 1, which leaves the amount unchanged.
		return 恢复类型 == "health" ? 生命药剂恢复倍率 : 恢复类型 == "energy" ? 精力药剂恢复倍率 : 1;
	}

	FIELDS(StatusConsumableRecoveryEffectData, StatusEffectData, 生命药剂恢复倍率, 精力药剂恢复倍率)
};

DEFINE_FIELDS(StatusConsumableRecoveryEffectData, field_range("生命药剂恢复倍率", 0, 10),
              field_range("精力药剂恢复倍率", 0, 10))
}

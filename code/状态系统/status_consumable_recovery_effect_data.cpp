#include "code/状态系统/status_consumable_recovery_effect_data.h"

DEFINE_FIELDS(StatusConsumableRecoveryEffectData, field_range("生命药剂恢复倍率", 0, 10),
              field_range("精力药剂恢复倍率", 0, 10))

double StatusConsumableRecoveryEffectData::获取消耗品恢复倍率(Id 恢复类型, const StatusInstance& 实例) const {
	return 恢复类型 == "health" ? 生命药剂恢复倍率 : 恢复类型 == "energy" ? 精力药剂恢复倍率 : 1;
}

/*
 * Registers the fields of StatusData, with ranges for four of its numbers.
 */
#include "code/状态系统/status_data.h"
#include "engine/draw/picture.h"

DEFINE_FIELDS(StatusData, field_range("显示优先级", -999, 999), field_range("默认持续时间", 0, 9999),
              field_range("最大层数", 1, 999), field_range("状态强度", -999999, 999999))

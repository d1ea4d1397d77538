#include "code/状态系统/status_control_lock_effect_data.h"

DEFINE_FIELDS(StatusControlLockEffectData)

/*
 * Registers the base class of the effects, which has no fields.
 */
#include "code/状态系统/status_effect_data.h"

DEFINE_FIELDS(StatusEffectData)

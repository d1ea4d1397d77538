#include "code/熔炉/magic_forge_stage_profile_data.h"

DEFINE_FIELDS(MagicForgeStageProfileData)

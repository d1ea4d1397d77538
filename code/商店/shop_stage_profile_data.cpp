#include "code/商店/shop_stage_profile_data.h"

DEFINE_FIELDS(ShopStageProfileData)

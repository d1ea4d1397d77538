#include "code/站点/chest_reward_profile_data.h"

DEFINE_FIELDS(ChestRewardProfileData)

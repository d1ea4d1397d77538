#include "code/站点/chest_reward_profile_data.h"
#include "code/站点/宝箱奖励控制器.h"

DEFINE_FIELDS(ChestRewardProfileData)

std::unique_ptr<宝箱奖励控制器> ChestRewardProfileData::创建控制器() const { return nullptr; }

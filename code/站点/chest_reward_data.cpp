#include "code/站点/chest_reward_data.h"
#include "code/物品/物品定义.h"

DEFINE_FIELDS(ChestRewardData, field_range("数量", 1, 999999999))

#include "code/站点/monster_bounty_event_data.h"
#include "code/站点/chest_reward_profile_data.h"

DEFINE_FIELDS(MonsterBountyEventData, field_range("迅捷移动速度倍率", 1, 3), field_range("迅捷攻击节奏倍率", 1, 3),
              field_range("每只额外金币", 0, 99), field_range("铁甲最大生命倍率", 1, 5),
              field_range("清场奖励锻砂数量", 0, 99), field_range("巢穴敌人数量倍率", 1, 5))

Res<ChestRewardProfileData> MonsterBountyEventData::获取阶段奖励宝箱配置(Id 阶段标识) const {
	if (阶段标识 == "mid_late") return 中后期奖励宝箱配置;
	return 阶段标识 == "late" ? 后期奖励宝箱配置 : 前期奖励宝箱配置;
}

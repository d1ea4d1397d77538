#pragma once
#include "code/站点/general_event_data.h"

class ChestRewardProfileData;

// The data of the bounty board, which offers three ways to make the next fight harder for a reward.
class MonsterBountyEventData : public GeneralEventData {
public:
	Res<ChestRewardProfileData> 获取阶段奖励宝箱配置(Id 阶段标识) const;

	double 迅捷移动速度倍率 = 1.2;
	double 迅捷攻击节奏倍率 = 1.2;
	int 每只额外金币 = 2;

	double 铁甲最大生命倍率 = 1.2;
	int 清场奖励锻砂数量 = 4;
	Id 锻砂物品标识 = "魔法锻砂";

	int 巢穴敌人数量倍率 = 2;
	bool 巢穴胜利奖励金宝箱 = true;
	Res<ChestRewardProfileData> 前期奖励宝箱配置, 中后期奖励宝箱配置, 后期奖励宝箱配置;

	FIELDS(MonsterBountyEventData, GeneralEventData, 迅捷移动速度倍率, 迅捷攻击节奏倍率, 每只额外金币, 铁甲最大生命倍率,
	       清场奖励锻砂数量, 锻砂物品标识, 巢穴敌人数量倍率, 巢穴胜利奖励金宝箱, 前期奖励宝箱配置, 中后期奖励宝箱配置,
	       后期奖励宝箱配置)
};

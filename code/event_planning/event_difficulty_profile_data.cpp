/*
 * Sets the ranges of a difficulty's numeric fields and picks out its valid stages, in the order of
 * the run.
 */
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/事件系统/encounter_event_resource.h"
#include "engine/draw/picture.h"

DEFINE_FIELDS(EventDifficultyProfileData, field_range("出战人数", 1, 2), field_range("敌人难度自定义倍率", 0, 20),
              field_range("总体最大随机事件数量", 0, 30), field_range("普通敌人渡鸦铜币掉落概率", 0, 1),
              field_range("普通敌人渡鸦铜币数量", 0, 99), field_range("精英敌人渡鸦铜币掉落概率", 0, 1),
              field_range("精英敌人渡鸦铜币数量", 0, 99), field_range("单局渡鸦铜币上限", 0, 999999),
              field_range("中期Boss奇迹晶石掉落概率", 0, 1), field_range("后期Boss奇迹晶石掉落概率", 0, 1),
              field_range("怪物经济物掉落概率倍率", 0, 20))

std::vector<const EventStageProfileData*> EventDifficultyProfileData::获取有效阶段配置() const {
	// The pointers lead into 阶段配置列表, so they are valid only while this object exists and that list
	// isn't changed.
	std::vector<const EventStageProfileData*> 有效;
	for (auto& 阶段 : 阶段配置列表)
		if (阶段.是否有效()) 有效.push_back(&阶段);
	return 有效;
}

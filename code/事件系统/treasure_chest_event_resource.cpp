/*
 * Sets a chest event's defaults and merges its two item lists into one.
 */
#include "code/事件系统/treasure_chest_event_resource.h"
#include "code/物品/物品目录.h"
#include "code/站点/chest_reward_profile_data.h"
#include "engine/system/log.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(TreasureChestEventResource, field_range("宝箱打开触发屏幕比例", 0, 1),
              field_range("宝箱打开后停留时间", 0, 10), field_range("宝箱结束后释放延迟", 0, 300))

TreasureChestEventResource::TreasureChestEventResource() {
	事件类型 = EventType::TREASURE_CHEST;
	缩放 = {3, 3};
}

std::vector<Res<物品定义>> TreasureChestEventResource::获取宝箱自定义物品输入列表(const 物品目录* 目录) const {
	std::vector<Res<物品定义>> 列表;
	if (目录)
		for (Id 标识 : 宝箱自定义物品标识列表) 列表.push_back(目录->获取物品(标识));
	列表.insert(列表.end(), 宝箱自定义物品列表.begin(), 宝箱自定义物品列表.end());
	// Drops unknown ids and empty entries: ids {a, b} with b unknown, plus the direct item c, give
	// {a, c}.
	std::erase(列表, nullptr);
	// Without listed ids an empty result raises no warning.
	if (列表.empty() && !宝箱自定义物品标识列表.empty())
		log_warning("自定义宝箱没有解析到有效物品，请检查宝箱自定义物品标识列表或物品资源。");
	return 列表;
}

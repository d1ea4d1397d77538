#include "code/物品/consumable_resource.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/玩家提醒.h"

DEFINE_FIELDS(ConsumableResource)

操作结果 ConsumableResource::可以对角色使用(主角色& 角色) const {
	return 仍存活(&角色) ? 操作结果() : 失败("no_stats", "没有可恢复的角色状态");
}

操作结果 ConsumableResource::使用到角色(主角色& 角色) const {
	auto 结果 = 可以对角色使用(角色);
	if (结果)
		生效(角色);
	else
		提醒玩家(角色, 结果.message.empty() ? "无法使用这个道具" : 结果.message);
	return 结果;
}

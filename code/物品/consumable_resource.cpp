#include "code/物品/consumable_resource.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/玩家提醒.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"

DEFINE_FIELDS(ConsumableResource, field_range("恢复血量值", 0, 999999), field_range("恢复精力值", 0, 999999),
              field_range("恢复血量百分比", 0, 100), field_range("恢复精力百分比", 0, 100))

操作结果 ConsumableResource::需要存活(主角色& 角色, const char* 说明) {
	return 角色.属性节点 && 仍存活(&角色) ? 操作结果() : 失败("no_stats", 说明);
}

操作结果 ConsumableResource::使用到角色(主角色& 角色) const {
	auto 结果 = 可以对角色使用(角色);
	if (结果) {
		播放音效(角色, "SFX_USE_POTION", -2, 0.02, 45);
		生效(角色);
	} else {
		提醒玩家(角色, 结果.message.empty() ? "无法使用这个道具" : 结果.message);
	}
	return 结果;
}

ConsumableResource::恢复量 ConsumableResource::计算恢复量(主角色& 角色) const {
	auto& 属性 = *角色.属性节点;
	auto 状态 = 角色.child<StatusController>("StatusController");
	double 血量倍率 = 状态 ? 状态->获取消耗品恢复倍率("health") : 1;
	double 精力倍率 = 状态 ? 状态->获取消耗品恢复倍率("energy") : 1;
	double 较小 = std::min(血量倍率, 精力倍率);
	if (消耗品类型 == 消耗品类型枚举::综合恢复 && 较小 < 1) 血量倍率 = 精力倍率 = 较小;

	bool 按百分比 = 恢复模式 == 恢复模式枚举::百分比;
	double 血量 = 按百分比 ? 属性.最大血量 * 恢复血量百分比 / 100 : 恢复血量值;
	double 精力 = 按百分比 ? 属性.最大精力 * 恢复精力百分比 / 100 : 恢复精力值;
	return {std::min(血量 * 血量倍率, std::max(属性.最大血量 - 属性.血量, 0.0)),
	        std::min(精力 * 精力倍率, std::max(属性.最大精力 - 属性.精力, 0.0))};
}

操作结果 ConsumableResource::可以对角色使用(主角色& 角色) const {
	if (auto 结果 = 需要存活(角色, "没有可恢复的角色状态"); !结果) return 结果;
	auto [血量, 精力] = 计算恢复量(角色);
	return 血量 > 0 || 精力 > 0 || 允许满状态使用 ? 操作结果() : 失败("full", "状态已经是满的");
}

void ConsumableResource::生效(主角色& 角色) const {
	auto [血量, 精力] = 计算恢复量(角色);
	auto& 属性 = *角色.属性节点;
	if (血量 > 0) 属性.恢复血量(血量);
	if (精力 > 0) 属性.恢复精力(精力);
	if (血量 <= 0 && 精力 <= 0) return;
	for (auto& 状态 : 成功使用后施加状态列表) 属性.添加状态(状态, -1, &角色);
}

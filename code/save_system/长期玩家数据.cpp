#include "code/save_system/长期玩家数据.h"
#include "code/save_system/长期档案.h"

namespace {
struct 数量规则 {
	Id 原因;
	std::optional<std::int64_t> 长期玩家数据改动::*数量;
	std::int64_t 上限 = std::numeric_limits<std::int64_t>::max();
};
constexpr 数量规则 规则表[] = {
    {"invalid_blessing_cooldown", &长期玩家数据改动::圣女祈福冷却剩余秒数},
    {"invalid_currency_amount", &长期玩家数据改动::渡鸦铜币数量},
    {"invalid_currency_amount", &长期玩家数据改动::奇迹晶石数量},
    {"invalid_currency_amount", &长期玩家数据改动::商店刷新券数量},
    {"invalid_refresh_count", &长期玩家数据改动::积累刷新次数},
    {"invalid_refresh_count", &长期玩家数据改动::已用刷新次数},
    {"invalid_daily_chest_claim_count", &长期玩家数据改动::每日宝箱已领取次数, 长期档案::每日宝箱上限},
    {"invalid_daily_gem_claim_count", &长期玩家数据改动::每日奇迹宝石已领取次数, 长期档案::每日奇迹宝石上限},
    {"invalid_refresh_ticket_purchase_count", &长期玩家数据改动::商店刷新券铜币购买次数},
    {"invalid_refresh_ticket_purchase_count", &长期玩家数据改动::商店刷新券广告购买次数},
    {"invalid_trade_cart_state", &长期玩家数据改动::贸易小车开始时间戳},
    {"invalid_trade_cart_state", &长期玩家数据改动::贸易小车随机种子},
};
}

Id 不合规则(const 长期玩家数据改动& 改动) {
	for (auto& 规则 : 规则表)
		if (auto& 数量 = 改动.*规则.数量; 数量 && (*数量 < 0 || *数量 > 规则.上限)) return 规则.原因;
	if (改动.每日任务 && !每日任务数据::验证(*改动.每日任务)) return "invalid_daily_tasks";
	return {};
}

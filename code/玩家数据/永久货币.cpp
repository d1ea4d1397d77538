#include "code/玩家数据/永久货币.h"
#include "engine/system/text.h"

玩家数据结果 永久货币::发放渡鸦铜币(std::int64_t 数量) {
	return 数量 > 0 ? 保存("granted", {}, {.渡鸦铜币 = 数量}) : 拒绝("invalid_amount");
}

玩家数据结果 永久货币::发放奇迹晶石(std::int64_t 数量) {
	return 数量 > 0 ? 保存("granted", {}, {.奇迹晶石 = 数量}) : 拒绝("invalid_amount");
}

本局货币结果 永久货币::发放本局永久货币(std::string_view 对局标识, std::int64_t 渡鸦铜币数量,
                                        std::int64_t 奇迹晶石数量) {
	std::string 标识(trimmed(对局标识));
	if (标识.empty()) return {拒绝("invalid_run_id")};
	if (渡鸦铜币数量 < 0 || 奇迹晶石数量 < 0) return {拒绝("invalid_amount")};
	auto 已结算 = 数据().已结算本局奖励标识;
	if (std::ranges::find(已结算, 标识) != 已结算.end()) return {答复(true, "run_already_settled"), 0, 0, true};
	已结算.push_back(标识);
	长期玩家数据改动 改动;
	改动.已结算本局奖励标识 = std::move(已结算);
	本局货币结果 结果{保存("run_rewards_granted", std::move(改动), {渡鸦铜币数量, 奇迹晶石数量})};
	if (结果) {
		结果.granted_raven_copper = 渡鸦铜币数量;
		结果.granted_miracle_crystal = 奇迹晶石数量;
	}
	return 结果;
}

#include "code/玩家数据/redeem_code_system.h"
#include "engine/data/resources.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(RedeemCodeTable)

namespace {
std::string 奖励文本(const 货币数量& 奖励) {
	std::string 文本;
	if (奖励.渡鸦铜币 > 0) 文本 = "渡鸦铜币+" + std::to_string(奖励.渡鸦铜币);
	if (奖励.奇迹晶石 > 0) 文本 += (文本.empty() ? "奇迹晶石+" : "，奇迹晶石+") + std::to_string(奖励.奇迹晶石);
	return 文本;
}
}

操作结果 RedeemCodeSystem::兑换(std::string_view 原始兑换码) {
	std::string 兑换码(trimmed(原始兑换码));
	if (兑换码.empty()) return 失败({}, "请输入兑换码");
	auto 表 = 树().resources().load<RedeemCodeTable>("objects/兑换码");
	auto 找到 = std::ranges::find(表->奖励, 兑换码, [](auto& 项) { return 项.first.text(); });
	if (找到 == 表->奖励.end()) return 失败({}, "兑换码无效");
	if (是否已使用(兑换码)) return 失败({}, "该兑换码已使用");

	长期玩家数据改动 改动;
	改动.已使用兑换码 = 数据().已使用兑换码;
	改动.已使用兑换码->push_back(std::move(兑换码));
	auto& 奖励 = 找到->second;
	auto 结果 = 保存("redeemed", std::move(改动), 奖励);
	if (!结果) return 失败({}, "奖励发放失败");
	结果.message = "兑换成功：" + 奖励文本(奖励);
	return 结果;
}

bool RedeemCodeSystem::是否已使用(std::string_view 兑换码) const {
	return std::ranges::binary_search(数据().已使用兑换码, trimmed(兑换码));
}

#include "code/玩家数据/圣女祈福.h"
#include "code/shop_item/saint_blessing_data.h"

namespace {
constexpr Id 圣女祈福商品标识 = "growth_saint_blessing";
}

Res<SaintBlessingData> 圣女祈福::获取圣女祈福配置() const {
	auto 商品 = 获取商品(圣女祈福商品标识);
	return 商品 ? 商品->战斗辅助配置 : nullptr;
}

圣女祈福状态 圣女祈福::获取圣女祈福状态() const {
	圣女祈福状态 状态{是否商品已解锁(圣女祈福商品标识), round_to_int(std::ceil(冷却剩余秒数()))};
	auto 配置 = 获取圣女祈福配置();
	状态.available = 状态.owned && 状态.remaining_seconds == 0 && 配置 && 配置->获取配置错误().empty();
	return 状态;
}

操作结果 圣女祈福::尝试开始圣女祈福冷却() {
	return 获取圣女祈福状态().available ? 保存冷却(获取圣女祈福配置()->冷却秒数) : 失败("unavailable");
}

void 圣女祈福::消耗圣女祈福冷却时间(double 经过秒数) {
	if (冷却剩余秒数() <= 0) return;
	_已消耗秒数 += std::max(经过秒数, 0.0);
	_未保存秒数 += std::max(经过秒数, 0.0);
	auto 剩余 = 冷却剩余秒数();
	// If the write fails, the next attempt comes after the next interval.
	if (剩余 <= 0 || _未保存秒数 >= 冷却持久化间隔秒数) 保存冷却(剩余);
}

操作结果 圣女祈福::保存冷却(double 剩余秒数) {
	_未保存秒数 = 0;
	长期玩家数据改动 改动;
	auto 整秒 = round_to_int(std::ceil(剩余秒数));
	改动.圣女祈福冷却剩余秒数 = 整秒;
	auto 结果 = 保存({}, std::move(改动));
	if (!结果) return 失败(结果.save_reason);
	_已消耗秒数 = 整秒 - 剩余秒数;
	return {};
}

#include "code/玩家数据/贸易小车.h"
#include "code/shop_item/trade_cart_data.h"
#include "engine/system/clock.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

贸易小车状态 贸易小车::获取贸易小车状态() const { return 获取贸易小车状态(树().clock().unix_seconds()); }

贸易小车状态 贸易小车::获取贸易小车状态(std::int64_t 当前时间戳) const {
	auto 开始 = 数据().贸易小车开始时间戳, 种子 = 数据().贸易小车随机种子;
	贸易小车状态 状态;
	状态.owned = 是否商品已解锁(贸易小车商品标识);
	状态.started_unix = 开始;
	auto 配置 = 获取贸易小车配置();
	if (!配置) return 状态;
	状态.max_hours = 配置->最大积累小时数;
	状态.seconds_until_next = 配置->每小时秒数;
	if (!状态.owned || 开始 <= 0 || 种子 <= 0) return 状态;

	auto 已过秒数 = std::max<std::int64_t>(当前时间戳 - 开始, 0);
	auto 收益 = 配置->计算收益(种子, 配置->计算完整小时数(已过秒数));
	状态.completed_hours = 收益.小时数;
	状态.pending_raven_copper = 收益.渡鸦铜币;
	状态.pending_miracle_crystal = 收益.奇迹晶石;
	状态.is_full = 收益.小时数 == 配置->最大积累小时数;
	状态.seconds_until_next = 状态.is_full ? 0 : 配置->每小时秒数 - 已过秒数 % 配置->每小时秒数;
	return 状态;
}

贸易小车结果 贸易小车::尝试领取贸易小车收益() {
	auto 现在 = 树().clock().unix_seconds();
	auto 状态 = 获取贸易小车状态(现在);
	auto 配置 = 获取贸易小车配置();
	if (!状态.owned) return {失败("not_owned"), 状态};
	if (!配置) return {失败("invalid_config"), 状态};
	auto 小时数 = 状态.completed_hours;
	if (小时数 == 0) return {失败("not_ready"), 状态};

	// After a claim the hour in progress goes on. A full cart has no such hour: it starts again now, and the time for
	// which it was full is lost.
	长期玩家数据改动 改动;
	重新开始(状态.is_full ? 现在 : 状态.started_unix + 小时数 * std::int64_t(配置->每小时秒数), 改动);
	货币数量 收益{状态.pending_raven_copper, 状态.pending_miracle_crystal};
	auto 结果 = 保存("claimed", std::move(改动), 收益);
	if (!结果) return {结果, 状态, 小时数};
	状态 = 获取贸易小车状态(现在);
	贸易小车状态变化(状态);
	return {结果, 状态, 小时数, 收益.渡鸦铜币, 收益.奇迹晶石};
}

void 贸易小车::解锁前(const ShopItem& 商品, 长期玩家数据改动& 改动) {
	if (商品.商品标识 == 贸易小车商品标识) 重新开始(树().clock().unix_seconds(), 改动);
}

void 贸易小车::解锁后(const ShopItem& 商品) {
	if (商品.商品标识 == 贸易小车商品标识) 贸易小车状态变化(获取贸易小车状态());
}

void 贸易小车::检查贸易小车() {
	auto 开始 = 数据().贸易小车开始时间戳, 现在 = 树().clock().unix_seconds();
	bool 正在收获 = 开始 > 0 && 开始 <= 现在 && 数据().贸易小车随机种子 > 0;
	if (正在收获 || !是否商品已解锁(贸易小车商品标识)) return;
	长期玩家数据改动 改动;
	重新开始(现在, 改动);
	保存({}, std::move(改动));
}

void 贸易小车::重新开始(std::int64_t 时间戳, 长期玩家数据改动& 改动) const {
	改动.贸易小车开始时间戳 = 时间戳;
	改动.贸易小车随机种子 = 树().random().whole(1, std::numeric_limits<std::int32_t>::max());
}

// A wrong configuration never gets here: `商品索引` leaves such goods out.
Res<TradeCartData> 贸易小车::获取贸易小车配置() const {
	auto 商品 = 获取商品(贸易小车商品标识);
	return 商品 && 商品->商品类型 == 商品种类::资源设施 ? 商品->资源设施配置 : nullptr;
}

#include "code/玩家数据/玩家数据状态.h"
#include "engine/system/clock.h"
#include "engine/system/log.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(货币数量, field_range("渡鸦铜币", 0, 1e9), field_range("奇迹晶石", 0, 1e9))

Tree& 玩家数据状态::树() const { return *节点().tree(); }

const 长期玩家数据& 玩家数据状态::数据() const {
	static const 长期玩家数据 空白;
	auto 档案 = _档案.alive();
	return 档案 ? 档案->获取长期玩家数据() : 空白;
}

// Returns the local date. If the player has already claimed something under tomorrow's date, returns tomorrow's date:
// the clock was set back past midnight, for example on a journey to the west, and the player must not claim twice.
std::string 玩家数据状态::今日() const {
	constexpr std::int64_t 一天 = 24 * 60 * 60;
	auto& 时钟 = 树().clock();
	auto 明日 = 时钟.local(时钟.unix_seconds() + 一天).date();
	auto& 已存 = 数据();
	for (auto 日期 : {&已存.每日渡鸦铜币最后领取日期, &已存.每日宝箱最后领取日期, &已存.每日奇迹宝石最后领取日期,
	                  &已存.商店刷新券铜币购买日期, &已存.商店刷新券广告购买日期, &已存.每日任务.日期})
		if (*日期 == 明日) return 明日;
	return 时钟.local().date();
}

void 玩家数据状态::准备(const std::vector<Res<ShopItem>>& 商品目录) {
	_商品.建立(商品目录);
	_档案 = singleton<长期档案>(节点());
	if (!_档案) log_error("[PlayerData] SaveManager 缺少长期玩家数据接口。");
}

std::int64_t 玩家数据状态::获取商品等级(const std::map<Id, std::int64_t>& 商品等级, Id 商品标识) const {
	auto 找到 = 商品等级.find(商品标识);
	if (找到 == 商品等级.end()) return 0;
	auto 商品 = 获取商品(商品标识);
	return 商品 ? std::min<std::int64_t>(找到->second, 商品->获取最高等级()) : 找到->second;
}

玩家数据结果 玩家数据状态::保存(Id 成功原因, 长期玩家数据改动 改动, 货币数量 收支) {
	auto 记入 = [](std::optional<std::int64_t>& 新数量, std::int64_t 现有, std::int64_t 变化) {
		std::int64_t 和 = 0;
		if (__builtin_add_overflow(现有, 变化, &和)) return false;
		if (变化 != 0) 新数量 = 和;
		return true;
	};
	if (!记入(改动.渡鸦铜币数量, 获取渡鸦铜币数量(), 收支.渡鸦铜币) ||
	    !记入(改动.奇迹晶石数量, 获取奇迹晶石数量(), 收支.奇迹晶石))
		return 拒绝("currency_overflow");

	auto 档案 = _档案.alive();
	auto 写入 = 档案 ? 档案->保存长期玩家数据(改动) : 失败("missing_save_manager");
	if (!写入) {
		auto 结果 = 拒绝("save_failed");
		结果.save_reason = 写入.reason;
		return 结果;
	}
	auto 结果 = 答复(true, 成功原因);
	if (收支.渡鸦铜币 != 0) 渡鸦铜币变化(获取渡鸦铜币数量(), 收支.渡鸦铜币);
	if (收支.奇迹晶石 != 0) 奇迹晶石变化(获取奇迹晶石数量(), 收支.奇迹晶石);
	return 结果;
}

玩家数据结果 玩家数据状态::答复(bool 是否成功, Id 原因) const {
	return {{是否成功, 原因, {}}, {}, 获取渡鸦铜币数量(), 获取奇迹晶石数量()};
}

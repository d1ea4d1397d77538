#include "code/shop_item/trade_cart_data.h"
#include "engine/system/random.h"

DEFINE_FIELDS(TradeCartData, field_range("每小时秒数", 1, 86400), field_range("最大积累小时数", 1, 24),
              field_range("每小时奇迹晶石概率", 0, 1), field_range("每次奇迹晶石数量", 1, 100))

std::string TradeCartData::获取配置错误() const {
	if (每小时秒数 <= 0) return "每小时秒数必须大于0";
	if (最大积累小时数 <= 0) return "最大积累小时数必须大于0";
	if (铜币数量列表.empty() || 铜币数量列表.size() != 铜币权重列表.size())
		return "铜币数量与权重列表必须非空且长度一致";
	std::int64_t 总权重 = 0;
	for (std::size_t i = 0; i < 铜币数量列表.size(); i++) {
		if (铜币数量列表[i] <= 0) return "铜币数量必须大于0";
		if (铜币权重列表[i] < 0) return "铜币权重不能为负数";
		总权重 += 铜币权重列表[i];
	}
	if (总权重 <= 0) return "铜币总权重必须大于0";
	if (!(每小时奇迹晶石概率 >= 0 && 每小时奇迹晶石概率 <= 1)) return "奇迹晶石概率必须处于0到1之间";
	if (每次奇迹晶石数量 <= 0) return "奇迹晶石数量必须大于0";
	return {};
}

int TradeCartData::计算完整小时数(std::int64_t 已经过秒数) const {
	if (每小时秒数 <= 0 || 最大积累小时数 <= 0) return 0;
	return int(std::clamp<std::int64_t>(已经过秒数 / 每小时秒数, 0, 最大积累小时数));
}

TradeCartData::收益 TradeCartData::计算收益(std::int64_t 随机种子, int 完整小时数) const {
	收益 收益{std::clamp(完整小时数, 0, std::max(最大积累小时数, 0))};
	if (!是否配置有效()) return 收益;
	Random 随机{std::uint64_t(随机种子)};
	std::vector<double> 权重(铜币权重列表.begin(), 铜币权重列表.end());
	for (int 小时 = 0; 小时 < 收益.小时数; 小时++) {
		收益.渡鸦铜币 += 铜币数量列表[*随机.pick(权重)];
		if (随机.chance(每小时奇迹晶石概率)) 收益.奇迹晶石 += 每次奇迹晶石数量;
	}
	return 收益;
}

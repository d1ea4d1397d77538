#pragma once
#include "engine/core/resource.h"

// How the trade cart earns: some copper for every whole hour, and sometimes a crystal.
class TradeCartData : public Resource {
public:
	struct 收益 {
		int 小时数 = 0;
		std::int64_t 渡鸦铜币 = 0, 奇迹晶石 = 0;
		bool operator==(const 收益&) const = default;
	};

	// Describes the first mistake in the settings; empty if there is none.
	std::string 获取配置错误() const;
	bool 是否配置有效() const { return 获取配置错误().empty(); }
	int 计算完整小时数(std::int64_t 已经过秒数) const;
	// Draws hour by hour, so additional hours don't change what the first ones bring.
	收益 计算收益(std::int64_t 随机种子, int 完整小时数) const;

	int 每小时秒数 = 3600;
	int 最大积累小时数 = 4;
	std::vector<int> 铜币数量列表; // the amounts that one hour can bring
	std::vector<int> 铜币权重列表; // their weights, in the same order
	double 每小时奇迹晶石概率 = 0.01;
	int 每次奇迹晶石数量 = 1;

	FIELDS(TradeCartData, Resource, 每小时秒数, 最大积累小时数, 铜币数量列表, 铜币权重列表, 每小时奇迹晶石概率,
	       每次奇迹晶石数量)
};

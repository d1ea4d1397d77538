#pragma once
#include "code/物品/物品定义.h"
#include "engine/system/random.h"

// Items that may be drawn, with their weights.
struct 抽取池 {
	std::vector<Res<物品定义>> 物品;
	std::vector<double> 权重;

	void 加入(Res<物品定义> 新的, double 它的权重) {
		物品.push_back(std::move(新的));
		权重.push_back(它的权重);
	}
	// Draws items and removes them from the pool. Returns fewer than 数量 if there aren't enough.
	std::vector<Res<物品定义>> 抽取(int 数量, Random& 随机) {
		std::vector<Res<物品定义>> 抽中;
		while (int(抽中.size()) < 数量) {
			auto 位置 = 随机.pick(权重);
			if (!位置) break;
			抽中.push_back(物品[*位置]);
			权重[*位置] = 0;
		}
		return 抽中;
	}
};

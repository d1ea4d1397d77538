#include "code/掉落/掉落池.h"

DEFINE_FIELDS(掉落池, field_range("默认掉落概率", 0, 1))

double 掉落池::获取品质权重(稀有度 品质) const {
	auto 行 = std::ranges::find(品质权重列表, 品质, &ShopRarityWeightData::品质);
	return 行 == 品质权重列表.end() ? 0 : 行->权重;
}

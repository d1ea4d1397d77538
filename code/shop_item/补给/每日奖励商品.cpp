#include "code/shop_item/补给/每日奖励商品.h"
#include "engine/draw/picture.h"

DEFINE_FIELDS(每日奖励商品)

std::string 每日奖励商品::填入数量(std::string 格式, std::int64_t 数量) {
	auto 位置 = 格式.find("%d");
	return 位置 == 格式.npos ? 格式 : 格式.replace(位置, 2, std::to_string(数量));
}

#include "code/shop_item/补给/每日奖励商品.h"
#include "engine/draw/picture.h"

DEFINE_FIELDS(每日奖励商品)

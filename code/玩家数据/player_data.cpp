#include "code/玩家数据/player_data.h"
#include "engine/data/resources.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(PlayerData)

void PlayerData::enter() {
	auto& 资源 = tree()->resources();
	if (商品目录.empty())
		for (Id 路径 : 资源.paths_in("objects/永久商店"))
			if (auto 商品 = 资源.load<ShopItem>(路径)) 商品目录.push_back(商品);
	读取(商品目录);
}

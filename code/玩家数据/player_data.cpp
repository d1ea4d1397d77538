#include "code/玩家数据/player_data.h"
#include "code/核心/本局见闻.h"
#include "engine/data/resources.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(PlayerData)

void PlayerData::enter() {
	auto& 资源 = tree()->resources();
	if (商品目录.empty())
		for (Id 路径 : 资源.paths_in("objects/永久商店"))
			if (auto 商品 = 资源.load<ShopItem>(路径)) 商品目录.push_back(商品);
	读取(商品目录);
	记录今日游玩日期();
	检查贸易小车();
	if (auto 计时 = singleton<本局计时>(*this)) 计时->游戏时间推进.connect(*this, &PlayerData::消耗圣女祈福冷却时间);
	if (auto 播报 = singleton<击败播报>(*this))
		播报->敌人被击败.connect(*this, [this](Node& 敌人, const Record&) { on每日任务敌人被击败(敌人); });
}

/*
 * Ties the player's lasting data to the running game and to the cloud. On entering the tree it
 * prepares the goods and subscribes to the passing of game time and to defeated enemies. A cloud
 * record is checked, merged with this device's data and saved, and the change signals go out only
 * after that.
 */
#include "code/玩家数据/player_data.h"
#include "code/核心/本局见闻.h"
#include "engine/data/resources.h"
#include "engine/system/clock.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(PlayerData)

void PlayerData::enter() {
	auto& 资源 = tree()->resources();
	if (商品目录.empty())
		for (Id 路径 : 资源.paths_in("objects/永久商店"))
			if (auto 商品 = 资源.load<ShopItem>(路径)) 商品目录.push_back(商品);
	// The list of goods must be filled before this call, which receives it.
	准备(商品目录);
	记录今日游玩日期();
	检查贸易小车();
	if (auto 计时 = singleton<本局计时>(*this)) 计时->游戏时间推进.connect(*this, &PlayerData::消耗圣女祈福冷却时间);
	if (auto 播报 = singleton<击败播报>(*this))
		播报->敌人被击败.connect(*this, [this](Node& 敌人, const Record&) { on每日任务敌人被击败(敌人); });
}

// --- Cloud

Value PlayerData::导出云存档数据() const {
	// A copy, so bringing the cooldown and the daily tasks up to date for the export doesn't alter
	// the profile.
	auto 现在 = 数据();
	现在.圣女祈福冷却剩余秒数 = 获取圣女祈福状态().remaining_seconds;
	现在.每日任务 = 获取每日任务状态();
	return 云存档记录::导出(现在, 树().clock().unix_seconds());
}

云存档记录 PlayerData::验证云存档数据(const Value& 云存档数据) const {
	return 云存档记录::读取(云存档数据, 树().clock().unix_seconds());
}

云存档结果 PlayerData::应用云存档数据(const Value& 云存档数据) {
	auto 记录 = 验证云存档数据(云存档数据);
	if (!记录) return 记录;
	每日任务数据 本机任务 = 获取每日任务状态();
	auto& 任务 = 记录.改动.每日任务;
	// A record without daily tasks keeps those of this device.
	任务 = 任务 ? 每日任务数据::合并同日(*任务, 本机任务) : 本机任务;
	auto 添上 = [](std::vector<std::string>& 到, const std::vector<std::string>& 从) {
		到.insert(到.end(), 从.begin(), 从.end()); // the profile removes repeats
	};
	添上(*记录.改动.已通关难度标识, 数据().已通关难度标识);
	添上(*记录.改动.已使用兑换码, 数据().已使用兑换码);

	// Copied before saving, because the signals report differences: 100 coins before and 130 after
	// give a change of 30.
	auto 之前 = 数据();
	auto 写入 = 保存("cloud_data_applied", std::move(记录.改动));
	// Nothing after this line may run if saving failed, or listeners would hear of changes that
	// didn't happen.
	if (!写入) return {写入, {}, 写入.save_reason};
	重新计冷却();
	放弃待保存进度();
	播报全部变化(之前);
	return {写入};
}

// Emits every change signal, also for values that are the same as before.
void PlayerData::播报全部变化(const 长期玩家数据& 之前) {
	渡鸦铜币变化(获取渡鸦铜币数量(), 获取渡鸦铜币数量() - 之前.渡鸦铜币数量);
	奇迹晶石变化(获取奇迹晶石数量(), 获取奇迹晶石数量() - 之前.奇迹晶石数量);
	播报补给变化(之前.商店刷新券数量);
	播报商品变化(之前.商品等级);
	记录今日游玩日期();
	检查贸易小车();
	贸易小车状态变化(获取贸易小车状态());
	云存档数据已应用();
	每日任务状态变化(获取每日任务状态());
}

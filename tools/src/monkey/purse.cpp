/*
 * Takes a snapshot of what the player owns and compares two of them. Sources that can't be found
 * add no number, and only numbers present in both snapshots are compared, so one that disappears
 * is not a loss.
 */
#include "tools/src/monkey/purse.h"
#include "code/核心/global_data.h"
#include "code/物品/背包.h"
#include "code/玩家数据/player_data.h"
#include "engine/tree/tree.h"

Purse Purse::of(Tree& tree) {
	Purse now;
	if (auto run = singleton<GlobalData>(tree.root())) now.numbers["coins"] = run->coin();
	if (auto player = singleton<PlayerData>(tree.root())) {
		now.numbers["copper"] = player->获取渡鸦铜币数量();
		now.numbers["crystals"] = player->获取奇迹晶石数量();
		now.numbers["tickets"] = player->获取商店刷新券数量();
		now.numbers["refreshes"] = player->获取积累刷新次数();
	}
	// One sum over both kinds of cells, so moving a stack between them changes nothing.
	if (auto backpack = 背包::查找(tree))
		for (auto places : {backpack->普通格子(), backpack->奇迹格子()})
			for (auto& stack : places) now.numbers["items"] += stack.数量;
	return now;
}

std::string Purse::lost_since(const Purse& before) const {
	std::string lost;
	// Gains are ignored: coins from 10 to 7 give " 3 coins", from 7 to 10 nothing.
	for (auto& [what, number] : before.numbers)
		if (auto now = numbers.find(what); now != numbers.end() && now->second < number)
			lost += " " + std::to_string(number - now->second) + " " + what;
	return lost;
}

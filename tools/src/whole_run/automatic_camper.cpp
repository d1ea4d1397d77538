#include "tools/src/whole_run/automatic_camper.h"
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/shop_item/shop_item.h"
#include "code/前台/end_screen.h"
#include "code/玩家数据/player_data.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/营地/商店单格子.h"
#include "objects/组件/营地/战斗入口.h"
#include "objects/组件/营地/每日供给格子.h"
#include "objects/组件/营地/每日宝箱奖励面板.h"
#include "objects/组件/营地/难度选择.h"
#include "tools/src/whole_run/automatic_player.h"
#include "tools/src/whole_run/taste.h"

DEFINE_FIELDS(AutomaticCamper)

namespace {
template <class T> std::vector<T*> all(const Node& node) {
	std::vector<T*> found;
	const_cast<Node&>(node).each([&](Node& one) {
		if (auto wanted = dynamic_cast<T*>(&one)) found.push_back(wanted);
	});
	return found;
}
}

void AutomaticCamper::frame(double) {
	auto ending = singleton<EndScreen>(*this);
	if (ending && (ending->继续提示->visible() || ending->返回提示->visible())) AutomaticPlayer::tap(*ending->覆盖层);
	auto camp = tree()->current_scene();
	auto chest = camp ? camp->first<每日宝箱奖励面板>() : nullptr;
	if (chest && chest->visible()) chest->获得按钮->press();
}

bool AutomaticCamper::at_home() const {
	auto camp = tree()->current_scene();
	return camp && camp->first<战斗入口>() && !camp->first<每日宝箱奖励面板>()->visible() &&
	       !singleton<EndScreen>(*this)->visible();
}

难度牌* AutomaticCamper::next_difficulty(bool alone) const {
	难度牌* next = nullptr;
	for (auto card : all<难度牌>(*tree()->current_scene()->first<战斗入口>()->难度->列表)) {
		if (!card->visible() || (alone && card->获取难度()->出战人数 == 2)) continue;
		next = card;
		if (!singleton<SaveManager>(*this)->是否已通关事件难度(card->获取难度()->难度标识)) break;
	}
	return next;
}

void AutomaticCamper::set_out() {
	auto& shop = *singleton<PlayerData>(*this);
	auto& gate = *tree()->current_scene()->first<战斗入口>();
	auto next = next_difficulty(!shop.是否角色已解锁(角色标识::游侠));
	if (!next) return;
	shop.设置角色上阵选择(角色标识::游侠, next->获取难度()->出战人数 == 2);
	next->press();
	for (auto& button : {gate.第一次游戏按钮, gate.新游戏按钮})
		if (button->visible()) button->press();
}

// A button that shows a price or an advertisement is no gift.
void AutomaticCamper::take_gifts() {
	for (auto gift : all<每日供给格子>(*tree()->current_scene()))
		if (!gift->获得按钮->icon() && !gift->获得内容) gift->获得按钮->press();
	auto& player = *singleton<PlayerData>(*this);
	for (Id task : 每日任务数据::任务标识) player.尝试领取每日任务奖励(task);
	player.尝试领取贸易小车收益();
}

void AutomaticCamper::buy() {
	auto& shop = *singleton<PlayerData>(*this);
	while (auto goods = cheapest()) {
		auto level = shop.获取商品等级(goods->商品资源->商品标识);
		goods->购买按钮->press();
		if (shop.获取商品等级(goods->商品资源->商品标识) == level) return;
		_bought.push_back(goods->商品资源->商品标识.str() + " " + std::to_string(level + 1));
	}
}

bool AutomaticCamper::has_everything() const {
	auto& camp = *tree()->current_scene();
	const bool won = std::ranges::all_of(all<难度牌>(*camp.first<战斗入口>()->难度->列表), [this](auto card) {
		return !card->获取难度() || singleton<SaveManager>(*this)->是否已通关事件难度(card->获取难度()->难度标识);
	});
	return won && std::ranges::all_of(all<商店单格子>(camp), [this](auto goods) {
		       auto& item = goods->商品资源;
		       return !item || singleton<PlayerData>(*this)->获取商品等级(item->商品标识) >= item->获取最高等级();
	       });
}

商店单格子* AutomaticCamper::cheapest() const {
	auto& shop = *singleton<PlayerData>(*this);
	auto next = next_difficulty(false);
	const bool only_her = singleton<Taste>(*this)->plans_ahead() && next && next->获取难度()->出战人数 == 2 &&
	                      !shop.是否角色已解锁(角色标识::游侠);
	std::pair<std::int64_t, std::int64_t> lowest;
	商店单格子* found = nullptr;
	for (auto goods : all<商店单格子>(*tree()->current_scene())) {
		if (!goods->商品资源 || goods->购买按钮->disabled()) continue;
		if (only_her && goods->商品资源->获取目标角色标识() != 角色标识::游侠) continue;
		auto level = shop.获取商品等级(goods->商品资源->商品标识);
		std::pair price(goods->商品资源->获取渡鸦铜币价格(level), goods->商品资源->获取奇迹晶石价格(level));
		if (price.first > shop.获取渡鸦铜币数量() || price.second > shop.获取奇迹晶石数量()) continue;
		if (!found || price < lowest) std::tie(found, lowest) = std::pair(goods, price);
	}
	return found;
}

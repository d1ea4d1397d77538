/*
 * Works the forge screen without remembering how far it has come: each frame looks at which page
 * is visible and what lies on it, and decides anew. The furnace comes first as long as
 * next_to_melt() finds something, then the anvil with the piece from most_wanted(), and last the
 * button to leave. A piece travels as a 投放物, which also names the wearer and the slot that must be
 * emptied once the anvil has accepted it.
 */
#include "tools/src/whole_run/automatic_smith.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/物品/equip_node.h"
#include "code/物品/relic_resource.h"
#include "code/物品/背包.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/战斗/治炼页.h"
#include "objects/组件/战斗/魔法治炼界面.h"
#include "tools/src/whole_run/taste.h"

DEFINE_FIELDS(AutomaticSmith)

// The buttons do nothing while pages change or the forge is at work. They are pressed again in the next frame.
void AutomaticSmith::frame(double) {
	Node* battle = tree()->current_scene();
	if (battle && !_screen) _screen = battle->first<魔法治炼界面>();
	auto forge = _screen && _screen->visible() ? battle->first<MagicForgeController>() : nullptr;
	if (!forge) return;
	auto& anvil = *_screen->功能页列表.front();
	// A visible furnace keeps control even when nothing is left to melt, because melt() must still
	// start the work or go back.
	if (!anvil.visible() && (furnace().visible() || next_to_melt() >= 0)) return melt();
	const auto next = most_wanted(*forge);
	if (!anvil.visible()) return (next.内容 ? _screen->功能按钮列表.front() : _screen->出发按钮)->press();
	// A piece that already lies on the anvil is finished before another one is moved there.
	if (anvil.获取内容(0)) {
		anvil.一键放入按钮->press();
		anvil.操作按钮->press();
	} else if (!next.内容)
		anvil.返回按钮->press();
	else if (anvil.可以接收(next) && anvil.尝试快速接收(next))
		next.穿着者->设置装备资源(next.槽位名, nullptr);
}

治炼页& AutomaticSmith::furnace() const { return *_screen->功能页列表[1]; }

int AutomaticSmith::next_to_melt() const {
	auto& backpack = *背包::查找(*tree());
	for (int place = 0; place < 背包::普通格数 && singleton<Taste>(*this)->plans_ahead(); place++) {
		auto& item = backpack.格子(place).物品;
		if (item && (item->是否为奇迹物 || item.as<EquipmentResource>()) && MagicForgeController::可熔炼(*item))
			return place;
	}
	return -1;
}

// Puts as many things into the furnace as fit, and melts them together.
void AutomaticSmith::melt() {
	if (!furnace().visible()) return _screen->功能按钮列表[1]->press();
	auto& backpack = *背包::查找(*tree());
	for (int place; (place = next_to_melt()) >= 0;) {
		const 投放物 thing{.内容 = {backpack.格子(place).物品, 1}};
		if (!furnace().可以接收(thing) || !furnace().尝试快速接收(thing)) break;
		// Only an accepted item leaves the backpack. Without this step the next search would find
		// the same place again.
		backpack.从格子提取(place, 1);
	}
	(furnace().获取内容(0) ? furnace().操作按钮 : furnace().返回按钮)->press();
}

投放物 AutomaticSmith::most_wanted(const MagicForgeController& forge) const {
	auto& anvil = *_screen->功能页列表.front();
	// Sand that already lies on the anvil can still be spent, so it is added to the sand in the
	// backpack.
	const int sand = anvil.背包锻砂() + anvil.获取内容(2).数量;
	// INT_MAX stands for a piece that can't be improved, such as a relic at its highest level.
	auto cost = [&](const Res<EquipmentResource>& piece) {
		auto relic = piece.as<RelicResource>();
		if (!relic) return forge.获取锻造最低费用(*piece).value_or(INT_MAX);
		return relic->是否满级() ? INT_MAX : relic->获取下一级消耗锻砂();
	};
	投放物 found;
	double most = 0;
	for (主角色& hero : 全队(*tree())) {
		auto worn = hero.child<EquipNode>("Equip_node");
		for (Id slot : EquipNode::槽位名列表) {
			auto piece = worn->获取装备资源(slot);
			const int price = piece ? cost(piece) : INT_MAX;
			if (price > sand) continue;
			const double wanted = singleton<Taste>(*this)->forge(*piece, price);
			// The first affordable piece is taken whatever it is worth. Later ones must be worth
			// more, so a tie goes to the earlier hero and slot.
			if (found.内容 && wanted <= most) continue;
			most = wanted;
			found = {.内容 = Res<物品定义>(piece), .穿着者 = *worn, .槽位名 = slot};
		}
	}
	return found;
}

/*
 * These tests drive the bar of buttons that opens for a tapped backpack item and check which
 * actions it offers and what each tap does to heroes, backpack and quick slots. The fixture puts
 * an item into the backpack, opens the bar at a cell, lets 0.3 s pass and compares the button
 * texts, joined by spaces, in the order shown. Taps go to buttons by their text, so a renamed or
 * reordered button breaks many expectations at once. Heroes have to be placed before the bar
 * opens, since its buttons depend on who is there, alive and hurt.
 */
#include "code/物品/equip_node.h"
#include "code/物品/relic_resource.h"
#include "objects/组件/背包/动作栏.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/背包选择栏.h"
#include "objects/组件/背包/装备栏.h"
#include "tests/backpack.h"

namespace {
// Stands in for the system of miracle items and writes down the name of each item that it is told
// was discarded, so one call for a whole stack leaves the name once.
struct 试奇迹栏 : Node, 安静奇迹栏 {
	std::string 丢弃;
	void 通知物品已丢弃(const 物品定义& 物品) override { 丢弃 += 物品.name(); }
};

class ItemActions : public 背包画面 {
protected:
	背包主面板& 面板 = *宿主->child<背包主面板>("背包主面板");
	背包选择栏& 栏 = *面板.child<背包选择栏>("选择栏");
	// Members are initialised in the order of their declaration, and 放上格子 uses 面板 and 栏, so the
	// cells must stay below both.
	物品格子 &一格 = 放上格子(20), &另一格 = 放上格子(270);
	int 关闭详情次数 = 0;

	ItemActions() {
		面板.set_visible(true);
		宿主->物品详情开始关闭.connect(面板, [this] { 关闭详情次数++; });
	}
	物品格子& 放上格子(double x) {
		auto scene = tree.resources().load<PackedScene>("objects/组件/物品格子");
		// With the bar's index, the cell is put in ahead of the bar among the panel's children,
		// which keeps the bar on top of the cells.
		auto& 新的 = 面板.add(scene->make<物品格子>(), 栏.index());
		新的.set_position({x, 100});
		return 新的;
	}
	static EquipNode& 穿着(主角色& 角色) { return dynamic_cast<EquipNode&>(*角色.获取装备组件()); }
	装备栏& 放上装备栏(主角色& 角色) {
		auto scene = tree.resources().load<PackedScene>("objects/组件/装备栏");
		auto& 新的 = 宿主->parent()->add(scene->make<装备栏>());
		新的.bind_equip_node(&穿着(角色));
		return 新的;
	}
	// Puts only this item into the backpack and taps it.
	std::string 打开(const Res<物品定义>& 物品, int 数量 = 1) {
		// Emptying first makes slot 0 the only filled one, which is the slot that 再打开 opens by
		// default.
		腾空(*包);
		包->放入格子(0, {物品, 数量});
		return 再打开();
	}
	std::string 再打开(int 格号 = 0) {
		// The bar stands at 一格 whatever the slot number is; only the number decides which item it
		// acts on.
		栏.打开(格号, 一格);
		tree.step(0.3);
		return 动作(栏);
	}
};
}

TEST_F(ItemActions, offer_what_makes_sense_for_the_item_and_the_living_heroes) {
	auto 红 = 物品("红"), 蓝 = 物品("蓝"), 绿 = 物品("绿");
	EXPECT_EQ(打开(make_resource<ItemResource>()), "丢弃");
	EXPECT_EQ(打开(make_resource<HelmetResource>()), "丢弃");
	auto &战士 = 放上英雄("warrior_1", 0), &游侠 = 放上英雄("ranger_1", 60);
	EXPECT_EQ(打开(make_resource<HelmetResource>()), "装备于战士 装备于游侠 丢弃");
	// Only a hurt hero gets a button for the potion, so the healthy warrior is missing from the
	// next list.
	受伤(游侠);
	EXPECT_EQ(打开(红), "使用于游侠 放入快捷栏 丢弃");
	包->快捷.尝试接收背包引用(红);
	tree.step(0.1);
	EXPECT_EQ(动作(栏), "使用于游侠 移出快捷栏 丢弃");
	// Red already has one quick slot and blue takes the other on being added, so green, in slot 2,
	// can only be offered a swap with either.
	包->尝试添加物品(蓝);
	包->尝试添加物品(绿);
	受伤(战士);
	EXPECT_EQ(再打开(2), "使用于战士 使用于游侠 换快捷栏1 换快捷栏2 丢弃");
	// No step follows, so the bar still shows the button of the fallen warrior. The tap on it must
	// neither heal him nor fall through to the ranger.
	战士.属性节点->设置等待休息站复活(true);
	EXPECT_EQ(动作(栏), "使用于战士 使用于游侠 换快捷栏1 换快捷栏2 丢弃");
	点(栏, "使用于战士");
	EXPECT_FALSE(满血(游侠)); // only the chosen hero gets the potion
	EXPECT_EQ(再打开(2), "使用于游侠 换快捷栏1 换快捷栏2 丢弃");
	// Another item in the slot for which the bar is open closes the bar, or its buttons would act
	// on the wrong item.
	包->放入格子(2, 红);
	tree.step(0.3);
	EXPECT_EQ(动作(栏), "");
}

TEST_F(ItemActions, are_golden_for_the_hero_whom_the_item_suits) {
	// Opens the item and returns the text of the first visible button with the preferred look, or
	// "" if no hero is suggested.
	auto 金色 = [&](const char* 名称) {
		打开(tree.resources().load<物品定义>(Id(std::string("objects/装备/item/") + 名称 + "_equip_item")));
		auto 按钮 = 栏.first([&](Node& 一个) {
			auto 这个 = dynamic_cast<Button*>(&一个);
			return 这个 && 这个->visible_in_tree() && 这个->look() == 栏.首选外观;
		});
		return 按钮 ? dynamic_cast<Button&>(*按钮).text() : "";
	};
	auto& 战士 = 放上英雄("warrior_1", 0);
	EXPECT_EQ(金色("主武器/铁剑"), "装备于战士");
	EXPECT_EQ(金色("远程武器/训练短弓"), "");
	放上英雄("ranger_1", 60);
	EXPECT_EQ(金色("远程武器/训练短弓"), "装备于游侠");
	EXPECT_EQ(金色("副武器/精制箭袋"), "装备于游侠");
	EXPECT_EQ(金色("头盔/铁头盔"), "装备于战士");
	EXPECT_EQ(金色("圣遗物/旧纽扣"), "装备于战士");
	// Slot 0 still holds the relic, because the line above only opened the bar and tapped nothing.
	穿着(战士).设置装备资源("圣遗物", 包->格子(0).物品);
	// The ranger is suggested, because the warrior already wears a relic.
	EXPECT_EQ(金色("圣遗物/旧纽扣"), "装备于游侠");
}

TEST_F(ItemActions, stand_beside_the_row_of_the_item_and_on_the_screen) {
	const Rect 背包处 = 面板.screen_rect();
	tree.pause();
	// At height 100 the bar fits below the cell; at 230 it has to go above. The cell at x = 270
	// also makes it shift left to stay on the screen.
	for (auto [格子, 高度, 在上方] : {std::tuple(&一格, 100, false), {&另一格, 100, false}, {&另一格, 230, true}}) {
		格子->set_position({格子->position().x, double(高度)});
		腾空(*包);
		包->放入格子(0, 物品("红"));
		栏.打开(0, *格子);
		tree.step(0.3);
		const Rect 格 = 格子->screen_rect(), 处 = 栏.screen_rect();
		EXPECT_EQ(在上方 ? 处.end().y : 处.position.y, 在上方 ? 格.position.y - 4 : 格.end().y + 4);
		// The bar starts 10 right of the cell's middle, unless its right edge would then come
		// closer than the margin to the screen's edge at 360.
		EXPECT_EQ(处.position.x, std::min(格.center().x + 10, 360 - 栏.屏幕边距 - 处.size.x));
		EXPECT_EQ(面板.screen_rect(), 背包处);
	}
	tree.tap(一格.screen_rect().center());
	EXPECT_NE(动作(栏), ""); // a tap on the cell alone doesn't close the bar
	tree.press({180, 300});
	tree.step(0.3);
	EXPECT_FALSE(栏.visible());
	再打开();
	// Hiding the panel has to close the bar for good, so that it isn't there when the panel is
	// shown again.
	面板.set_visible(false);
	面板.set_visible(true);
	EXPECT_FALSE(栏.visible());
}

TEST_F(ItemActions, use_up_one_after_the_other) {
	auto& 战士 = 放上英雄("warrior_1", 0);
	tree.add_scene("SoundManager");
	受伤(战士);
	打开(物品("红"), 2);
	点(栏, "使用于战士");
	EXPECT_TRUE(满血(战士));
	EXPECT_EQ(tree.heard("SFX_USE_POTION"), 1);
	EXPECT_EQ(包->格子(0).数量, 1);
	// One potion is left, so the bar stays open, but the healed warrior has lost his button.
	EXPECT_EQ(动作(栏), "放入快捷栏 丢弃");
	EXPECT_EQ(关闭详情次数, 0);
	受伤(战士);
	再打开();
	战士.属性节点->设置血量(战士.属性节点->最大血量); // the hero is healed while the bar is open
	// The button is out of date now. Tapping it must not cost a potion, so the count stays at 1.
	点(栏, "使用于战士");
	EXPECT_EQ(包->格子(0).数量, 1);
	受伤(战士);
	再打开();
	点(栏, "使用于战士");
	// The last potion empties the slot, and with it the bar and the details close.
	EXPECT_FALSE(包->格子(0));
	EXPECT_EQ(动作(栏), "");
	EXPECT_GT(关闭详情次数, 0);
}

TEST_F(ItemActions, do_not_discard_under_a_finger_that_goes_on_drinking) {
	auto &战士 = 放上英雄("warrior_1", 0), &游侠 = 放上英雄("ranger_1", 60);
	auto 红 = 物品("红");
	// The quick slots are free in the first round and full in the second, which gives the bar
	// other buttons that could move under the finger.
	for (bool 快捷已满 : {false, true}) {
		受伤(战士), 受伤(游侠);
		打开(红, 9);
		if (快捷已满) {
			包->快捷.尝试移出背包引用(*红);
			for (Id 别的 : {Id("蓝"), Id("绿")}) 包->尝试添加物品(物品(别的));
			tree.step(0.1);
		}
		auto 使用 = dynamic_cast<Button*>(栏.first("使用于角色2按钮"));
		// Taken once before the first tap: the finger stays here even when the button under it
		// disappears.
		const Vec2 手指 = 使用->screen_rect().center();
		for (int 次 = 0; 次 < 4; 次++) {
			tree.tap(手指);
			tree.step(0.05);
		}
		EXPECT_TRUE(满血(游侠));
		// At most two of the nine potions were drunk. A tap that reached the discard buttons could
		// have cost the whole stack.
		EXPECT_GE(包->格子(0).数量, 7);
	}
}

TEST_F(ItemActions, discard_the_whole_stack_and_tell_the_miracle_items) {
	auto& 奇迹 = tree.root().make_child<试奇迹栏>("MiracleSystem");
	打开(物品("沙"), 40);
	tree.hasty = true;
	// The first tap is ignored, because the bar has only just appeared over the cells.
	for (int 次 = 0; 次 < 2; 次++) 点(栏, "丢弃");
	// Discarding takes two steps: the second tap only turned the button into its confirmation, and
	// nothing is lost yet.
	EXPECT_EQ(动作(栏), "放入快捷栏 确认丢弃");
	// Opening the bar again takes the confirmation back, so 丢弃 has to be tapped first once more.
	再打开();
	tree.hasty = false;
	点(栏, "丢弃");
	EXPECT_EQ(奇迹.丢弃, "");
	点(栏, "确认丢弃");
	EXPECT_EQ(奇迹.丢弃, "沙");
	EXPECT_TRUE(包->获取全部背包物品列表().empty());
	EXPECT_EQ(动作(栏), "");
}

TEST_F(ItemActions, put_potions_within_reach_and_take_them_away_again) {
	auto 红 = 物品("红"), 蓝 = 物品("蓝"), 绿 = 物品("绿");
	打开(红);
	点(栏, "放入快捷栏");
	EXPECT_EQ(取消息(), std::vector<std::string>{"已放入快捷栏1"});
	EXPECT_EQ(动作(栏), "");
	包->尝试添加物品(蓝);
	// Placed directly into a slot, the green potion doesn't claim a quick slot, as the blue one
	// did on being added.
	包->放入格子(5, 绿);
	再打开(5);
	点(栏, "换快捷栏2");
	EXPECT_EQ(取消息(), std::vector<std::string>{"已放入快捷栏2"});
	// Quick slots count from 0 here but from 1 in texts, so 换快捷栏2 changes index 1.
	EXPECT_EQ(包->快捷.物品(1), 绿);
	再打开();
	点(栏, "移出快捷栏");
	// Removing red from index 0 lets green move up from index 1. Red itself stays in the backpack,
	// since a quick slot only refers to it.
	EXPECT_EQ(包->快捷.物品(0), 绿);
	EXPECT_TRUE(包->格子(0));
}

TEST_F(ItemActions, give_a_hero_what_he_shall_wear_and_the_backpack_what_he_wore) {
	auto &战士 = 放上英雄("warrior_1", 0), &游侠 = 放上英雄("ranger_1", 60);
	// Changing equipment must work alike whether or not the equipment bars of the heroes are on
	// the screen.
	for (bool 有装备栏 : {false, true}) {
		if (有装备栏) 放上装备栏(战士), 放上装备栏(游侠);
		auto 旧 = make_resource<HelmetResource>(), 新 = make_resource<HelmetResource>();
		穿着(游侠).设置装备资源("头盔", 旧);
		打开(新);
		点(栏, "装备于游侠");
		EXPECT_EQ(穿着(游侠).获取装备资源("头盔"), 新);
		// The old helmet takes the very slot that the new one has left.
		EXPECT_EQ(包->格子(0).物品, 旧);
		EXPECT_EQ(动作(栏), "");
	}
	// While the warrior is down, the ranger is suggested for new equipment.
	战士.属性节点->设置等待休息站复活(true);
	auto 盔甲 = make_resource<ArmorResource>();
	打开(盔甲);
	点(栏, "装备于游侠");
	EXPECT_EQ(穿着(游侠).获取装备资源("护甲"), 盔甲);
	EXPECT_FALSE(穿着(战士).获取装备资源("护甲"));
	EXPECT_EQ(取消息(), std::vector<std::string>());
}

TEST_F(ItemActions, tell_once_why_a_hero_does_not_wear_it) {
	auto& 战士 = 放上英雄("warrior_1", 0);
	auto 弓 = tree.resources().load<物品定义>("objects/装备/item/远程武器/训练短弓_equip_item");
	auto 甲 = 物品<RelicResource>("甲"), 乙 = 物品<RelicResource>("乙");
	// Fills every relic slot, so that a further relic could only be worn in exchange for one of
	// these, which isn't allowed during a fight.
	for (Id 槽位 : 穿着(战士).获取圣遗物槽位名列表()) 穿着(战士).设置装备资源(槽位, 槽位 == "圣遗物" ? 甲 : 乙);
	tree.root().make_child<交战进程>("Event_system");
	for (bool 有装备栏 : {false, true}) {
		if (有装备栏) 放上装备栏(战士);
		打开(弓);
		点(栏, "装备于战士");
		// Exactly one message, also in the round with an equipment bar, where a second place could
		// report the same refusal.
		EXPECT_EQ(取消息(), std::vector<std::string>{"该角色只能装备近战武器"});
		打开(物品<RelicResource>("丙"));
		点(栏, "装备于战士");
		EXPECT_EQ(取消息(), std::vector<std::string>{背包::战斗取下限制提示});
		EXPECT_EQ(穿着(战士).获取装备资源("圣遗物")->name(), "甲");
		EXPECT_EQ(包->格子(0).物品->name(), "丙");
	}
}

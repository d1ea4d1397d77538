#include "code/物品/equip_node.h"
#include "engine/ui/label.h"
#include "objects/组件/背包/动作栏.h"
#include "objects/组件/背包/快捷栏.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/装备栏.h"
#include "tests/backpack.h"

namespace {
class QuickBar : public 背包画面 {
protected:
	快捷栏& 栏 = *宿主->first<快捷栏>();
	动作栏& 选择栏 = *宿主->child<动作栏>("外部选择栏");
	Res<ConsumableResource> 红 = 物品("红"), 蓝 = 物品("蓝"), 紫 = 物品("紫", 稀有度::紫色),
	                        绿 = 物品("绿", 稀有度::绿色);

	物品格子& 格子(int 格号) {
		std::vector<物品格子*> 全部;
		栏.each([&](Node& 节点) {
			if (auto 这个 = dynamic_cast<物品格子*>(&节点)) 全部.push_back(这个);
		});
		return *全部.at(std::size_t(格号));
	}
	void 点格子(int 格号) {
		tree.tap(格子(格号).screen_rect().center());
		tree.step(0.3);
	}
	// Returns what the bar shows: the names of the items, and their numbers if above 1.
	std::string 显示() {
		tree.step(0.3);
		std::string 全部;
		for (int 格号 : {0, 1}) {
			auto& 物品 = 格子(格号).获取内容().物品;
			if (!物品 || !栏.visible_in_tree()) continue;
			全部 += 物品->name();
			if (格子(格号).数量标签->visible()) 全部 += 格子(格号).数量标签->text();
		}
		return 全部;
	}
};
}

TEST_F(QuickBar, shows_what_the_backpack_holds_of_the_first_two_kinds) {
	EXPECT_EQ(显示(), "");
	包->尝试添加物品(make_resource<HelmetResource>());
	EXPECT_EQ(显示(), "");
	包->尝试添加物品(红, 150); // fills two places of the backpack
	EXPECT_EQ(显示(), "红150");
	包->尝试添加物品(蓝);
	包->尝试添加物品(紫);
	EXPECT_EQ(显示(), "红150蓝");
	包->尝试移除物品(*红, 149);
	EXPECT_EQ(显示(), "红蓝");
	包->尝试移除物品(*红);
	EXPECT_EQ(显示(), "蓝"); // a free slot is filled again only after a potion was used, not when one was removed
	包->尝试移除物品(*蓝);
	EXPECT_EQ(显示(), "");
}

TEST_F(QuickBar, one_hero_drinks_at_a_tap_and_rarer_potions_take_free_places) {
	for (auto& 瓶 : {红, 蓝, 绿, 紫}) 包->尝试添加物品(瓶, 瓶 == 蓝 ? 2 : 1);
	tree.hasty = true;
	点格子(0); // ignored, because the slot has only just appeared
	tree.hasty = false;
	点格子(0);
	EXPECT_EQ(取消息(), std::vector<std::string>{"没有可使用的角色"});
	auto& 战士 = 放上英雄("warrior_1", 0);
	点格子(0);
	EXPECT_EQ(取消息(), std::vector<std::string>{"状态已经是满的"});
	EXPECT_EQ(显示(), "红蓝2");
	tree.add_scene("SoundManager");
	tree.pause(); // the bar also works in a pause
	for (const char* 之后 : {"红蓝", "红紫", "红绿", "红"}) {
		受伤(战士);
		点格子(1);
		EXPECT_TRUE(满血(战士));
		EXPECT_EQ(显示(), 之后);
	}
	EXPECT_EQ(tree.heard("SFX_USE_POTION"), 4);
}

TEST_F(QuickBar, a_double_tap_drinks_one_potion_and_a_slow_one_does_too) {
	auto& 战士 = 放上英雄("warrior_1", 0);
	for (auto& 瓶 : {红, 蓝, 绿}) 包->尝试添加物品(瓶, 瓶 == 蓝 ? 9 : 1);
	EXPECT_EQ(显示(), "红蓝9");
	auto 按 = [&](int 格号, double 秒) {
		受伤(战士);
		tree.press(格子(格号).screen_rect().center());
		tree.step(秒);
		tree.release();
		tree.step(0.1);
	};
	tree.hasty = true;
	for (const char* 之后 : {"蓝9绿", "蓝8绿"}) { // the blue potions move into the slot of the red one
		for (int 次 = 0; 次 < 2; 次++) 按(0, 0.05);
		EXPECT_EQ(显示(), 之后);
	}
	tree.hasty = false;
	for (double 秒 : {0.5, 0.95, 1.1}) 按(0, 秒);
	EXPECT_EQ(显示(), "蓝6绿");
}

TEST_F(QuickBar, asks_which_of_two_heroes_shall_drink) {
	auto &战士 = 放上英雄("warrior_1", 0), &游侠 = 放上英雄("ranger_1", 60);
	包->尝试添加物品(红, 2);
	包->尝试添加物品(蓝);
	显示();
	点格子(0);
	EXPECT_EQ(动作(选择栏), "移出快捷栏"); // no hero needs a potion, so none can be used
	点格子(0);
	EXPECT_EQ(动作(选择栏), "");

	受伤(战士), 受伤(游侠);
	点格子(1);
	点格子(0); // the menu now belongs to this slot
	EXPECT_EQ(动作(选择栏), "使用于战士 使用于游侠 移出快捷栏");
	点(选择栏, "使用于游侠");
	EXPECT_TRUE(满血(游侠) && !满血(战士));
	EXPECT_EQ(动作(选择栏), "使用于战士 移出快捷栏"); // there is still a potion for the warrior
	点(选择栏, "使用于战士");
	EXPECT_EQ(动作(选择栏), "");
	EXPECT_EQ(显示(), "蓝");

	点格子(0);
	tree.tap({180, 300}); // a tap outside the bar closes the menu
	tree.step(0.3);
	EXPECT_EQ(动作(选择栏), "");
	点格子(0);
	点(选择栏, "移出快捷栏");
	EXPECT_EQ(显示(), "");
	EXPECT_EQ(包->获取物品总数量(*蓝), 1);
}

TEST_F(QuickBar, offers_to_take_off_what_a_hero_wears) {
	auto& 战士 = 放上英雄("warrior_1", 0);
	auto& 装备 = dynamic_cast<EquipNode&>(*战士.获取装备组件());
	auto 头盔 = 物品<HelmetResource>("头盔");
	装备.设置装备资源("主武器", nullptr);
	装备.设置装备资源("头盔", 头盔);
	auto scene = tree.resources().load<PackedScene>("objects/组件/装备栏");
	auto& 装备栏 = 宿主->parent()->add(scene->make<::装备栏>());
	装备栏.set_visible(true);
	装备栏.bind_equip_node(&装备);
	auto 点装备 = [&] {
		tree.tap(装备栏.first<物品格子>()->screen_rect().center());
		tree.step(0.3);
		return 动作(选择栏);
	};
	EXPECT_EQ(点装备(), "脱下");
	EXPECT_EQ(点装备(), "");
	EXPECT_EQ(点装备(), "脱下");
	tree.step(9);
	EXPECT_EQ(动作(选择栏), "") << "the details have closed by themselves";
	装满(*包);
	点装备();
	点(选择栏, "脱下");
	EXPECT_EQ(取消息(), std::vector<std::string>{"背包已满"});
	EXPECT_EQ(动作(选择栏), "脱下");
	包->放入格子(7, {});
	点(选择栏, "脱下");
	EXPECT_EQ(包->格子(7).物品, 头盔);
	EXPECT_FALSE(装备.获取装备资源("头盔"));
	EXPECT_EQ(动作(选择栏), "");
}

TEST_F(QuickBar, makes_room_for_the_backpack_and_for_panels_in_any_order) {
	包->尝试添加物品(红);
	EXPECT_EQ(显示(), "红");
	const Vec2 原处 = 栏.screen_rect().position;
	// O: the backpack opens; o: it has closed. C: a panel covers the battle; c: the panel is gone.
	for (const char* 经过 : {"Oo", "Cc", "OCoc", "OCco", "COoc", "COco"}) {
		for (const char* 步 = 经过; *步; 步++) {
			if (*步 == 'O') 栏.播放滑出();
			if (*步 == 'o') 栏.播放滑入();
			if (*步 == 'C' || *步 == 'c') 栏.设置弹出遮挡来源(*步 == 'C');
			EXPECT_EQ(显示(), 步[1] ? "" : "红") << 经过;
		}
		EXPECT_EQ(栏.screen_rect().position, 原处);
	}
	栏.播放滑出();
	包->尝试移除物品(*红);
	栏.播放滑入();
	EXPECT_EQ(显示(), "");
}

TEST_F(QuickBar, comes_back_with_a_saved_run_unless_something_is_wrong_with_it) {
	包->尝试添加物品(红, 3);
	包->尝试添加物品(蓝);
	包->快捷.尝试移出背包引用(*红);
	Value 存档 = 包->导出本局存档();
	腾空(*包);
	EXPECT_EQ(显示(), "");
	EXPECT_TRUE(包->导入本局存档(存档));
	EXPECT_EQ(显示(), "蓝");

	物品<HelmetResource>("头盔");
	const Value::Dict 蓝瓶{{"resource_path", "蓝"}}, 空;
	auto 存 = [&](Value 快捷) {
		auto 新的 = *存档.as_dict();
		新的.set("quickbar_slots", std::move(快捷));
		return Value(新的);
	};
	const std::pair<Value, std::string> 坏的[]{
	    {"蓝", "quickbar_slots_not_array"},
	    {Value::List{蓝瓶}, "quickbar_slot_count_mismatch"},
	    {Value::List{空, Value::Dict{{"resource_path", "没有"}}}, "missing_item_resource"},
	    {Value::List{Value::Dict{{"resource_path", "头盔"}}, 空}, "unusable_item_in_quickbar"},
	    {Value::List{Value::Dict{{"resource_path", "蓝"}, {"quantity", 0}}, 空}, "invalid_item_quantity"},
	};
	腾空(*包);
	for (auto& [快捷, 原因] : 坏的) {
		EXPECT_EQ(包->验证本局存档(存(快捷)).reason.str(), 原因);
		EXPECT_EQ(包->导入本局存档(存(快捷)).reason.str(), 原因);
		EXPECT_TRUE(包->获取全部背包物品列表().empty());
	}
	// An item that the backpack doesn't have is dropped, and the others move up.
	物品("黄");
	EXPECT_TRUE(包->导入本局存档(存(Value::List{Value::Dict{{"resource_path", "黄"}}, 蓝瓶})));
	EXPECT_EQ(显示(), "蓝");
}

/*
 * Plays through moments in which several things want the screen or the finger at once, and checks
 * which of them waits. The tests press, release and tap like a player, let time pass with step(),
 * and look at what is visible. The first group runs in the fight with its panels; the second goes
 * through the loading page into the camp.
 */
#include "code/save_system/save_manager.h"
#include "code/事件系统/事件提示.h"
#include "code/前台/场景加载.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/掉落/world_item_base.h"
#include "engine/tree/packed_scene.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/弹窗.h"
#include "objects/组件/背包/背包面板节点.h"
#include "objects/组件/通用/开合面板.h"
#include "objects/组件/通用/提醒气泡.h"
#include "tests/camp.h"
#include "tests/panels.h"

// Panels that open by themselves come one after the other. Whatever is covered by a panel waits until it is visible
// again.
namespace {
constexpr Id 营地场景 = "objects/screen/main_screen";

class 战斗界面 : public Panels {
protected:
	CanvasNode& 弹窗(Id 名称) { return *界面->child<CanvasNode>(名称); }
};
}

TEST_F(战斗界面, the_choice_of_a_skill_waits_for_a_finger_and_not_longer) {
	战士().child<LevelNode>("Level_node")->调试强制升级一级();
	tree.press({180, 700}); // the panel must wait, because a finger is still on the screen
	// Four seconds show that the panel waits for the finger and not for a delay; after the release
	// 0.05 s must be enough.
	tree.step(4);
	EXPECT_FALSE(弹窗(弹窗名::获取技能界面).visible());
	tree.release();
	tree.step(0.05);
	EXPECT_TRUE(弹窗(弹窗名::获取技能界面).visible());
}

// A chest's panel doesn't wait for fingers to leave the screen.
TEST_F(战斗界面, fingers_at_work_when_a_chest_opens_spend_nothing) {
	战士().child<SkillCaster>("SkillCaster")->添加技能(tree.resources().load<SkillData>("objects/技能/战士/战吼"));
	tree.step(0.5);
	auto& 宿主 = *背包面板节点::查找(tree);
	// Both fingers are down before the chest opens and are lifted only afterwards. Neither release
	// may count as a tap: no energy is spent, and the backpack stays shut.
	const double 精力 = 属性().精力;
	tree.press(宿主.背包主格子->screen_rect().center(), 1);
	tree.press({240, 724}, 2); // a finger on the skill
	EXPECT_TRUE(界面->播放宝箱开启界面({}, {}));
	for (int 手指 : {1, 2}) tree.release(手指);
	tree.step(0.5);
	EXPECT_EQ(属性().精力, 精力);
	EXPECT_FALSE(宿主.主面板->visible());
}

TEST_F(战斗界面, a_hint_and_a_greeting_go_on_after_a_panel) {
	auto& 提示 = *界面->find<提醒气泡>("提醒节点/提醒装备栏文本");
	auto& 寒暄 = *界面->find<Label>("战场文字/寒暄文本");
	auto 可读 = [](const CanvasNode& 文字) {
		// Multiplies the text's own opacity by its parent's, since either may fade. The parent
		// must be a CanvasNode, or the cast gives null.
		return 文字.visible_in_tree() && 文字.tint.a * dynamic_cast<CanvasNode*>(文字.parent())->tint.a > 0.9;
	};
	提示.显示();
	获取<Game>().播放寒暄文本("今天的龙，好像比昨天大。");
	tree.step(0.5);
	EXPECT_TRUE(可读(提示) && 可读(寒暄));
	for (Id 名称 : {弹窗名::核心选择界面, 弹窗名::设置界面}) {
		弹窗(名称).set_visible(true);
		// Far longer than the 8 s after which both texts are gone at the end, so time spent under
		// a panel must not count for them.
		tree.step(20);
		EXPECT_FALSE(可读(提示) || 可读(寒暄)) << 名称.str();
		弹窗(名称).set_visible(false);
		tree.step(0.3);
		EXPECT_TRUE(可读(提示) && 可读(寒暄)) << 名称.str();
	}
	tree.step(8);
	EXPECT_FALSE(可读(提示) || 可读(寒暄));
}

TEST_F(战斗界面, a_headline_makes_room_for_the_word_that_says_pause) {
	auto& 提示 = *获取<Event_system>().提示;
	提示.显示("史莱姆王");
	auto& 标签 = *获取<Event_system>().first<Label>();
	tree.step(0.3);
	ASSERT_TRUE(标签.visible_in_tree());
	点("右上角/暂停按钮/点击框");
	// The headline needs less than 2 s more once it is seen again. If its time ran on during the
	// pause, it would not come back at all.
	tree.step(5);
	EXPECT_FALSE(标签.visible_in_tree());
	弹窗(弹窗名::设置界面).set_visible(true);
	tree.step(0.1);
	EXPECT_FALSE(标签.visible_in_tree());
	弹窗(弹窗名::设置界面).set_visible(false);
	tree.step(0.1);
	点("右上角/暂停按钮/点击框");
	tree.step(0.05);
	EXPECT_TRUE(标签.visible_in_tree());
	tree.step(2);
	EXPECT_FALSE(标签.visible_in_tree());
}

TEST_F(战斗界面, what_flies_to_the_backpack_is_not_seen_over_a_panel) {
	auto& 物品 =
	    战士().parent()->add(tree.resources().load<PackedScene>("objects/道具/item/物品基类")->make<WorldItemBase>());
	物品.set_world_position(战士().world_position() - Vec2{0, 30});
	物品.设置物品资源(tree.resources().load<物品定义>("objects/道具/item/小血瓶_item"));
	ASSERT_TRUE(等到(5, [this] { return tree.group_size(WorldItemBase::飞行层组名) > 0; }));
	auto& 层 = dynamic_cast<Layer&>(*tree.first_in_group(WorldItemBase::飞行层组名));
	EXPECT_TRUE(层.visible());
	for (Id 名称 : {弹窗名::宝箱开启界面, 弹窗名::复活界面}) {
		// The fight is held while the panel is up, and only 0.03 s run between the panels. The
		// layer must survive both rounds, because `层` is a plain reference to it.
		tree.hold_pause(*界面);
		弹窗(名称).set_visible(true);
		tree.step(1);
		EXPECT_FALSE(层.visible()) << 名称.str();
		弹窗(名称).set_visible(false);
		tree.release_pause(*界面);
		tree.step(0.03);
		EXPECT_TRUE(层.visible()) << 名称.str();
	}
	EXPECT_TRUE(等到(1, [this] { return tree.group_size(WorldItemBase::飞行层组名) == 0; }));
}

TEST_F(战斗界面, who_goes_back_to_the_camp_leaves_a_fight_that_stands_still) {
	auto& 设置 = dynamic_cast<开合面板&>(弹窗(弹窗名::设置界面));
	设置.应用打开状态(true);
	tree.step(0.5);
	设置.应用打开状态(false); // the settings are still closing when the player taps the other button
	tree.step(0.1);
	点("设置界面/设置面板/列/返回栏/返回主菜单按钮");
	ASSERT_TRUE(获取<场景加载>().加载中());
	// Measures game time and not waiting time: loading may take up to 10 s, but the fight may
	// advance by less than 0.2 s meanwhile.
	const double 时刻 = tree.game_time();
	EXPECT_TRUE(等到(10, [this] { return tree.current_scene()->scene_path() == 营地场景; }));
	EXPECT_LT(tree.game_time() - 时刻, 0.2);
	EXPECT_FALSE(tree.paused());
}

// --- The camp

namespace {
class 回到营地 : public Camp {
protected:
	void SetUp() override {
		打开程序();
		auto& 存档 = *singleton<SaveManager>(tree.root());
		// The finished runs are recorded before the title screen is opened, so each test starts
		// with them in the save.
		for (int i = 0; i < 3; i++) 存档.记录本局通关();
		singleton<Game>(tree.root())->TapTap评价直链 = "https://example.com/评价";
		tree.change_scene("objects/screen/title_screen");
		tree.step(0.1);
	}
	bool 在问() { return 找("评价提醒界面").visible(); }
};
}

TEST_F(回到营地, nobody_is_asked_for_a_rating_behind_the_loading_page_or_under_his_finger) {
	auto& 加载页 = *singleton<场景加载>(tree.root());
	加载页.加载并切换场景(营地场景);
	// Chosen so that the camp is already the current scene while the loading page still covers it.
	// The assertion below stops the test if loading no longer fits this time.
	tree.step(5.6);
	tree.press({20, 760});
	ASSERT_TRUE(加载页.加载中() && tree.current_scene()->scene_path() == 营地场景);
	tree.step(2);
	EXPECT_FALSE(在问());
	tree.release();
	tree.step(0.1);
	EXPECT_TRUE(在问());
	tree.hasty = true;
	// The player meant the button for a new run, which the question now covers.
	tree.tap(找("页面/战斗/按钮").screen_rect().center());
	tree.step(0.5);
	EXPECT_TRUE(在问());
	tree.hasty = false;
	// The same kind of tap beside the question, without haste, does close it.
	tree.tap({20, 760});
	tree.step(0.5);
	EXPECT_FALSE(在问());
}

/*
 * Plays on the skill boards with fingers and mouse and checks what they show and how often a skill
 * is cast. The fixture puts the battle's interface over a battlefield with the warrior, whose
 * caster gets the skills that a test teaches him. Tests then press, wait and release, and read the
 * boards through 样子 and the open description through 说明. Casts are counted by a signal, and 新施放
 * returns the count and resets it, so each check covers what happened since the last one.
 * Cool-downs, long presses and sliding panels depend on how far the tree is stepped.
 */
#include "code/技能系统/runtime/skill_instance.h"
#include "code/玩家数据/character_definition_data.h"
#include "engine/draw/picture.h"
#include "engine/system/log.h"
#include "engine/ui/boxes.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/战斗/主视口窗.h"
#include "objects/组件/战斗/冷却帘.h"
#include "objects/组件/战斗/技能板.h"
#include "objects/组件/战斗/技能面板.h"
#include "objects/组件/战斗/被动技能小板.h"
#include "objects/组件/背包/背包面板节点.h"
#include "tests/partners.h"
#include "tests/skills.h"

namespace {
// A battle's interface with the boards of the warrior, who has no skills yet.
class Boards : public 效果战场 {
protected:
	Boards() {
		tree.set_speed(1); // undoes the speed that the interface has set
		释放器.skill_cast.connect(窗, [this](auto&, auto&) { 施放次数++; });
		过一帧();
	}
	void 过一帧() { tree.step(Tree::fixed_step); }
	void 学会(const char* 名称, D 补充 = {}) {
		补充.set("标识", 名称);
		补充.set("技能名称", 名称);
		释放器.添加技能(tree.define<SkillData>(std::move(补充)));
	}
	// Takes no slot, so it doesn't use up one of the boards for active skills.
	static D 被动(D 补充 = {}) {
		补充.set("技能类型", "被动");
		补充.set("占用技能槽", false);
		return 补充;
	}
	// Replaces the event panel with an empty one that only covers the battle.
	试弹窗& 换上弹窗() {
		// The old panel has to be gone at once, because the new one takes its name and is to be
		// found by it.
		窗.child("通用事件界面")->free_now();
		return 窗.make_child<试弹窗>("通用事件界面");
	}
	template <class T> T& 第(int 第几个, 技能面板& 哪个) {
		std::vector<T*> 全部;
		哪个.each([&](Node& 节点) {
			if (auto 板 = dynamic_cast<T*>(&节点)) 全部.push_back(板);
		});
		// Counts in the order of the tree. Asking for a board that doesn't exist throws instead of
		// reading past the end.
		return *全部.at(std::size_t(第几个));
	}
	技能板& 板(int 第几个) { return 第<技能板>(第几个, 面板); }
	被动技能小板& 小板(int 第几个) { return 第<被动技能小板>(第几个, 面板); }
	// Returns the text on a board. × means that a tap does nothing.
	std::string 样子(int 第几个) {
		auto& 这个 = 板(第几个);
		std::string 文本 = 这个.名称文本->text();
		std::ranges::replace(文本, '\n', ' ');
		return 文本 + (这个.按钮->disabled() ? "×" : "");
	}
	static Vec2 中间(const Control& 控件) { return 控件.screen_rect().center(); }
	void 点(const Control& 控件) { tree.tap(中间(控件)); }
	void 鼠标(InputEvent::Kind 种类, Vec2 位置, bool 中断 = false) {
		auto event = std::make_unique<InputEvent>();
		event->kind = 种类;
		event->position = 位置;
		event->buttons = 种类 == InputEvent::Kind::Press;
		// The event is marked as handled before it is sent, as if somebody else had taken it
		// before the board.
		if (中断) event->handle();
		tree.push_input(std::move(event));
		过一帧();
	}
	int 新施放() { return std::exchange(施放次数, 0); }
	// Returns the skill description that is shown on the screen, without its colour tags.
	std::string 说明() {
		std::string 文本;
		窗.each([&](Node& 节点) {
			auto 提示 = dynamic_cast<Panel*>(&节点);
			// Joins the texts of all visible descriptions, so two that are open at once would show
			// up as a wrong text.
			if (!提示 || !提示->visible() || !提示->name().text().ends_with("技能提示")) return;
			const Rect 屏幕{{}, tree.view_size()}, 矩形 = 提示->screen_rect();
			// Checked on each reading: the description must lie wholly on the screen, wherever its
			// board is.
			EXPECT_TRUE(屏幕.contains(矩形.position) && 矩形.end().x <= 屏幕.end().x && 矩形.end().y <= 屏幕.end().y);
			文本 += MarkedText::read(提示->first<Label>()->text()).text();
		});
		std::ranges::replace(文本, '\n', ' ');
		return 文本;
	}

	// Must stay ahead of the two panels, which are looked up in it. Members are initialized in the
	// order of their declaration, and before the constructor's body.
	主视口窗& 窗 = tree.add_scene<主视口窗>("objects/组件/主视口窗");
	技能面板& 面板 = *窗.find<技能面板>("技能面板节点/技能面板1");
	技能面板& 游侠面板 = *窗.find<技能面板>("技能面板节点/技能面板2");
	int 施放次数 = 0;
};
}

// --- Active skills

TEST_F(Boards, a_tap_casts_and_the_board_counts_until_the_skill_is_ready_again) {
	EXPECT_EQ(样子(0) + 样子(1), "空空");
	// A tap on an empty board casts nothing. It would be noticed in the first count below.
	点(板(0));
	// Learned first, but the next two skills still get boards 0 and 1.
	学会("不占槽", 被动());
	学会("斩·回震·重", {{"冷却时间", 2}});
	学会("吼·", {{"冷却时间", 0}});
	// Of a name in three parts the board shows the middle one. The other name has nothing after
	// its dot and is shown whole.
	EXPECT_EQ(样子(0), "回震");
	EXPECT_EQ(样子(1), "吼·");
	tree.step(0.3);
	tree.hasty = true; // the following taps come in quick succession
	点(板(1));
	EXPECT_EQ(新施放(), 1);
	EXPECT_EQ(样子(1), "吼·") << "it never cools";

	点(板(0));
	EXPECT_EQ(新施放(), 1);
	EXPECT_EQ(样子(0), "回震 2.0s×");
	EXPECT_NEAR(板(0).first<冷却帘>()->剩余比例, 1, 0.02);
	// This tap falls into the cool-down. It must neither cast nor start the count anew, which the
	// half-full curtain after 1 of 2 seconds and the last count confirm.
	点(板(0));
	tree.step(1);
	EXPECT_NEAR(板(0).first<冷却帘>()->剩余比例, 0.5, 0.03);
	tree.step(0.9);
	EXPECT_EQ(样子(0), "回震 0.1s×");
	tree.step(0.1);
	EXPECT_EQ(样子(0), "回震");
	EXPECT_EQ(新施放(), 0);
}

TEST_F(Boards, who_holds_a_board_to_read_it_does_not_cast) {
	学会("斩", {{"冷却时间", 1}, {"精力消耗表", L{2.5}}, {"面向玩家描述", "打[全部]敌人"}});
	const Vec2 这里 = 中间(板(0));
	// The brackets in the description are the player's text, not colour tags, and must survive.
	const std::string 全文 = "斩 打[全部]敌人 精力消耗：2.5";
	// How many px the finger moves while the text is shown, and how often the skill is then cast.
	for (auto [移动, 次数] : {std::pair(0, 0), {23, 0}, {24, 1}}) {
		tree.press(这里);
		EXPECT_EQ(说明(), "");
		tree.step(0.4);
		EXPECT_EQ(说明(), 全文);
		tree.move(这里 + Vec2(移动, 0));
		// Up to 23 px the finger counts as resting, and letting go after reading casts nothing.
		// From 24 px on the text goes away and the release casts.
		EXPECT_EQ(说明(), 次数 ? "" : 全文) << 移动;
		tree.release();
		EXPECT_EQ(说明(), "");
		EXPECT_EQ(新施放(), 次数) << 移动;
	}
	// While the skill can't be cast yet, a long press still shows its text. A tap after the cool-down casts the skill.
	EXPECT_TRUE(板(0).按钮->disabled());
	tree.press(这里);
	// The cool-down of 1 s ends while the finger is still down. Its release ends the reading and
	// doesn't become a cast.
	tree.step(1.5);
	EXPECT_EQ(说明(), 全文);
	tree.release();
	EXPECT_EQ(新施放(), 0);
	点(板(0));
	EXPECT_EQ(新施放(), 1);
	// Lets the skill cool down, so that the mouse begins with a ready board.
	tree.step(1);

	// When a mouse is used, the text appears immediately.
	for (double 时长 : {0.5, 0.1}) {
		鼠标(InputEvent::Kind::Press, 这里);
		EXPECT_EQ(说明(), 全文);
		tree.step(时长);
		鼠标(InputEvent::Kind::Release, 这里);
		// The text is there from the start, so the length of the click decides: 0.5 s was reading,
		// 0.1 s is a cast. The long one comes first because it starts no cool-down.
		EXPECT_EQ(新施放(), 时长 < 0.35);
	}

	// The game is hidden while he reads.
	鼠标(InputEvent::Kind::Press, 这里);
	// The board doesn't get this release. It must still drop the press, or the text would stay
	// open.
	鼠标(InputEvent::Kind::Release, 这里, true);
	tree.step(0.5);
	EXPECT_EQ(说明(), "");
	EXPECT_EQ(新施放(), 0);
}

TEST_F(Boards, skills_are_read_and_tapped_while_the_player_has_paused) {
	学会("斩", {{"冷却时间", 1}});
	tree.pause();
	tree.press(中间(板(0)));
	tree.step(0.4);
	EXPECT_EQ(说明(), "斩 精力消耗：0");
	tree.release();
	点(板(0));
	EXPECT_EQ(新施放(), 1);
	tree.step(2);
	// Casting works in a pause but the cool-down stands still: 2 s later it has its whole second
	// left.
	EXPECT_EQ(样子(0), "斩 1.0s×");
}

TEST_F(Boards, a_skill_that_runs_shines_until_it_is_tapped_again) {
	释放器.添加技能(tree.resources().load<SkillData>("objects/技能/战士/绝地反击"));
	EXPECT_EQ(板(0).tint, Color());
	tree.step(0.5);
	tree.hasty = true;
	// The second of two quick taps must not stop what the first has just begun.
	for (int 次 = 0; 次 < 2; 次++) 点(板(0));
	tree.hasty = false;
	EXPECT_EQ(样子(0), "绝地反击 点击停止");
	EXPECT_EQ(板(0).按钮->disabled(), false);
	tree.step(0.5);
	EXPECT_EQ(板(0).tint, 板(0).开启高亮颜色);
	tree.press(中间(板(0)));
	tree.step(0.4);
	EXPECT_TRUE(说明().ends_with("使用中：点击停止"));
	// Ending a long press doesn't stop the skill. It takes a tap, and the cool-down starts only
	// then.
	tree.release();
	EXPECT_EQ(样子(0), "绝地反击 点击停止");
	点(板(0));
	EXPECT_EQ(样子(0), "绝地反击 8.0s×");
	EXPECT_GT(板(0).tint.r, 0.9) << "its light goes slowly";
	tree.step(0.5);
	EXPECT_EQ(板(0).tint, (Color{0.75, 0.75, 0.75, 1}));
}

TEST_F(Boards, a_board_is_golden_as_long_as_there_is_energy_for_its_skill) {
	学会("斩", {{"精力消耗表", L{3}}});
	// Returns how the board looks with this much energy, after a frame in which it can notice the
	// change.
	auto 外观 = [&](double 精力) {
		属性.设置精力(精力);
		过一帧();
		return 板(0).look();
	};
	// Energy of exactly the price is enough.
	const auto 金 = 外观(3);
	EXPECT_NE(外观(2), 金);
	EXPECT_EQ(样子(0), "斩") << "a tap tells what is missing";
	EXPECT_EQ(外观(3), 金);
}

TEST_F(Boards, a_board_is_dark_while_his_hands_are_full) {
	释放器.优先使用武器技能动画 = true;
	释放器.添加技能(tree.resources().load<SkillData>("objects/技能/战士/战吼"));
	学会("斩");
	过一帧();
	const auto 金 = 板(1).look();
	点(板(0));
	过一帧();
	EXPECT_NE(板(1).look(), 金);
	// His hands are still busy with the first skill. This tap is dropped, not kept for later, so
	// the count after 2 s is 1.
	点(板(1));
	tree.step(2);
	EXPECT_EQ(新施放(), 1);
	EXPECT_EQ(板(1).look(), 金);
}

TEST_F(Boards, a_board_tells_the_price_with_all_that_he_wears) {
	学会("斩", {{"精力消耗表", L{3}}});
	auto 指环 = tree.resources().load<EquipmentResource>("objects/装备/item/圣遗物/沸血指环_equip_item");
	ASSERT_TRUE(英雄.获取装备组件()->设置装备资源("圣遗物", 指环));
	// Fixes the maximum health that the price depends on. With this ring the skill costs 9 health
	// instead of 3 energy.
	属性.最大血量 = 100;
	tree.press(中间(板(0)));
	tree.step(0.4);
	EXPECT_EQ(说明(), "斩 生命消耗：9");
	tree.release();
}

TEST_F(Boards, nobody_casts_for_a_fallen_hero) {
	// She keeps standing, so the party isn't wholly fallen when he falls.
	放上英雄("ranger_1", -100);
	学会("斩");
	tree.press(中间(板(0)));
	tree.step(0.4);
	// He falls while his skill is being read, which has to close the text under the resting
	// finger.
	属性.设置等待休息站复活(true);
	EXPECT_EQ(说明(), "");
	tree.release();
	EXPECT_EQ(样子(0) + 样子(1), "斩 阵亡×空×");
	EXPECT_EQ(板(1).tint.a, 0.5F);
	tree.press(中间(板(0)));
	tree.step(0.4);
	EXPECT_EQ(说明(), "");
	// Goes past the disabled button straight to the board, which has to refuse by itself.
	板(0).请求释放技能(0);
	EXPECT_EQ(新施放(), 0);
	tree.release();
	属性.设置等待休息站复活(false);
	EXPECT_EQ(样子(0) + 样子(1), "斩空");
}

// --- Passive skills

TEST_F(Boards, passive_skills_have_their_order) {
	auto 显示 = [&] {
		std::string 全部;
		for (int i : {0, 1, 2}) {
			auto& 这个 = 小板(i);
			// A press closes the text of the board before, so each reading holds just the one that
			// was pressed.
			tree.press(中间(这个));
			全部 += 说明() + (这个.按钮->disabled() ? "-" : "") + " ";
			tree.release();
		}
		return 全部;
	};
	EXPECT_EQ(显示(), "- - - ");
	学会("别的", 被动({{"面向玩家描述", "三"}}));
	学会("warrior_yu_fa_zhe", 被动({{"面向玩家描述", "二"}}));
	EXPECT_EQ(显示(), "二 三 - ");
	学会("warrior_kuang_zhan_shu", 被动({{"面向玩家描述", "一"}}));
	学会("第四", 被动({{"面向玩家描述", "四"}}));
	// The two skills with known ids come first in a fixed order, whatever the order of learning.
	// Others follow, and the fourth finds no board.
	EXPECT_EQ(显示(), "一 二 三 ");
	小板(2).设置被动显示索引(3);
	EXPECT_FALSE(小板(2).visible()) << "there are three";
}

TEST_F(Boards, the_text_of_a_passive_skill_stays_after_a_tap_until_the_next_press) {
	学会("甲", 被动({{"面向玩家描述", "一"}}));
	学会("斩");
	tree.press(中间(小板(0)));
	tree.step(0.5);
	EXPECT_EQ(说明(), "一");
	tree.release();
	EXPECT_EQ(说明(), "") << "it was held";
	// The next press closes the text wherever it lands: on a board for active skills, or on the
	// same small board, where it doesn't open the text again.
	for (const Control* 别处 : {static_cast<Control*>(&板(0)), static_cast<Control*>(&小板(0))}) {
		点(小板(0));
		tree.step(2);
		EXPECT_EQ(说明(), "一");
		点(*别处);
		EXPECT_EQ(说明(), "");
	}
	EXPECT_EQ(新施放(), 1) << "which does its own work, too";
}

TEST_F(Boards, a_passive_skill_shakes_the_more_the_oftener_it_acts) {
	学会("甲", 被动());
	学会("乙", 被动());
	auto& 甲 = *释放器.获取技能实例(0)->data;
	小板(0).Q弹时间 = 小板(0).单次摆动时间 = 0.1; // so that the shaking lasts a whole number of frames
	int 震动次数 = 0;
	game.手机震动.connect(窗, [&] { 震动次数++; });
	// Reports one trigger and returns the widest angle, in whole degrees, that the board reaches
	// in the following 12 frames.
	auto 最大角度 = [&](Id 触发类型 = {}) {
		释放器.报告被动技能视觉触发(甲, 触发类型);
		double 最大 = 0;
		for (int 帧 = 0; 帧 < 12; 帧++) {
			过一帧();
			最大 = std::max(最大, 小板(0).rotation() * 180 / std::numbers::pi);
		}
		return std::lround(最大);
	};
	// Triggers in quick succession add 2 degrees each, from 4 up to a limit of 12.
	for (int 角度 : {4, 6, 8, 10, 12, 12}) EXPECT_EQ(最大角度(), 角度);
	EXPECT_EQ(震动次数, 6);
	tree.step(0.7);
	EXPECT_EQ(小板(0).rotation(), 0);
	EXPECT_EQ(小板(0).scale(), Vec2(1, 1));
	// After the rest the angle starts at 4 again. This kind of trigger shakes the board but not
	// the phone.
	EXPECT_EQ(最大角度("周期恢复"), 4);
	EXPECT_EQ(震动次数, 6) << "it comes again and again";
	EXPECT_EQ(小板(1).rotation(), 0);
}

// --- The panel

TEST_F(Boards, a_panel_comes_and_goes_with_its_hero) {
	LogCapture log;
	EXPECT_TRUE(面板.visible() && !游侠面板.visible());
	EXPECT_EQ(面板.screen_rect(), (Rect{{8, 684}, {344, 80}}));
	auto& 游侠 = 放上英雄("ranger_1", -100);
	// Without her caster the panel still comes, and a tap on it must do nothing.
	游侠.child("SkillCaster")->free_now();
	tree.step(1.1);
	// She gets the row above his: 684 - 80 - 4 = 600, which leaves a gap of 4 px.
	EXPECT_EQ(游侠面板.screen_rect(), (Rect{{8, 600}, {344, 80}}));
	点(第<技能板>(0, 游侠面板));
	游侠.free_now();
	学会("斩");
	tree.press(中间(板(0)));
	// The hero vanishes while a finger rests on his board. The release that follows must not reach
	// for him.
	英雄.free_now();
	tree.release();
	tree.step(1.1);
	EXPECT_FALSE(面板.visible() || 游侠面板.visible());
	EXPECT_TRUE(log.lines().empty());
}

TEST_F(Boards, panels_leave_for_the_backpack_and_for_popups) {
	auto& 背包 = *窗.first<背包面板节点>();
	auto& 弹窗 = 换上弹窗();
	auto 离开 = [&] {
		tree.step(1);
		// A panel is opaque exactly when it is in its place, and wholly transparent when it has
		// left.
		EXPECT_EQ(面板.tint.a, 面板.shift().x == 0);
		return -面板.shift().x;
	};
	点(*背包.背包主格子);
	// Its right edge is at 8 + 344 = 352, so moving 360 px to the left takes it off the screen.
	EXPECT_EQ(离开(), 360);
	弹窗.set_visible(true);
	// The popup is still open, so closing the backpack alone doesn't bring the panel back. Both
	// must be gone.
	点(*背包.关闭按钮);
	EXPECT_EQ(离开(), 360);
	弹窗.关上();
	EXPECT_EQ(离开(), 0);
	点(*背包.背包主格子);
	离开();
	点(*背包.关闭按钮);
	// The time for returning is 0.8 s after the backpack is closed, and 0 again once the panel is
	// back.
	EXPECT_EQ(面板.获取收回时长(), 0.8);
	EXPECT_EQ(离开(), 0);
	EXPECT_EQ(面板.获取收回时长(), 0);
}

TEST_F(Boards, taps_at_skills_that_make_room_for_a_popup_cast_nothing) {
	学会("斩");
	学会("甲", 被动({{"面向玩家描述", "一"}}));
	const Vec2 这里 = 中间(板(0));
	auto& 弹窗 = 换上弹窗();
	点(小板(0));
	EXPECT_EQ(说明(), "一");
	tree.press(这里);
	// Opens under a finger that is already down. The press must be forgotten, so neither the long
	// hold nor the release has an effect.
	弹窗.set_visible(true);
	过一帧();
	EXPECT_EQ(说明(), "");
	tree.step(0.4);
	tree.release();
	弹窗.关上();
	过一帧();
	tree.hasty = true;
	// The player goes on tapping after he has closed the popup. Boards that slide in under his finger must ignore these
	// taps.
	for (int 次 = 0; 次 < 12; 次++) 点(板(0));
	tree.step(1);
	弹窗.set_visible(true);
	for (int 次 = 0; 次 < 20; 次++) 点(板(0));
	EXPECT_EQ(新施放(), 0);
	弹窗.关上();
	// Left alone for 0.6 s, the panel is back in its place and a tap counts again.
	tree.step(0.6);
	点(板(0));
	EXPECT_EQ(新施放(), 1);
}

TEST_F(Boards, a_panel_that_rises_above_the_backpack_lies_low_in_a_pause) {
	面板.背包展开行为 = 背包展开方式::上移;
	面板.设置背包展开状态(true);
	tree.step(1.4);
	// The rise starts with a delay, and after 1.4 s the panel hasn't moved yet.
	EXPECT_EQ(面板.shift().y, 0);
	double 最高 = 0;
	for (int 帧 = 0; 帧 < 60; 帧++) {
		过一帧();
		最高 = std::min(最高, 面板.shift().y);
	}
	// It swings 8 px beyond its goal and comes to rest at -180.
	EXPECT_NEAR(最高, -188, 0.5);
	EXPECT_EQ(面板.shift().y, -180);
	tree.pause();
	tree.step(1);
	EXPECT_EQ(面板.shift().y, 0);
	// In a pause the order to rise is ignored. It isn't made up for when the pause ends, either.
	面板.设置背包展开状态(true);
	tree.step(3);
	EXPECT_EQ(面板.shift().y, 0);
	tree.pause(false);
	tree.step(3);
	EXPECT_EQ(面板.shift().y, 0);
}

/*
 * Checks small parts of the interface one at a time: button and panel animations, the curtain, the
 * settings, jumping letters, endless movements, the arrow and the scrolling list. A test builds a
 * tree or loads a scene, steps the time by fractions of a second and compares tint, rotation,
 * shift, text or visibility. Several tests pause the tree first, because these parts have to work
 * while the game stands still. Some also stop a movement or free its node, and then expect the
 * original state again.
 */
#include "code/核心/game.h"
#include "engine/time/animation_player.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/range.h"
#include "objects/screen/试验/试验卡牌.h"
#include "objects/组件/通用/scroll_container_滑动块.h"
#include "objects/组件/通用/动效.h"
#include "objects/组件/通用/文本跳动节点.h"
#include "objects/组件/通用/晃动节点.h"
#include "objects/组件/通用/浮动节点.h"
#include "objects/组件/通用/浮现节点.h"
#include "objects/组件/通用/箭头.h"
#include "objects/组件/通用/设置界面.h"
#include "objects/组件/通用/遮罩.h"
#include "objects/组件/通用/面板开关.h"
#include "objects/组件/通用/顺序跳字效果.h"
#include "tests/kit.h"

namespace {
constexpr double 度 = std::numbers::pi / 180;

TEST(动效, a_pressed_button_tips_over_and_springs_back_in_a_pause_too) {
	TestTree tree;
	auto& 按钮 = tree.root().make_child<Control>("按钮");
	tree.pause();
	动效::摇晃(按钮);
	tree.step(0.14);
	EXPECT_NEAR(按钮.rotation(), 8 * 度, 1 * 度);
	动效::摇晃(按钮); // restarts the shaking
	// A restart begins from 0, so the angles of quick presses don't add up.
	EXPECT_EQ(按钮.rotation(), 0);
	tree.step(0.14);
	EXPECT_NEAR(按钮.rotation(), 8 * 度, 1 * 度);
	tree.step(0.25);
	EXPECT_EQ(按钮.rotation(), 0);
}

TEST(动效, a_panel_comes_and_goes_with_its_clips_and_without_any) {
	TestTree tree;
	tree.pause();
	auto& 面板 = tree.root().make_child<Control>("面板");
	// Lets the panel's clips play although the tree is paused.
	面板.set_pause_mode(PauseMode::AlwaysRuns);
	面板.set_visible(false);
	动效::开合(面板, nullptr, "打开", true);
	EXPECT_TRUE(面板.visible());
	动效::开合(面板, nullptr, "关闭", false);
	EXPECT_FALSE(面板.visible());

	auto& 动画 = 面板.make_child<AnimationPlayer>("动画");
	for (auto [打开, 关闭] :
	     {std::pair<Id, Id>("动画/面板/弹出", "动画/面板/收起"), {"动画/面板/滑入", "动画/面板/滑出"}}) {
		动画.set_clip("打开", tree.resources().load<AnimationClip>(打开));
		动画.set_clip("关闭", tree.resources().load<AnimationClip>(关闭));
		动效::开合(面板, &动画, "打开", true);
		EXPECT_TRUE(面板.visible());
		EXPECT_EQ(面板.tint.a, 0);
		tree.step(0.3);
		EXPECT_EQ(面板.tint.a, 1);
		// A closing panel stays visible until its clip has ended, here between 0.1 s and 0.2 s.
		// Hiding it at once would cut the clip off.
		动效::开合(面板, &动画, "关闭", false);
		tree.step(0.1);
		EXPECT_TRUE(面板.visible());
		tree.step(0.1);
		EXPECT_FALSE(面板.visible());
		// The last argument skips the clip but must still leave its final values: full tint,
		// normal scale and no shift.
		动效::开合(面板, &动画, "打开", true, true);
		EXPECT_TRUE(面板.visible() && 面板.tint.a == 1 && 面板.scale() == Vec2(1, 1) && 面板.shift() == Vec2());
		动效::开合(面板, &动画, "关闭", false, true);
		EXPECT_FALSE(面板.visible());
	}
}

TEST(遮罩, fades_to_its_own_tint_and_hides_only_when_it_is_clear) {
	TestTree tree;
	tree.pause();
	// The tint is set before the node enters the tree, and the curtain takes it as the strength to
	// which it fades in: 0.5, not 1.
	auto made = std::make_unique<遮罩>();
	made->tint.a = 0.5;
	auto& 幕 = tree.root().add(std::move(made));
	EXPECT_FALSE(幕.visible());
	幕.淡入();
	EXPECT_EQ(幕.tint.a, 0);
	tree.step(0.25);
	EXPECT_EQ(幕.tint.a, 0.5);
	幕.淡出();
	tree.step(0.2);
	EXPECT_TRUE(幕.visible());
	幕.淡入(); // interrupts the fade-out, which must then no longer hide the curtain
	// Longer than a whole fade-out, so one that was still at work would have hidden the curtain by
	// now.
	tree.step(0.4);
	EXPECT_TRUE(幕.visible() && 幕.tint.a == 0.5);
	幕.淡出();
	tree.step(0.35);
	EXPECT_FALSE(幕.visible());
}

// --- Settings

class 设置 : public testing::Test {
protected:
	设置() {
		tree.change_scene("objects/screen/main_screen");
		tree.step(0.1);
	}
	template <class T> T& 找(std::string_view 路径) { return *tree.current_scene()->find<T>(路径); }
	设置界面& 界面() { return 找<设置界面>("界面/设置界面"); }
	面板开关& 开关() { return 找<面板开关>("界面/右上角/设置节点"); }

	TestTree tree;
	// As a member with an initialiser, this exists before the constructor's body loads the main
	// screen.
	Game& game = tree.root().make_child<Game>("Game");
};

TEST_F(设置, open_by_their_button_and_close_in_every_way) {
	EXPECT_FALSE(界面().visible());
	tree.pause();
	auto 打开 = [&] {
		tree.tap(开关().screen_rect().center());
		tree.step(0.4);
		EXPECT_TRUE(界面().visible() && 界面().背景遮罩->visible() && 开关().是否已打开面板());
		EXPECT_TRUE(开关().打开图标->visible() && !开关().关闭图标->visible());
	};
	auto 已关闭 = [&] {
		tree.step(0.4);
		return !界面().visible() && !界面().背景遮罩->visible() && !开关().是否已打开面板();
	};
	打开();
	tree.tap(界面().设置面板->screen_rect().position + Vec2{20, 20}); // a tap on the panel's frame doesn't close it
	EXPECT_FALSE(已关闭());
	tree.tap({180, 770}); // a tap outside the panel closes it
	EXPECT_TRUE(已关闭());
	打开();
	tree.tap(界面().继续游戏按钮->screen_rect().center());
	EXPECT_TRUE(已关闭());
	打开();
	界面().返回主菜单按钮->press(); // only closes the panel, because the player is already in the main menu
	EXPECT_TRUE(已关闭());
}

TEST_F(设置, show_what_the_game_holds_and_tell_it_what_the_player_chooses) {
	int 次数 = 0;
	game.设置配置变化.connect(game, [&](const 设置配置&) { 次数++; });
	game.设置音乐音量(0.25);
	game.设置震动开关(false);
	EXPECT_DOUBLE_EQ(界面().音乐滑条->value(), 0.25);
	EXPECT_FALSE(界面().震动按钮->on());
	// Two settings changed, two signals: when the controls show a new value, they must not send it
	// back to the game as another change.
	EXPECT_EQ(次数, 2);

	开关().设置面板打开状态(true);
	tree.step(0.4);
	tree.tap(界面().自动倍速按钮->screen_rect().center());
	Rect 滑条 = 界面().音效滑条->screen_rect();
	tree.drag({滑条.end().x - 10, 滑条.center().y}, {滑条.position.x, 滑条.center().y});
	EXPECT_FALSE(game.获取设置配置().自动倍速启用);
	EXPECT_EQ(game.获取设置配置().音效音量, 0);
	EXPECT_DOUBLE_EQ(game.获取设置配置().音乐音量, 0.25);
}

// --- Letters that jump

TEST(顺序跳字效果, letters_jump_in_turn_and_begin_again_after_a_rest) {
	auto effect = make_resource<顺序跳字效果>();
	TagParameters parameters("count=3 amp=10 dur=0.2 interval=0.1 pause=0.4 start=5");
	struct Case {
		int index;
		double time, height;
	};
	// The letters jump again every 0.8 s: after two intervals of 0.1 s, a jump of 0.2 s and a pause of 0.4 s.
	for (auto [index, time, height] : {Case{0, 5.1, 10},
	                                   {1, 5.1, 0},
	                                   {1, 5.2, 10},
	                                   {2, 5.25, std::sqrt(50)},
	                                   {0, 5.3, 0},
	                                   {0, 5.9, 10},
	                                   {0, 4, 0}}) {
		// Letter 0 is at its top at 5.1 s, halfway through its jump, and again at 5.9 s, one round
		// of 0.8 s later. Letter 2 starts at 5.2 s, so at 5.25 s it is a quarter through a sine
		// arc: 10 * sin 45° = √50. At 4 s, before the start, nothing moves.
		TaggedGlyph glyph{.index = index, .time = time};
		effect->change(glyph, parameters);
		EXPECT_NEAR(glyph.offset.y, -height, 1e-6) << index << " at " << time;
		EXPECT_EQ(glyph.offset.x, 0);
	}
}

TEST(文本跳动节点, wraps_what_the_label_says_and_gives_it_back) {
	TestTree tree;
	auto& 标签 = tree.root().make_child<Label>("标签");
	标签.set_text("一二");
	auto& 跳动 = 标签.make_child<文本跳动节点>("跳动");
	tree.step(0.02);
	EXPECT_TRUE(标签.text().starts_with("[seqjump count=2 amp=5.000 dur=0.180 interval=0.180 pause=0.120 start="));
	EXPECT_TRUE(标签.text().ends_with(" dir_x=0.000 dir_y=-1.000]一二[/seqjump]"));
	EXPECT_EQ(标签.character_count(), 2);

	struct 例 {
		std::string 文本;
		bool 保留标记;
		std::string 开头;
	};
	for (auto& [文本, 保留, 开头] : {例{"一[b]二", true, "[seqjump count=2 "},
	                                 {"一[lb]二", true, "[seqjump count=3 "},
	                                 {"一[二", true, "[seqjump count=3 "},
	                                 {"一[b]二", false, "[seqjump count=5 "},
	                                 {"", true, "[seqjump count=1 "}}) {
		跳动.保留原文本BBCode = 保留;
		// The count is the number of characters on the screen: "[b]" adds none, "[lb]" shows one
		// bracket, and a bracket that opens no tag counts as itself. If markup isn't kept, the
		// three characters of the tag count too, which gives 5. An empty text still gives 1.
		跳动.设置文本(文本);
		EXPECT_TRUE(标签.text().starts_with(开头)) << 标签.text();
	}

	// A new height doesn't restart the wave.
	auto 开始时刻 = [&] { return 标签.text().substr(标签.text().find("start="), 14); };
	auto 原时刻 = 开始时刻();
	tree.step(0.5);
	跳动.跳动幅度 = 9;
	跳动.应用设置();
	EXPECT_NE(标签.text().find("amp=9.000"), std::string::npos);
	EXPECT_EQ(开始时刻(), 原时刻);
	// The direction is brought to length 1: {3, 4} / 5 = {0.6, 0.8}. A zero vector has no
	// direction and is replaced by upwards.
	for (auto [方向, 写作] :
	     {std::pair{Vec2{3, 4}, " dir_x=0.600 dir_y=0.800]"}, {Vec2{}, " dir_x=0.000 dir_y=-1.000]"}}) {
		跳动.跳动方向 = 方向;
		跳动.应用设置();
		EXPECT_NE(标签.text().find(写作), std::string::npos) << 标签.text();
	}

	// Text from elsewhere is noticed and wrapped, and it begins a new wave. When the node goes, it
	// gives back this text, not the first one, and the label's earlier markup setting.
	标签.set_text("别人写的");
	tree.step(0.1);
	EXPECT_TRUE(标签.text().starts_with("[seqjump count=4 "));
	EXPECT_NE(开始时刻(), 原时刻);
	跳动.free_now();
	EXPECT_EQ(标签.text(), "别人写的");
	EXPECT_FALSE(标签.markup());

	标签.set_markup(true);
	auto& 新的 = 标签.make_child<文本跳动节点>("跳动");
	新的.设置文本("[b]一[/b]"); // the text is set before the effect has started by itself
	新的.free_now();
	EXPECT_EQ(标签.text(), "[b]一[/b]");
	EXPECT_TRUE(标签.markup());
}

// --- Endless movements

TEST(循环动效, turn_bob_and_fade_around_what_they_found) {
	TestTree tree({0.0, 0.0});
	auto& 节点 = tree.root().make_child<Control>("节点");
	// Start values other than 0 show that the movements swing around what they find and return to
	// it.
	节点.set_rotation(0.5);
	节点.set_shift({3, 4});
	auto& 晃动 = 节点.make_child<晃动节点>("晃动");
	auto& 浮动 = 节点.make_child<浮动节点>("浮动");
	auto& 浮现 = 节点.make_child<浮现节点>("浮现");
	int 开始 = 0, 停止 = 0;
	浮动.动效开始.connect(节点, [&] { 开始++; });
	浮动.动效停止.connect(节点, [&] { 停止++; });
	tree.pause(); // these movements go on in a pause
	tree.step(1.0 / 60);
	EXPECT_NEAR(节点.rotation(), 0.5 + 6 * 度, 1e-3); // the swing starts at one of its ends
	tree.step(0.22);
	EXPECT_NEAR(节点.rotation(), 0.5 - 6 * 度, 0.01);
	tree.step(0.58);
	EXPECT_NEAR(节点.shift().y, 4 - 6, 0.05);
	EXPECT_NEAR(节点.tint.a, 0.35, 0.01);
	tree.step(0.8);
	EXPECT_NEAR(节点.shift().y, 4 + 6, 0.05);

	浮动.停止浮动();
	晃动.停止晃动();
	浮现.停止浮现();
	EXPECT_EQ(节点.shift(), Vec2(3, 4));
	EXPECT_EQ(节点.rotation(), 0.5);
	EXPECT_EQ(节点.tint.a, 1);
	浮动.浮动幅度 = 0; // with a height of 0, the movement doesn't start
	浮动.开始浮动();
	tree.step(1);
	EXPECT_EQ(节点.shift(), Vec2(3, 4));
	// The attempt with a height of 0 sent no signal. The first start was counted although the
	// signals were connected after the node had been added, so it doesn't happen during the
	// adding.
	EXPECT_EQ(开始, 1);
	EXPECT_EQ(停止, 1);
}

// --- Cards and lists

TEST(箭头, points_at_the_chosen_card_and_follows_it) {
	TestTree tree;
	auto& 场景 = tree.add_scene("试验/界面/动效");
	tree.step(0.1);
	auto& 指针 = *场景.find<箭头>("界面/箭头");
	auto 卡牌 = [&](std::string_view 名) -> 试验卡牌& {
		return *场景.find<试验卡牌>("界面/卡牌主容器/" + std::string(名));
	};
	// The arrow's centre must be within 1 px of the card's middle line and below the card's lower
	// edge.
	auto 在下方 = [&](Control& 牌) {
		Vec2 离 = 指针.rect().center() - 牌.screen_rect().center();
		return std::abs(离.x) < 1 && 离.y > 牌.size().y / 2;
	};
	EXPECT_FALSE(指针.visible());
	tree.tap(卡牌("一").screen_rect().center());
	tree.step(0.5);
	EXPECT_TRUE(指针.visible() && 指针.tint.a == 1 && 在下方(卡牌("一")));
	tree.tap(卡牌("三").screen_rect().center());
	EXPECT_LT(指针.shift().x, -100); // the arrow is still moving to the card
	tree.step(0.5);
	EXPECT_TRUE(在下方(卡牌("三")));
	场景.find<Control>("界面/卡牌主容器")->set_shift({-40, 0});
	tree.step(0.05);
	EXPECT_TRUE(在下方(卡牌("三")));
	卡牌("一").item_changed(false); // a card that isn't chosen changes, so the arrow stays
	tree.step(0.3);
	EXPECT_TRUE(指针.visible());
	卡牌("三").item_changed(false);
	tree.step(0.3);
	EXPECT_FALSE(指针.visible());
}

// A card with a long text. A tap presses the card, and a drag scrolls the text.
TEST(scroll_container_滑动块, leaves_taps_to_its_card_and_scrolls_under_a_dragged_item) {
	TestTree tree;
	auto& 卡牌 = tree.root().make_child<Button>("卡牌");
	卡牌.set_place({{0, 0}, {200, 200}});
	int 点击 = 0;
	卡牌.pressed.connect(卡牌, [&] { 点击++; });
	auto& 列表 = 卡牌.make_child<scroll_container_滑动块>("列表");
	列表.set_anchor(Anchor::Full);
	列表.pointer_mode = PointerMode::Pass;
	列表.make_child<Control>("文").set_minimum({0, 1000});
	tree.tap({100, 100});
	EXPECT_EQ(点击, 1);
	tree.drag({100, 150}, {100, 50});
	EXPECT_EQ(点击, 1);
	EXPECT_GT(列表.offset(), 50);

	// Ends any scrolling left over from the drag, so that the offset stays at 500.
	列表.stop();
	列表.set_offset(500);
	列表.开始物品拖拽底部自动滚动({100, 195}); // does nothing, because this scrolling isn't switched on
	tree.step(0.5);
	EXPECT_EQ(列表.offset(), 500);
	列表.启用物品拖拽边缘自动滚动 = true;
	列表.开始物品拖拽底部自动滚动({100, 195});
	tree.step(0.5);
	// At 5 px from the lower edge, the list moves by 90 in 0.5 s, or 180 px per second: 500 + 90 =
	// 590. Near the upper edge, 1 s takes back 180, which gives 410. In the middle it stands
	// still.
	EXPECT_NEAR(列表.offset(), 590, 4);
	列表.更新物品拖拽底部自动滚动({100, 10});
	tree.step(1);
	EXPECT_NEAR(列表.offset(), 410, 4);
	列表.更新物品拖拽底部自动滚动({100, 100});
	tree.step(0.5);
	列表.结束物品拖拽底部自动滚动();
	EXPECT_NEAR(列表.offset(), 410, 4);
}
}

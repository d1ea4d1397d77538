/*
 * Checks numbers that roll to a new value, currency counters that shake on large incomes, and the
 * toast for messages. Each test builds a small tree, adds the global nodes that feed the panels,
 * changes a value or sends a message, and then steps the time to look at text, colour, rotation or
 * visibility in between. Many checks fall in the middle of an animation, so the step lengths
 * belong to what is tested.
 */
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "engine/time/animation_player.h"
#include "engine/ui/label.h"
#include "objects/组件/通用/rolling_label.h"
#include "objects/组件/通用/消息提醒面板.h"
#include "objects/组件/通用/渡鸦铜币面板.h"
#include "objects/组件/通用/金币面板.h"
#include "tests/kit.h"

TEST(RollingLabel, rolls_from_the_number_that_is_shown) {
	TestTree tree;
	auto label = std::make_unique<RollingLabel>();
	// Set before the label enters the tree, so that 100 counts as already shown and the update to
	// 100 causes no effect.
	label->set_text("100");
	auto& 数 = tree.root().add(std::move(label));
	数.update_value(100);
	EXPECT_EQ(数.tint, Color());
	数.update_value(40);
	EXPECT_EQ(数.tint, 数.color_down);
	EXPECT_EQ(数.scale(), (Vec2{1.2, 1.2}));
	tree.step(0.1);
	// From 100 to 40 the halfway point is 70, so more than half of the way is done after 0.1 s.
	int 途中 = std::stoi(数.text());
	EXPECT_GT(途中, 40);
	EXPECT_LT(途中, 70); // the number changes quickly at first
	// The roll turns round in the middle. It has to go on from the visible number, not jump to 40
	// first.
	数.update_value(90);
	EXPECT_EQ(数.tint, 数.color_up);
	tree.step(Tree::fixed_step);
	EXPECT_GE(std::stoi(数.text()), 途中);
	tree.step(0.55);
	EXPECT_EQ(数.text(), "90");
	EXPECT_EQ(数.scale(), (Vec2{1, 1}));
	// The colour fades back later than the number and the size, which were done above.
	tree.step(0.2);
	EXPECT_EQ(数.tint, Color());

	数.update_value(5);
	// Breaks off the roll to 5 and makes 7 the shown number, so the update to 7 finds no
	// difference.
	数.同步显示数值(7);
	数.update_value(7);
	tree.step(0.1);
	EXPECT_EQ(数.text(), "7");
	EXPECT_EQ(数.tint, Color());
	EXPECT_EQ(数.scale(), (Vec2{1, 1}));
}

// --- Counters

namespace {
double 最大摆幅(TestTree& tree, const Control& 面板, double 秒) {
	double 最大 = 0;
	// Looks at each frame, since the peak of a swing may lie between two longer steps. Only
	// positive angles count, and 0 s takes no step at all.
	for (int 帧 = 0; 帧 < 秒 * 60; 帧++) {
		tree.step(Tree::fixed_step);
		最大 = std::max(最大, 面板.rotation());
	}
	return 最大 * 180 / std::numbers::pi;
}
}

TEST(金币面板, shakes_when_much_comes_in_within_a_short_time) {
	// 3 + 3 within 0.5 s makes 6 and shakes by 4.4 degrees; 1.2 s apart they don't add up. A loss
	// causes no swing.
	struct Case {
		std::vector<std::int64_t> 收入;
		double 间隔, 摆幅;
	};
	for (auto& [收入, 间隔, 摆幅] : {Case{{3, 3}, 0.5, 4.4},
	                                 {{3, 3}, 1.2, 0},
	                                 // These incomes count together: each comes within 1 s of the one before it.
	                                 {{2, 2, 2}, 0.8, 4.4},
	                                 {{100}, 0, 12},
	                                 {{-10}, 0, 0}}) {
		TestTree tree;
		auto& 全局 = tree.root().make_child<GlobalData>("GlobalData");
		// The coins are there before the panel, so the first 20 are shown at once and don't count
		// as income.
		全局.set_coin(20);
		auto& 面板 = tree.add_scene<金币面板>("objects/组件/金币面板");
		EXPECT_EQ(面板.coin_label->text(), "20");
		tree.pause(); // counters run even in a pause
		double 最大 = 0;
		for (auto 数量 : 收入) {
			全局.set_coin(全局.coin() + 数量);
			最大 = std::max(最大, 最大摆幅(tree, 面板, 间隔));
		}
		// Gives the last shake time to die down and the number time to arrive, as the checks below
		// expect.
		最大 = std::max(最大, 最大摆幅(tree, 面板, 0.6));
		EXPECT_NEAR(最大, 摆幅, 0.05 + 摆幅 * 0.03);
		EXPECT_NEAR(面板.rotation(), 0, 1e-9);
		EXPECT_EQ(面板.coin_label->text(), std::to_string(全局.coin()));
	}
}

TEST(渡鸦铜币面板, follows_one_currency_of_one_source) {
	TestTree tree;
	tree.root().make_child<Game>("Game");
	auto& 统计 = tree.root().make_child<Global_stats>("Global_stats");
	auto 放置 = [&](Id 场景) -> auto& {
		auto 面板 = tree.resources().load<PackedScene>(场景)->make<渡鸦铜币面板>();
		// Set before the panel enters the tree, so its first display already uses this source.
		面板->面板数据来源 = 永久货币来源::本局收集量;
		return tree.root().add(std::move(面板));
	};
	auto& 铜币 = 放置("objects/组件/渡鸦铜币面板");
	auto& 晶石 = 放置("objects/组件/奇迹晶石面板");
	统计.本局永久货币变化(9, 2);
	tree.step(0.6);
	EXPECT_EQ(铜币.数量标签->text(), "9");
	EXPECT_EQ(晶石.数量标签->text(), "2");
	// When another run begins, the counter shows 0 without any delay, and earlier income is forgotten.
	统计.本局开始();
	EXPECT_EQ(铜币.数量标签->text(), "0");
	// The 9 from the run before must not be added to this 4, or the counter might shake.
	统计.本局永久货币变化(4, 0);
	EXPECT_EQ(最大摆幅(tree, 铜币, 0.3), 0);

	LogCapture log;
	// A change without a label is ignored silently; only the explicit synchronisation warns.
	铜币.数量标签 = nullptr;
	统计.本局永久货币变化(5, 0);
	EXPECT_TRUE(log.lines().empty());
	铜币.同步当前数量();
	EXPECT_TRUE(log.has(LogLevel::Warning, "[货币面板] 未绑定数量标签。"));
}

// --- The toast

TEST(消息提醒面板, shows_every_message_to_its_end) {
	TestTree tree;
	auto& game = tree.root().make_child<Game>("Game");
	auto& 面板 = *tree.add_scene("objects/组件/消息提醒").first<消息提醒面板>();
	auto 淡入次数 = 0;
	// Counts finished fade-ins only. Two messages in quick succession must share one.
	面板.动画->finished.connect(game, [&](Id 名称) { 淡入次数 += 名称 == "淡入"; });
	tree.pause();
	tree.step(0.1);
	EXPECT_FALSE(面板.visible());

	// The second message takes the place of the first, which is still fading in.
	game.消息提醒("一");
	tree.step(0.1);
	game.消息提醒("二");
	tree.step(0.2);
	EXPECT_EQ(面板.文本->text(), "二");
	EXPECT_EQ(淡入次数, 1);
	// 1.8 s after the second message it is on its way out, and the third has to bring the panel
	// back to full opacity.
	tree.step(1.6);
	EXPECT_EQ(面板.动画->current(), Id("淡出"));
	// The third message comes while the second one fades out.
	game.消息提醒("三");
	tree.step(0.5);
	EXPECT_TRUE(面板.visible());
	EXPECT_EQ(面板.tint.a, 1);
	EXPECT_EQ(淡入次数, 2);
	tree.step(1.6);
	EXPECT_FALSE(面板.visible());

	// The three times fall into the fade-in, the display and the fade-out. The 2 s afterwards
	// would reveal a leftover animation that shows the panel again.
	for (double 时间 : {0.1, 1.0, 1.85}) {
		game.消息提醒("四");
		tree.step(时间);
		面板.立即隐藏();
		EXPECT_FALSE(面板.visible());
		tree.step(2);
		EXPECT_FALSE(面板.visible());
	}
}

TEST(消息提醒面板, wraps_what_is_too_long_for_the_screen) {
	TestTree tree;
	auto& game = tree.root().make_child<Game>("Game");
	auto& 面板 = *tree.add_scene("objects/组件/消息提醒").first<消息提醒面板>();
	game.消息提醒("背包已满");
	tree.step(0.3);
	// Kept for the end of the test, where the panel must shrink back to it after the long
	// messages.
	double 短 = 面板.size().x;
	EXPECT_LT(短, 200);
	std::string 长消息;
	for (int i = 0; i < 40; i++) 长消息 += "长";
	game.消息提醒(长消息);
	tree.step(0.3);
	EXPECT_GT(面板.screen_rect().position.x, 0);
	EXPECT_LT(面板.screen_rect().end().x, 360);
	tree.step(4.5); // a long message stays longer
	EXPECT_EQ(面板.tint.a, 1);
	// A long message is broken into lines of about the same length.
	for (auto 消息 : {"当前系统没有可用的TapTap Android插件", "TapTap初始化参数异常，请核对ClientID与ClientToken",
	                  "[b]这一趟[/b]的东西太多了，背包里再也装不下一块石头"}) {
		game.消息提醒(消息);
		tree.step(0.3);
		auto 各行 = 面板.文本->layout().lines();
		ASSERT_EQ(各行.size(), 2) << 消息;
		// Lines of 100 and 60 would fail, as the shorter one needs at least 0.7 of the longer. The
		// count is asserted first because both lines are read by index.
		EXPECT_GT(std::min(各行[0].width, 各行[1].width), 0.7 * std::max(各行[0].width, 各行[1].width)) << 消息;
	}
	game.消息提醒("背包已满");
	tree.step(0.3);
	EXPECT_EQ(面板.size().x, 短);
}

#include "engine/time/animation_player.h"
#include "engine/ui/button.h"
#include "objects/组件/动效.h"
#include "objects/组件/遮罩.h"
#include "tests/kit.h"

namespace {
constexpr double 度 = std::numbers::pi / 180;

TEST(动效, a_pressed_button_tips_over_and_springs_back_in_a_pause_too) {
	TestTree tree;
	auto& 按钮 = tree.root().make_child<Control>("按钮");
	tree.set_paused(true);
	动效::摇晃(按钮);
	tree.step(0.14);
	EXPECT_NEAR(按钮.rotation(), 8 * 度, 1 * 度);
	动效::摇晃(按钮); // anew
	EXPECT_EQ(按钮.rotation(), 0);
	tree.step(0.14);
	EXPECT_NEAR(按钮.rotation(), 8 * 度, 1 * 度);
	tree.step(0.25);
	EXPECT_EQ(按钮.rotation(), 0);
}

TEST(动效, content_sinks_with_the_button_that_is_held) {
	TestTree tree;
	auto& 按钮 = tree.root().make_child<Button>("按钮");
	按钮.set_place({{0, 0}, {100, 50}});
	auto& 内容 = 按钮.make_child<Control>("内容");
	动效::随按下偏移(按钮, 内容, 10);
	tree.press({50, 25});
	tree.step(0.1);
	EXPECT_EQ(内容.shift(), Vec2(0, 10));
	tree.release();
	tree.step(0.1);
	EXPECT_EQ(内容.shift(), Vec2());
}

TEST(动效, a_panel_comes_and_goes_with_its_clips_and_without_any) {
	TestTree tree;
	tree.set_paused(true);
	auto& 面板 = tree.root().make_child<Control>("面板");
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
		动效::开合(面板, &动画, "关闭", false);
		tree.step(0.1);
		EXPECT_TRUE(面板.visible());
		tree.step(0.1);
		EXPECT_FALSE(面板.visible());
		动效::开合(面板, &动画, "打开", true, true);
		EXPECT_TRUE(面板.visible() && 面板.tint.a == 1 && 面板.scale() == Vec2(1, 1) && 面板.shift() == Vec2());
		动效::开合(面板, &动画, "关闭", false, true);
		EXPECT_FALSE(面板.visible());
	}
}

TEST(遮罩, fades_to_its_own_tint_and_hides_only_when_it_is_clear) {
	TestTree tree;
	tree.set_paused(true);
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
	幕.淡入(); // the fade that it interrupts hides nothing any more
	tree.step(0.4);
	EXPECT_TRUE(幕.visible() && 幕.tint.a == 0.5);
	幕.淡出();
	tree.step(0.35);
	EXPECT_FALSE(幕.visible());
}
}

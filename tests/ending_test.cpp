/*
 * Plays the end of a run on a test tree with the real singletons, from the request for an ending
 * to the return to the camp scene. The fixture first chooses a difficulty and prepares a run, and
 * it collects the notices the game raises. The tests then move the screen on by taps and simulated
 * seconds and read its phase and labels. The rest covers a window's close button, the clock format
 * and the typewriter, which types and erases the text of its parent label.
 */
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/前台/end_screen.h"
#include "code/前台/end_typewriter_label.h"
#include "code/核心/global_stats.h"
#include "code/物品/item_dic.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "tests/kit.h"

// From the last hit of a run back to the camp.
namespace {
using 阶段 = EndScreen::展示阶段;

class 结局 : public testing::Test {
protected:
	结局() {
		add_singletons(tree.root());
		统计().战斗场景路径 = "试验/战斗/血条"; // any scene will do
		auto 难度 = singleton<Event_system>(tree.root())->获取可用难度事件配置()[0];
		EXPECT_TRUE(singleton<Event_system>(tree.root())->设置当前难度配置(难度));
		EXPECT_TRUE(singleton<SaveManager>(tree.root())->准备开始新本局(难度.get()));
		tree.change_scene(统计().战斗场景路径);
		tree.step(0.1);
		singleton<Game>(tree.root())->消息提醒.connect(画面(), [this](const std::string& 文本) {
			提醒.push_back(文本);
		});
	}
	EndScreen& 画面() { return *singleton<EndScreen>(tree.root()); }
	Global_stats& 统计() { return *singleton<Global_stats>(tree.root()); }
	static std::string 写着(const Ref<EndTypewriterLabel>& 打字机) {
		return static_cast<Label&>(*打字机->parent()).text();
	}
	std::string 结语() { return 写着(画面().结局打字机); }
	std::string 战绩() { return 写着(画面().战绩打字机); }
	void 点到(阶段 下一阶段) {
		tree.tap({180, 400});
		// The phase is checked before each step, so a tap that leaves the screen in the expected
		// phase costs no extra time. After 20 simulated seconds the loop gives up and the check
		// below fails.
		for (int 秒 = 0; 秒 < 20 && 画面().获取当前阶段() != 下一阶段; 秒++) tree.step(1);
		EXPECT_EQ(画面().获取当前阶段(), 下一阶段);
	}

	TestTree tree;
	std::vector<std::string> 提醒;
};

// Some difficulties disappear once they are won. Their endings must name the difficulties that become available
// instead.
TEST_F(结局, says_which_difficulties_open) {
	const auto 全部 = singleton<Event_system>(tree.root())->获取可用难度事件配置();
	int 说到 = 0;
	for (auto& 赢下 : 全部)
		for (auto& 打开 : 全部) {
			// A difficulty counts as opened only if the won one is its sole requirement; one that
			// needs two victories is not expected in the text.
			if (!赢下->通关后消失 || 打开->需先通关 != std::vector{赢下->难度标识}) continue;
			for (auto& 条目 : 画面().结局文本列表) {
				if (条目->适用难度标识 != 赢下->难度标识 || 条目->结局类型 != 结局状态::胜利) continue;
				EXPECT_NE(条目->文本.find("“" + 打开->难度显示名称 + "”"), std::string::npos) << 条目->文本;
				说到++;
			}
		}
	// Without a matching pair the loops would check nothing and still pass.
	EXPECT_GT(说到, 0);
}

TEST_F(结局, tells_how_the_run_went_and_leads_back_to_the_camp) {
	// With the fixture's 0.1 s this makes 3.1 s of play, shown later as 00:03. The 1.8 s between
	// victory and curtain would make it 00:04, so they must not count.
	tree.step(3);
	singleton<ItemDic>(tree.root())->设置本局出战角色({"warrior_1"});
	统计().尝试记录渡鸦铜币拾取(4);
	tree.set_speed(1.5);
	singleton<Game>(tree.root())->尝试请求进入结局(结局状态::胜利);
	// The run's reward is paid immediately. The ending's curtain comes a little later, so that the player can see his
	// victory.
	EXPECT_TRUE(singleton<本局永久货币>(tree.root())->本局永久货币是否已结算成功());
	tree.step(1.8);
	EXPECT_FALSE(tree.paused());
	EXPECT_EQ(画面().黑幕->tint.a, 0);
	// This button covers the screen, yet the tap must not reach it: the ending holds back input
	// while the game still runs and the curtain is clear.
	auto& 按钮 = tree.root().make_child<Layer>("界面").make_child<Button>("按钮");
	按钮.set_rect({{0, 0}, {360, 780}});
	int 按下 = 0;
	按钮.pressed.connect(按钮, [&] { 按下++; });
	tree.tap({180, 400});
	EXPECT_EQ(按下, 0);
	tree.step(1.2);
	EXPECT_TRUE(tree.paused());
	EXPECT_EQ(tree.speed(), 1);
	EXPECT_EQ(画面().黑幕->tint.a, 1);
	EXPECT_TRUE(tree.heard("SFX_VICTORY") == 1 && tree.heard("SFX_DEFEAT") == 0);
	tree.tap({180, 400}); // too early: the player can't go on yet
	EXPECT_EQ(画面().获取当前阶段(), 阶段::第一幕播放中);

	tree.step(5);
	ASSERT_EQ(画面().获取当前阶段(), 阶段::第一幕可继续);
	// The closing words are some of those for this difficulty, and their letters jump.
	EXPECT_TRUE(std::ranges::any_of(画面().结局文本列表, [&](auto& 条目) {
		// Texts without a difficulty are skipped, since a general one would prove nothing about
		// this run.
		return 条目->是否匹配结局(结局状态::胜利, "slime_king_trace") && !条目->适用难度标识.empty() &&
		       结语().find(条目->文本) != std::string::npos;
	})) << 结语();
	EXPECT_TRUE(结语().starts_with("[seqjump"));
	auto 在画上 = [&](Id 角色) { return dynamic_cast<CanvasNode&>(*画面().图景->first(角色)).visible(); };
	EXPECT_TRUE(在画上("warrior_1") && !在画上("ranger_1"));

	点到(阶段::统计幕可继续);
	EXPECT_EQ(战绩(), "本关游玩时长：00:03\n本关杀敌数量：0\n本局获得渡鸦铜币：4\n本局获得奇迹晶石：0");
	点到(阶段::隐藏);
	EXPECT_EQ(tree.current_scene()->scene_path(), EndScreen::DEFAULT_MAIN_SCENE_PATH);
	EXPECT_FALSE(tree.paused() || 画面().visible());
	EXPECT_EQ(提醒, std::vector<std::string>());
}

TEST_F(结局, nobody_leaves_before_the_rewards_are_saved) {
	统计().尝试记录渡鸦铜币拾取(4);
	{
		// The disk stays full until this block ends, so the first saving and the retry both fail,
		// while the last tap comes after it and can succeed.
		FullDisk 磁盘(tree);
		singleton<Game>(tree.root())->尝试请求进入结局(结局状态::死亡);
		tree.step(8);
		点到(阶段::统计幕可继续);
		EXPECT_TRUE(战绩().ends_with("\n奖励存档失败，点击屏幕重试")) << 战绩();
		点到(阶段::统计幕可继续);
		EXPECT_EQ(提醒, std::vector<std::string>{"奖励存档仍然失败，请再次点击重试"});
	}
	画面().返回场景路径 = "没有的场景"; // this scene doesn't exist, so the game opens the usual one
	点到(阶段::隐藏);
	EXPECT_EQ(tree.current_scene()->scene_path(), EndScreen::DEFAULT_MAIN_SCENE_PATH);
}

TEST(SecondWindow, can_be_closed) {
	TestTree tree;
	auto& scene = tree.add_scene("objects/screen/已经打开");
	tree.step(0.1);
	tree.tap(scene.find<Button>("界面/面板/列/关闭按钮")->screen_rect().center());
	EXPECT_TRUE(tree.quit_requested());
}

TEST(EndScreen, shows_times_as_a_clock_does) {
	// Fractions are cut off, negative times count as zero and hours don't wrap after a day. 3725 s
	// is 3600 + 2 * 60 + 5, thus 01:02:05.
	for (auto [秒数, 文本] :
	     {std::pair(59.9, "00:59"), {3725, "01:02:05"}, {3600, "01:00:00"}, {-1, "00:00"}, {360000, "100:00:00"}})
		EXPECT_EQ(EndScreen::时长文本(秒数), 文本);
}

// --- The typewriter

class 打字机测试 : public testing::Test {
protected:
	打字机测试() {
		标签.make_child<EndTypewriterLabel>("打字机");
		打字机().打字完成.connect(标签, [this] { 打完++; });
		打字机().收尾完成.connect(标签, [this] { 擦完++; });
		// The typewriter must keep the player's time, whatever the pause and the game speed are.
		tree.pause();
		tree.set_speed(1.5);
	}
	EndTypewriterLabel& 打字机() { return *标签.child<EndTypewriterLabel>("打字机"); }
	TestTree tree;
	Label& 标签 = tree.root().make_child<Label>("标签");
	int 打完 = 0, 擦完 = 0;
};

TEST_F(打字机测试, types_letter_by_letter_in_the_players_time_and_lets_them_jump) {
	打字机().播放打字机("[b]字", 0.1, true, 1);
	EXPECT_EQ(标签.visible_characters, 0);
	tree.step(0.05);
	EXPECT_EQ(标签.visible_characters, 1);
	tree.step(0.1);
	EXPECT_EQ(标签.visible_characters, 2); // tags count as letters while they are typed
	tree.step(0.3);
	EXPECT_EQ(打完, 1);
	EXPECT_EQ(标签.text(), "[b]字");
	EXPECT_EQ(标签.visible_characters, -1);
	tree.step(1.05);
	EXPECT_TRUE(标签.text().starts_with("[seqjump count=1 ")) << 标签.text();
	EXPECT_EQ(标签.character_count(), 1);

	// Erasing first goes back to the text without the jump tag. That has 4 characters, and one is
	// gone after 0.05 s, which leaves 3.
	打字机().播放倒序收尾(0.1);
	tree.step(0.05);
	EXPECT_EQ(标签.text(), "[b]字");
	EXPECT_EQ(标签.visible_characters, 3);
	tree.step(0.45);
	EXPECT_EQ(标签.text(), "");
	EXPECT_EQ(擦完, 1);
}

TEST_F(打字机测试, a_text_that_another_one_follows_never_ends) {
	打字机().播放打字机("一二三", 0.1);
	tree.step(0.2);
	打字机().播放打字机("四五", 0.1);
	tree.step(0.05);
	EXPECT_EQ(标签.text(), "四五");
	EXPECT_EQ(标签.visible_characters, 1);
	tree.step(1);
	// The first text was replaced before its end, so only the second one reports completion.
	EXPECT_EQ(打完, 1);
	打字机().播放倒序收尾(0.1);
	打字机().取消播放并清空();
	tree.step(1);
	EXPECT_EQ(标签.text(), "");
	EXPECT_EQ(擦完, 0);
	// An empty text still reports completion, so whoever waits for the signal can go on.
	打字机().播放打字机("", 0);
	tree.step(0.1);
	EXPECT_EQ(打完, 2);
}
}

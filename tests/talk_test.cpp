/*
 * Moves time on in small steps and reads the labels, to check when a text appears, how long it
 * stays and what cuts it off. The greeting tests need only Game and one label, the camp tests load
 * the main screen and tap its nodes by path, and the blessing tests build on Panels with a fight
 * that is already going on. The waits run from an event such as entering a page or the last tap,
 * so an extra step in the middle of a test shifts all that follows.
 */
#include "code/前台/end_screen.h"
#include "code/吉祥物/吉祥物对话框.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/skill_data.h"
#include "code/物品/equip_node.h"
#include "code/物品/relic_resource.h"
#include "code/玩家数据/player_data.h"
#include "engine/ui/label.h"
#include "engine/ui/range.h"
#include "tests/panels.h"

// Who talks to the player: heroes before a fight, the camp's banter and its mascot, and the saint.
namespace {
// Returns the visible text, or "" if nobody speaks. A ! at the end means that the letters jump.
std::string 读(const Label& 标签) {
	if (!标签.visible_in_tree()) return "";
	const std::string& 文本 = 标签.text();
	if (!文本.starts_with("[seqjump")) return 文本;
	// Takes what lies between the end of the opening tag and the last closing tag. The result is
	// the whole text, even while only some of its letters have been typed.
	const auto 开头 = 文本.find(']') + 1;
	return 文本.substr(开头, 文本.rfind("[/") - 开头) + "!";
}

// --- Greetings

class 寒暄 : public testing::Test {
protected:
	TestTree tree;
	Game& game = tree.root().make_child<Game>("Game");
	Label& 标签 = tree.add_scene<Label>("objects/组件/全局视频窗");
};

TEST_F(寒暄, is_typed_and_stays_for_a_while_also_in_a_pause_and_when_the_game_runs_faster) {
	// Pause and speed are set first, since the times below have to hold in spite of both.
	tree.pause();
	tree.set_speed(1.5);
	game.播放寒暄文本("借过。");
	tree.step(0.2); // long enough for the text to fade in
	EXPECT_EQ(标签.tint.a, 1);
	EXPECT_EQ(读(标签), "借过。");
	EXPECT_EQ(标签.visible_characters, 1);
	tree.step(0.5);
	// -1 means that all letters are shown: the three of them are typed within 0.7 s. They jump by
	// 1.7 s, and the text is still opaque at 2.7 s and gone at 3.2 s.
	EXPECT_EQ(标签.visible_characters, -1);
	tree.step(1);
	EXPECT_EQ(读(标签), "借过。!");
	tree.step(1);
	EXPECT_EQ(标签.tint.a, 1);
	tree.step(0.5);
	EXPECT_EQ(读(标签), "");
}

TEST_F(寒暄, gives_way_to_the_next_one_but_not_to_blanks) {
	game.播放寒暄文本("一");
	tree.step(0.5);
	game.请求播放寒暄文本("  ");
	EXPECT_EQ(读(标签), "一");
	game.播放寒暄文本("二");
	// The new text starts out transparent and fades in anew instead of taking over the brightness
	// of the old one.
	EXPECT_EQ(标签.tint.a, 0);
	tree.step(2.6); // by now the first text would have disappeared, but the second one has restarted the time
	EXPECT_EQ(读(标签), "二!");
	tree.step(0.6);
	EXPECT_EQ(读(标签), "");
}

// --- The camp

class 营地闲话 : public testing::Test {
protected:
	营地闲话() {
		// Present before the camp is loaded, so that 打字声 can count the typing sounds.
		tree.add_scene("SoundManager");
		tree.change_scene("objects/screen/main_screen");
		tree.step(0.02);
	}
	// The path starts below 界面 and has to exist, since the result is dereferenced straight away.
	template <class T = Control> T& 找(std::string_view 路径) {
		return *tree.current_scene()->find<T>("界面/" + std::string(路径));
	}
	void 点(std::string_view 路径, double 秒 = 0) {
		tree.tap(找(路径).screen_rect().center());
		tree.step(秒);
	}
	std::string 情趣() { return 读(找<Label>("页面/战斗/情趣文本/文本")); }
	std::string 吉祥物() { return 读(找<Label>("吉祥物/对话框/字")); }
	void 藏起营地(bool 藏起) { dynamic_cast<CanvasNode*>(tree.current_scene())->set_visible(!藏起); }
	int 打字声() { return tree.heard("SFX_UI_TYPEWRITER"); }

	TestTree tree;
};

TEST_F(营地闲话, there_is_banter_while_the_player_stays_on_the_battle_page) {
	// The first banter comes about 5 s after the page is entered, the next only about a minute
	// later.
	tree.step(4.9);
	EXPECT_EQ(情趣(), "");
	tree.step(1);
	auto 第一句 = 情趣();
	EXPECT_NE(第一句, "");
	tree.step(50);
	EXPECT_EQ(情趣(), "");
	tree.step(9);
	EXPECT_NE(情趣(), "");
	EXPECT_NE(情趣(), 第一句);

	点("页签栏/页签/图鉴");
	EXPECT_EQ(情趣(), "");
	// Time spent on another page doesn't count. Back on the battle page the short wait of about 5
	// s begins again, although a minute has passed.
	tree.step(60);
	点("页签栏/页签/战斗", 4.5);
	EXPECT_EQ(情趣(), "");
	tree.step(1);
	EXPECT_NE(情趣(), "");
}

TEST_F(营地闲话, a_tap_on_the_page_calls_up_banter_now_and_then) {
	const Vec2 篝火{180, 400};
	tree.tap(篝火);
	tree.step(0.5);
	auto 第一句 = 情趣();
	EXPECT_NE(第一句, "");
	tree.step(7);
	tree.tap(篝火);
	tree.step(0.5);
	// A tap 7.5 s after the first calls up nothing new. The old sentence may be gone or still
	// there, and it is compared by its beginning because 读 may have added a !.
	EXPECT_TRUE(情趣() == "" || 情趣().starts_with(第一句));
	tree.step(3);
	tree.tap(篝火);
	tree.step(0.5);
	EXPECT_NE(情趣(), "");
	EXPECT_FALSE(情趣().starts_with(第一句));
	// A tap also restarts the wait for the next banter: 48.5 s after the last tap there is still
	// none, after 51 s there is.
	tree.step(48);
	EXPECT_EQ(情趣(), "");
	tree.step(2.5);
	EXPECT_NE(情趣(), "");
}

TEST_F(营地闲话, nothing_is_heard_of_a_hidden_camp) {
	tree.step(5.5);
	点("吉祥物/刺猬", 0.3);
	EXPECT_TRUE(情趣() != "" && 吉祥物() != "");
	藏起营地(true);
	// The count so far has to be above zero, or the comparison after 70 s would prove nothing.
	const int 之前 = 打字声();
	EXPECT_GT(之前, 0);
	tree.step(70);
	EXPECT_EQ(打字声(), 之前);
	藏起营地(false); // the camp is shown again because the battle could not be loaded
	// Both speeches were dropped when the camp was hidden and don't go on when it returns. Banter
	// then starts with its usual first wait.
	EXPECT_TRUE(情趣() == "" && 吉祥物() == "");
	tree.step(5.5);
	EXPECT_NE(情趣(), "");
}

TEST_F(营地闲话, the_mascot_answers_a_tap_and_finishes_first) {
	点("吉祥物/刺猬", 0.3);
	auto 第一句 = 吉祥物();
	EXPECT_NE(第一句, "");
	// A tap during a speech doesn't replace the sentence.
	点("吉祥物/刺猬", 0.3);
	EXPECT_EQ(吉祥物(), 第一句);
	tree.step(6);
	EXPECT_EQ(吉祥物(), "");
	EXPECT_FALSE(找("吉祥物/对话框").visible());
	// The sentence is drawn at random, so a single round could pass by luck. No sentence may
	// follow itself.
	for (int 次 = 0; 次 < 20; 次++) {
		点("吉祥物/刺猬", 0.3);
		auto 这句 = 吉祥物();
		EXPECT_TRUE(这句 != "" && 这句 != 第一句);
		第一句 = 这句;
		tree.step(6);
	}
}

TEST_F(营地闲话, the_mascot_remarks_on_each_panel_and_each_entry_once_in_a_visit) {
	auto 属于 = [&](对话面板类别 类别) {
		auto 文本 = 吉祥物();
		// The ! comes from 读 and isn't part of the sentences in the list.
		if (文本.ends_with('!')) 文本.pop_back();
		return std::ranges::any_of(找<吉祥物对话框>("吉祥物/对话框").面板对话列表, [&](auto& 对话) {
			return 对话->面板类别 == 类别 && std::ranges::count(对话->对话文本列表, 文本);
		});
	};
	点("页签栏/页签/商店", 0.7);
	EXPECT_TRUE(属于(对话面板类别::商店主页));
	点("页面/商店/大类/职业", 0.5); // this tap ends the mascot's speech
	EXPECT_TRUE(属于(对话面板类别::职业商店));
	// Goes back and lets the mascot finish, so that the silence after the next tap comes from the
	// remark being used up and not from a speech still going on.
	点("页面/商店/职业货架/内容/返回/关闭", 8);
	点("页面/商店/大类/职业", 0.5);
	EXPECT_EQ(吉祥物(), "");
	点("页签栏/页签/图鉴", 0.7);
	EXPECT_TRUE(属于(对话面板类别::图鉴面板));
	点("页签栏/页签/整备", 0.7);
	EXPECT_TRUE(属于(对话面板类别::整备面板));
	tree.step(8);
	点("页签栏/页签/商店", 0.7);
	EXPECT_EQ(吉祥物(), "");
}

TEST_F(营地闲话, some_only_speak_after_quick_taps_and_then_rest) {
	auto& 对话框 = 找<吉祥物对话框>("吉祥物/对话框");
	对话框.彩蛋连击触发 = true;
	// Each number is the time after a tap. Three taps are needed, and the gaps between them may be
	// 2.5 s but not 3.5 s. The 10 s afterwards keep the taps of one call apart from the next.
	auto 连点 = [&](std::initializer_list<double> 间隔) {
		for (double 秒 : 间隔) 点("吉祥物/刺猬", 秒);
		bool 说了 = 对话框.visible();
		tree.step(10);
		return 说了;
	};
	EXPECT_FALSE(连点({1, 1}));
	EXPECT_FALSE(连点({1, 3.5, 1}));
	EXPECT_TRUE(连点({2.5, 2.5, 0.1}));
	// Quick enough, but too soon after the last speech. After another 45 s it works again.
	EXPECT_FALSE(连点({0.1, 0.1, 0.1}));
	tree.step(45);
	EXPECT_TRUE(连点({0.1, 0.1, 0.1}));
}

// --- The saint's blessing

class 祈福 : public Panels {
protected:
	// Buys the blessing, starts a fight and leaves the hero with 3 energy, 2 short of the skill in
	// slot 0. The reminders of all this are dropped at the end.
	void SetUp() override {
		Panels::SetUp();
		auto& 玩家 = 获取<PlayerData>();
		玩家.发放渡鸦铜币(1000);
		玩家.发放奇迹晶石(10);
		ASSERT_TRUE(玩家.尝试购买商品(玩家.获取商品("growth_saint_blessing")));
		交战();
		释放器().设置技能列表(std::vector{技能(5), 技能(20)});
		属性().设置精力(3);
		取提醒();
	}
	void 交战() {
		auto& 状态 = 获取<Event_system>().状态;
		状态.当前事件 = make_resource<EncounterEventResource>();
		状态.当前事件已交战 = true;
		// The new number makes this another fight, even for a blessing that is on offer at the
		// moment.
		状态.当前事件运行序号++;
	}
	Res<SkillData> 技能(int 精力) {
		return tree.define<SkillData>({{"标识", "s" + std::to_string(精力)}, {"精力消耗表", Value::List{精力}}});
	}
	SkillCaster& 释放器() { return *战士().child<SkillCaster>("SkillCaster"); }
	// The cast has to fail for lack of energy, since that failure is what calls up the blessing.
	// Its own reminders are thrown away, and the step gives the node time to appear.
	void 请求(int 槽 = 0, double 秒 = 0.35) {
		EXPECT_FALSE(释放器().cast_skill(槽, true));
		取提醒();
		tree.step(秒);
	}
	Control& 节点() { return *界面->child<Control>("圣女祈福节点"); }
	// Returns the progress after the taps; with 0 it only reads it.
	int 点击(int 次数) {
		for (; 次数 > 0; 次数--) tree.tap(节点().screen_rect().center());
		return int(节点().first<ProgressBar>()->value());
	}
	bool 冷却中() { return 获取<PlayerData>().获取圣女祈福状态().remaining_seconds > 0; }
};

TEST_F(祈福, quick_taps_bring_the_missing_energy_once) {
	tree.set_speed(1.5);
	请求();
	EXPECT_EQ(点击(6), 6);
	请求(); // changes nothing, because a blessing is already on offer
	EXPECT_EQ(点击(0), 6);
	EXPECT_EQ(属性().精力, 3);
	// The seventh tap completes the blessing, which fills the energy from 3 to just the 5 that the
	// skill costs.
	点击(1);
	EXPECT_EQ(属性().精力, 5);
	EXPECT_EQ(取提醒(), std::vector<std::string>{"圣女祈福：补充2.0点精力"});
	EXPECT_TRUE(冷却中());
	tree.step(0.3);
	EXPECT_FALSE(节点().visible());
	EXPECT_TRUE(释放器().cast_skill(0, true));

	属性().设置精力(3);
	// Clears the skill's own cool-down, so that only the lack of energy stops the cast. The
	// blessing stays away because it is cooling down itself.
	释放器().设置技能冷却(0, 0);
	请求();
	EXPECT_FALSE(节点().visible());
}

TEST_F(祈福, who_is_too_slow_gets_nothing_and_it_cools_down) {
	tree.set_speed(1.5);
	请求();
	点击(3);
	tree.pause();
	// During a pause neither time nor taps count: the offer is still there and the progress stays
	// at 3.
	tree.step(20);
	EXPECT_EQ(点击(5), 3);
	tree.pause(false);
	// 7.85 s after the request the offer still stands, at 8.65 s it is gone. The higher speed
	// doesn't shorten it.
	tree.step(7.5);
	EXPECT_TRUE(节点().visible() && !冷却中());
	tree.step(0.8);
	EXPECT_TRUE(!节点().visible() && 冷却中());
	EXPECT_EQ(属性().精力, 3);
	EXPECT_EQ(取提醒(), std::vector<std::string>());
}

TEST_F(祈福, it_goes_without_a_cool_down_when_nobody_needs_it_any_more) {
	const std::pair<const char*, std::function<void()>> 情况[] = {
	    {"there is enough energy", [&] { 属性().设置精力(6); }},
	    {"another skill is in the slot", [&] { 释放器().替换技能(0, 技能(6)); }},
	    {"the event is over", [&] { 获取<Event_system>().事件完成(*获取<Event_system>().状态.当前事件); }},
	    {"another fight has begun", [&] { 交战(); }},
	    {"the player's data came from the cloud", [&] { 获取<PlayerData>().云存档数据已应用(); }},
	    {"the run ends",
	     [&] {
		     获取<EndScreen>().free_now(); // the end screen would cover everything
		     获取<Game>().请求进入结局(结局状态::死亡);
	     }},
	};
	// If one of the causes started a cool-down, the next round would get no offer. The first tap
	// has to give 1, so each offer also starts from zero.
	for (auto& [原因, 发生] : 情况) {
		属性().设置精力(3);
		请求();
		EXPECT_EQ(点击(1), 1) << 原因;
		发生();
		tree.step(0.4);
		EXPECT_FALSE(节点().visible() || 冷却中()) << 原因;
	}
}

TEST_F(祈福, it_only_comes_where_it_can_help) {
	请求(1); // this skill costs more energy than the hero can ever have
	EXPECT_FALSE(节点().visible());
	释放器().cast_skill(0, false); // no blessing, because this cast didn't come from the player
	tree.step(0.1);
	EXPECT_FALSE(节点().visible());
	获取<Event_system>().状态.当前事件已交战 = false;
	请求();
	EXPECT_FALSE(节点().visible());
}

TEST_F(祈福, it_gives_what_the_hero_really_lacks_with_all_that_he_wears) {
	auto 戴上 = [&](const char* 名称, Id 重铸 = {}) {
		auto 圣遗物 =
		    tree.resources().load<RelicResource>(Id("objects/装备/item/圣遗物/" + std::string(名称)))->创建独立实例();
		// The level is set before the recast, and a relic with a recast gets level 2.
		ASSERT_TRUE(圣遗物.edit().设置当前等级(重铸.empty() ? 1 : 2) && 圣遗物.edit().设置当前重铸标识(重铸));
		ASSERT_TRUE(战士().获取装备组件()->设置装备资源("圣遗物", 圣遗物));
	};
	戴上("沸血指环_equip_item");
	属性().设置血量(1); // with this ring, skills cost health, so the hero lacks health and not energy
	请求();
	EXPECT_FALSE(节点().visible());

	// Goes into the same slot and so takes the place of the ring; from here on the skill costs
	// energy again.
	戴上("破碎的黄金护章_equip_item", "charm_gambler");
	tree.random().script({0.9}); // this random draw raises the skill's cost by half
	请求();
	点击(13);
	// The skill costs 5 × 1.5 = 7.5 now, and 3 are there, so 4.5 are missing. The cast must then
	// cost the same 7.5 and leave 0.
	EXPECT_EQ(取提醒(), std::vector<std::string>{"圣女祈福：补充4.5点精力"});
	EXPECT_TRUE(释放器().cast_skill(0, true));
	EXPECT_EQ(属性().精力, 0);
}

TEST_F(祈福, there_is_no_energy_without_a_saved_cool_down) {
	请求();
	// Created only after the offer is open, so that what fails is the saving at the last tap. The
	// energy is given only once the cool-down is stored; otherwise the blessing could be had again
	// after a restart.
	FullDisk 满盘(tree);
	点击(7);
	EXPECT_EQ(属性().精力, 3);
	EXPECT_EQ(取提醒(), std::vector<std::string>{"祈福保存失败，本次未补充精力，请稍后重试"});
	tree.step(0.3);
	EXPECT_FALSE(节点().visible());
}
}

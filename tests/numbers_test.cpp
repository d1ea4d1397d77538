#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/event_system.h"
#include "code/核心/game.h"
#include "engine/time/animation_player.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/连击文本.h"
#include "tests/kit.h"
#include "外部资源/伤害跳字.h"
#include "外部资源/跳字.h"
#include "外部资源/跳字样式.h"

namespace {
using 文字列 = std::vector<std::string>;

class 跳字测试 : public testing::Test {
protected:
	TestTree tree;
	伤害跳字& 层 = tree.add_scene<伤害跳字>("外部资源/伤害跳字");

	文字列 可见文字() {
		文字列 结果;
		for (auto& 单元 : 层.播放中())
			if (单元->可见()) 结果.push_back(单元->文字());
		return 结果;
	}
	const 跳字& 最新() { return *层.播放中().back(); }
	void 打(int 次数, bool 暴击 = false) {
		while (次数-- > 0) 层.create_hit_effect(5, {}, 暴击);
	}
};
}

TEST_F(跳字测试, each_kind_has_its_words_and_look) {
	struct {
		std::function<void()> 显示;
		std::string 文字, 样式;
	} 例子[] = {
	    {[&] { 层.create_hit_effect(0, {}, true, true); }, "0", "无伤"},
	    {[&] { 层.create_hit_effect(-3, {}); }, "0", "无伤"},
	    {[&] { 层.create_hit_effect(2, {}); }, "2", "轻伤"},
	    {[&] { 层.create_hit_effect(3, {}); }, "3", "小伤"},
	    {[&] { 层.create_hit_effect(10, {}); }, "10", "中伤"},
	    {[&] { 层.create_hit_effect(11, {}); }, "11", "重伤"},
	    {[&] { 层.create_hit_effect(100, {}, true); }, "暴击 100", "暴击"},
	    {[&] { 层.create_hit_effect(101, {}, true); }, "暴击 101", "重暴击"},
	    {[&] { 层.create_hit_effect(7, {}, true, true); }, "贯穿 7", "暴击"},
	    {[&] { 层.create_hit_effect(700, {}, false, true); }, "破甲 700", "破甲"},
	    {[&] { 层.create_miss_effect({}); }, "miss", "闪避"},
	    {[&] { 层.create_招架_effect(0, {}); }, "0", "铁皮"},
	    {[&] { 层.create_铁皮_effect(6, {}); }, "6", "铁皮"},
	    {[&] { 层.create_heal_effect(12, {}); }, "+12", "治疗"},
	    {[&] { 层.create_armor_effect(4, {}); }, "+4", "护甲"},
	    {[&] { 层.create_exp_effect(8, {}); }, "8 Exp", "经验"},
	    {[&] { 层.create_level_up_effect({}, "  "); }, "Level+", "升级"},
	    {[&] { 层.create_level_up_effect({}, " 升级 "); }, "升级", "升级"},
	};
	for (auto& 例 : 例子) {
		tree.step(3);
		例.显示();
		ASSERT_EQ(层.播放中().size(), 1) << 例.文字;
		EXPECT_EQ(最新().文字(), 例.文字);
		EXPECT_EQ(最新().样式().name(), 例.样式) << 例.文字;
	}
	tree.step(3);
	层.create_heal_effect(0, {});
	层.create_armor_effect(0, {});
	层.create_exp_effect(-1, {});
	EXPECT_TRUE(层.播放中().empty());
}

TEST_F(跳字测试, a_number_flies_up_falls_back_and_fades) {
	层.create_hit_effect(5, {100, 200});
	EXPECT_EQ(最新().位置(), (Vec2{100, 200}));
	tree.step(0.6);
	EXPECT_NEAR(最新().位置().y, 200 - 47.5, 9);
	EXPECT_NEAR(最新().位置().x, 100, 5);
	EXPECT_EQ(最新().不透明度(), 1);
	double 最高 = 最新().位置().y;
	tree.pause();
	tree.step(5);
	tree.pause(false);
	tree.step(0.5);
	EXPECT_GT(最新().位置().y, 最高 + 10);
	EXPECT_NEAR(最新().不透明度(), 0.1, 0.05);
	tree.step(0.1);
	EXPECT_TRUE(层.播放中().empty());
	EXPECT_FALSE(层.frame_enabled());
}

TEST_F(跳字测试, a_new_number_starts_above_those_that_it_would_cover) {
	constexpr double 最多抬高 = 90, 字高 = 15;
	std::vector<double> 高度;
	for (int 次 = 0; 次 < 10; 次++) {
		层.create_hit_effect(5, {100, 300});
		高度.push_back(300 - 最新().位置().y);
		tree.frame(0.01);
	}
	EXPECT_EQ(高度[0], 0);
	for (int 第 = 1; 第 < 4; 第++) EXPECT_GT(高度[第], 高度[第 - 1] + 字高) << 第;
	EXPECT_GT(*std::ranges::max_element(高度), 60);
	EXPECT_LE(*std::ranges::max_element(高度), 最多抬高);
	// The first numbers don't overlap until they begin to fade.
	for (int 帧 = 0; 帧 < 50; 帧++) {
		tree.frame(0.016);
		for (int 第 = 1; 第 < 4; 第++)
			EXPECT_LT(层.播放中()[第]->位置().y, 层.播放中()[第 - 1]->位置().y - 字高) << 第 << " at " << 帧;
	}
}

TEST_F(跳字测试, where_no_place_is_free_great_numbers_cover_small_ones_and_not_each_other) {
	const double 敌人[]{100, 132, 164};
	for (double 处 : 敌人) 层.create_hit_effect(12, {处, 300});
	tree.step(0.25);
	for (double 处 : 敌人) 层.create_hit_effect(8, {处, 300}, false, true);
	auto 大的 = [&](int 第) { return 层.播放中()[std::size_t(3 + 第)]->位置(); };
	for (int 第 = 1; 第 < 3; 第++)
		for (int 前 = 0; 前 < 第; 前++) {
			const Vec2 相距 = 大的(第) - 大的(前);
			EXPECT_TRUE(std::abs(相距.x) > 50 || std::abs(相距.y) > 20) << 前 << " and " << 第;
		}
}

TEST_F(跳字测试, two_digits_side_by_side_do_not_read_as_one_number) {
	层.create_hit_effect(8, {100, 300});
	层.create_hit_effect(8, {115, 300});
	EXPECT_LT(最新().位置().y, 285);
}

TEST_F(跳字测试, numbers_that_do_not_meet_start_where_they_belong) {
	const Vec2 各处[]{{100, 300}, {180, 300}, {260, 300}, {100, 380}};
	for (Vec2 处 : 各处) {
		层.create_hit_effect(5, 处);
		EXPECT_EQ(最新().位置(), 处) << "beside the others, or below them";
	}
	tree.step(1.1);
	层.create_hit_effect(5, 各处[0]);
	EXPECT_EQ(最新().位置(), 各处[0]) << "the others have faded";
}

TEST_F(跳字测试, only_so_many_begin_in_a_frame) {
	打(20);
	EXPECT_EQ(层.播放中().size(), 16);
	打(10, true);
	EXPECT_EQ(层.播放中().size(), 24);
	auto 统计 = 层.获取对象池统计();
	EXPECT_EQ(统计.本帧普通新增, 16);
	EXPECT_EQ(统计.本帧全部新增, 24);
	EXPECT_EQ(统计.累计省略普通跳字, 4);
	EXPECT_EQ(统计.累计省略重要跳字, 2);
	EXPECT_EQ(统计.空闲单元 + 统计.活跃单元, 12 + 2 * 8);
}

TEST_F(跳字测试, what_matters_takes_the_place_of_plain_damage) {
	auto 重要数量 = [&] { return std::ranges::count_if(层.播放中(), [](auto& 单元) { return 单元->样式().重要; }); };
	for (int i = 0; i < 4; i++) 打(16), tree.frame(0.01);
	EXPECT_EQ(层.播放中().size(), 40);
	层.create_hit_effect(1, {});
	EXPECT_EQ(层.播放中().size(), 40);
	打(10, true);
	EXPECT_EQ(层.播放中().size(), 48);
	EXPECT_EQ(重要数量(), 10);
	for (int i = 0; i < 4; i++) tree.frame(0.01), 打(12, true);
	EXPECT_EQ(层.播放中().size(), 48);
	EXPECT_EQ(重要数量(), 48);
	EXPECT_EQ(层.获取对象池统计().累计省略重要跳字, 10);
	EXPECT_LE(层.获取对象池统计().空闲单元, 64 - 48);
}

TEST_F(跳字测试, experience_of_one_frame_and_place_is_one_number) {
	层.create_exp_effect(5, {100, 100});
	层.create_exp_effect(7, {104, 98});
	层.create_exp_effect(1, {160, 100});
	tree.frame(0.01);
	EXPECT_EQ(可见文字(), (文字列{"12 Exp", "1 Exp"}));
	层.create_exp_effect(3, {100, 100});
	tree.frame(0.01);
	EXPECT_EQ(可见文字(), (文字列{"12 Exp", "1 Exp", "3 Exp"}));
}

TEST_F(跳字测试, heals_that_come_together_are_seen_in_turn) {
	for (int i = 1; i <= 8; i++) 层.create_heal_effect(i, {});
	EXPECT_EQ(层.播放中().size(), 8);
	EXPECT_EQ(可见文字(), 文字列{"+1"});
	tree.step(0.5);
	EXPECT_EQ(可见文字(), (文字列{"+1", "+2", "+3"}));
	tree.step(0.51);
	EXPECT_EQ(可见文字(), (文字列{"+2", "+3", "+4", "+5", "+6", "+7", "+8"}));
	tree.step(0.3); // after this pause, the next number appears immediately
	层.create_heal_effect(9, {});
	EXPECT_EQ(可见文字().back(), "+9");
}

// --- Combo

namespace {
class 连击测试 : public testing::Test {
protected:
	TestTree tree;
	Game& game = tree.root().make_child<Game>("Game");
	Event_system& 系统 = tree.root().make_child<Event_system>("Event_system");
	连击文本& 连击 = tree.add_scene<连击文本>("objects/组件/连击文本");

	// Reports kills and returns the clip that is then played.
	std::string 击杀(int 次数 = 1) {
		while (次数-- > 0) game.敌人死亡(game, {});
		return 动画();
	}
	std::string 动画() { return 连击.动画播放器->playing() ? 连击.动画播放器->current().str() : ""; }
	std::string 文字() { return 连击.文本标签->text(); }
	void 开始事件() { 系统.事件开始(*make_resource<EncounterEventResource>()); }
};
}

TEST_F(连击测试, is_louder_with_every_step) {
	EXPECT_FALSE(连击.visible());
	int 次数 = 0;
	for (auto [到, 动画] : std::initializer_list<std::pair<int, std::string>>{{1, "连击出现"},
	                                                                          {9, "连击数增加"},
	                                                                          {10, "连击数增加_初级过渡"},
	                                                                          {14, "连击数增加_中级"},
	                                                                          {15, "连击数增加_中级过渡"},
	                                                                          {21, "连击数增加_高级"},
	                                                                          {22, "连击数增加_超级过渡"},
	                                                                          {24, "连击数增加_超级"}})
		while (次数 < 到) {
			次数++;
			EXPECT_EQ(击杀(), 动画) << 次数;
			EXPECT_EQ(文字(), std::to_string(次数));
			EXPECT_TRUE(连击.visible());
			tree.step(3.9);
		}
}

TEST_F(连击测试, a_kill_in_time_takes_up_the_fading_count) {
	for (auto [数量, 动画名] : {std::pair{12, "连击数增加_中级"}, {9, "连击数增加_初级过渡"}, {3, "连击数增加"}}) {
		击杀(数量);
		tree.step(4.1);
		EXPECT_EQ(动画(), "连击消失");
		EXPECT_EQ(文字(), std::to_string(数量));
		EXPECT_EQ(击杀(), 动画名);
		EXPECT_EQ(文字(), std::to_string(数量 + 1));

		tree.step(5);
		EXPECT_FALSE(连击.visible());
		EXPECT_EQ(击杀(), "连击出现");
		EXPECT_EQ(文字(), "1");
		tree.step(5);
	}
}

TEST_F(连击测试, a_new_event_ends_it) {
	击杀(7);
	开始事件();
	EXPECT_EQ(动画(), "连击消失");
	EXPECT_EQ(击杀(), "连击出现");
	EXPECT_EQ(文字(), "1");

	tree.step(4.1);
	EXPECT_EQ(动画(), "连击消失");
	开始事件();
	tree.step(0.1);
	EXPECT_FALSE(连击.visible());
	击杀();
	EXPECT_EQ(文字(), "1");
}

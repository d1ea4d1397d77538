#include "code/战斗/stats.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/站点/rest_station_controller.h"
#include "engine/time/animation_player.h"
#include "objects/组件/战斗/倍速按钮.h"
#include "objects/组件/战斗/复活面板.h"
#include "objects/组件/通用/返回节点.h"
#include "tests/panels.h"
#include "tests/partners.h"

namespace {
// --- Rest

class RestPanel : public Panels {
protected:
	Control* 整顿 = nullptr;
	int 完成次数 = 0;

	void SetUp() override {
		Panels::SetUp();
		整顿 = 界面->find<Control>("整顿状态界面");
		获取<Event_system>().事件完成.connect(*界面, [this] { 完成次数++; });
		EXPECT_FALSE(整顿->visible());
	}
	void 到站() {
		auto 事件 = tree.resources().load<EncounterEventResource>("objects/event/事件资源/休息站/休息站事件_篝火");
		ASSERT_TRUE(获取<Event_system>().调试启动事件(事件));
		ASSERT_TRUE(等到(20, [this] { return 整顿->visible(); }));
		tree.step(0.6);
	}
	static constexpr auto 休息 = "整顿状态界面/中心点/整顿面板/列/功能板/按钮",
	                      整备 = "整顿状态界面/中心点/整顿面板/列/功能板2/按钮",
	                      出发 = "整顿状态界面/中心点/整顿面板/列/功能板3/按钮",
	                      自动休整 = "整顿状态界面/中心点/整顿面板/列/功能板4/按钮";
};
}

TEST_F(RestPanel, the_party_rests_at_the_fire_and_goes_on) {
	auto& 技能板 = *界面->child<Control>("技能面板节点");
	属性().设置血量(5);
	到站();
	EXPECT_FALSE(走着() || tree.paused() || 技能板.visible());
	EXPECT_EQ(属性().血量, 5);
	auto 金 = 按钮(休息).look();
	点(休息);
	EXPECT_EQ(属性().血量, 属性().最大血量);
	EXPECT_EQ(按钮(出发).look(), 金) << "he has rested";

	点(整备);
	EXPECT_EQ(取提醒(), std::vector<std::string>{"整备完成：背包已按类别整理"});
	点(自动休整);
	EXPECT_TRUE(获取<Game>().获取设置配置().自动休整启用);
	EXPECT_EQ(按钮(自动休整).text(), "自动休整 开");

	点(出发);
	点(出发);
	tree.step(0.3);
	EXPECT_TRUE(!整顿->visible() && 技能板.visible() && 完成次数 == 0);
	tree.step(0.6);
	EXPECT_TRUE(技能板.tint.a == 1 && 技能板.shift() == Vec2());
	EXPECT_EQ(完成次数, 1);
	EXPECT_TRUE(走着());
}

TEST_F(RestPanel, automatic_rest_tells_only_what_it_did) {
	获取<Game>().设置自动休整启用(true);
	for (bool 有背包 : {true, false}) {
		if (!有背包) 背包::查找(tree)->free_now();
		属性().设置血量(5);
		到站();
		EXPECT_EQ(属性().血量, 属性().最大血量);
		EXPECT_EQ(取提醒(),
		          有背包
		              ? (std::vector<std::string>{"整备完成：背包已按类别整理", "自动休整完成：状态已恢复，背包已整备"})
		              : (std::vector<std::string>{"整备失败：找不到背包面板", "自动休整完成：状态已恢复"}));
		点(出发);
		tree.step(1);
	}
	EXPECT_EQ(完成次数, 2);
}

TEST_F(RestPanel, a_camp_waits_for_its_player_but_does_not_keep_a_party_that_has_left) {
	到站();
	tree.step(60);
	EXPECT_TRUE(整顿->visible() && !走着() && 完成次数 == 0);
	战士().结束事件停留状态(); // makes the hero walk on before the event has ended; a hit can do the same
	EXPECT_TRUE(等到(60, [this] { return 完成次数 == 1; }));
	tree.step(1);
	EXPECT_FALSE(整顿->visible());
	EXPECT_FALSE(tree.root().first<RestStationController>());
	EXPECT_TRUE(走着());
}

TEST_F(RestPanel, a_battle_can_be_left_from_the_fire) {
	到站();
	tree.change_scene("objects/screen/main_screen");
	tree.step(1);
	EXPECT_TRUE(!tree.paused() && tree.speed() == 1);
}

TEST_F(RestPanel, who_has_fallen_gets_up_and_stays_until_the_rest_is_over) {
	auto& 游侠 = 加入游侠();
	游侠.属性节点->设置血量(0);
	EXPECT_TRUE(游侠.是否等待休息站复活());
	取提醒();
	到站();
	点(休息);
	点(休息);
	EXPECT_EQ(取提醒(), std::vector<std::string>{"游侠 已在休息站复活"});
	EXPECT_EQ(游侠.属性节点->血量, 游侠.属性节点->最大血量);
	double x = 游侠.position().x;
	tree.step(1);
	EXPECT_NEAR(游侠.position().x, x, 1);
	点(出发);
	tree.step(2);
	EXPECT_GT(游侠.position().x, x + 10);
}

// --- Revive

namespace {
class RevivePanel : public Panels {
protected:
	复活面板* 面板 = nullptr;
	std::vector<结局状态> 结局;

	void SetUp() override {
		Panels::SetUp();
		面板 = 界面->find<复活面板>("复活界面");
		获取<Game>().请求进入结局.connect(*面板, [this](结局状态 状态) { 结局.push_back(状态); });
		EXPECT_FALSE(面板->visible());
	}
	void 倒下() {
		属性().设置血量(0);
		EXPECT_TRUE(tree.paused() && 面板->visible());
		tree.step(1);
	}
	static constexpr auto 免费 = "复活界面/中心点/复活面板/列/免费复活按钮",
	                      广告 = "复活界面/中心点/复活面板/列/广告复活按钮",
	                      放弃 = "复活界面/中心点/复活面板/列/放弃按钮";
};
}

TEST_F(RevivePanel, a_free_revive_heals_strikes_all_enemies_and_is_saved) {
	auto 敌人 = tree.resources().load<PackedScene>("objects/character/史莱姆")->make<Node2D>();
	敌人->set_position(战士().position() + Vec2{300, 0});
	auto& 敌人属性 = *static_cast<Node2D&>(战士().parent()->add(std::move(敌人))).child<Stats>("Stats");
	敌人属性.最大血量 = 50;
	敌人属性.设置血量(50);
	敌人属性.设置护甲值(30);
	敌人属性.设置完全免伤来源("试");

	auto 序号 = 获取<SaveManager>().获取本局存档摘要().checkpoint_serial;
	倒下();
	EXPECT_TRUE(按钮(免费).visible() && !按钮(广告).visible() && 按钮(放弃).visible());
	点(免费);
	EXPECT_EQ(属性().血量, 属性().最大血量);
	EXPECT_EQ(敌人属性.血量, 30);
	EXPECT_FALSE(tree.paused());
	EXPECT_EQ(获取<Global_stats>().获取免费复活剩余次数(), 0);
	EXPECT_GT(获取<SaveManager>().获取本局存档摘要().checkpoint_serial, 序号);
	点(放弃); // the button is still visible, but no longer does anything
	tree.step(0.3);
	EXPECT_FALSE(面板->visible());
	EXPECT_TRUE(结局.empty());
}

TEST_F(RevivePanel, a_finger_that_was_tapping_at_skills_ends_no_run) {
	tree.hasty = true;
	属性().设置血量(0);
	for (int 次 = 0; 次 < 6; 次++) {
		点(放弃);
		tree.step(0.1);
	}
	EXPECT_TRUE(面板->visible() && 结局.empty());
	tree.step(0.4);
	EXPECT_EQ(按钮(放弃).tint.a, 1);
	点(放弃);
	EXPECT_EQ(结局, std::vector{结局状态::死亡});
}

TEST_F(RevivePanel, whoever_was_down_joins_the_hero_who_stood_last) {
	获取<Global_stats>().每局免费复活次数 = 2;
	auto& 游侠 = 加入游侠();
	for (auto [先倒, 后倒, 间距] : {std::tuple(&战士(), &游侠, 50), std::tuple(&游侠, &战士(), 130)}) {
		先倒->属性节点->设置血量(0);
		后倒->set_position(后倒->position() + Vec2{3000, 0});
		tree.step(0.2);
		const double x = 后倒->position().x;
		后倒->属性节点->设置血量(0);
		tree.step(1);
		点(免费);
		EXPECT_NEAR(后倒->position().x, x, 10) << "he stays with his opponent";
		EXPECT_NEAR(先倒->position().x, x - 间距, 10);
		EXPECT_NEAR(先倒->position().y, 后倒->position().y, 1);
		tree.step(0.5);
	}
}

TEST_F(RevivePanel, a_video_pays_for_the_second_revive_while_the_panel_is_open) {
	获取<Global_stats>().消耗免费复活();
	auto& 服务 = tree.root().make_child<试广告>("广告", 0);
	界面->点击按钮->press(); // the player pauses the game; this pause must outlast the panel
	倒下();
	EXPECT_TRUE(!按钮(免费).visible() && 按钮(广告).visible());
	服务.有广告 = false;
	点(广告);
	EXPECT_FALSE(按钮(广告).disabled());
	服务.有广告 = true;
	点(广告);
	EXPECT_TRUE(按钮(广告).disabled());
	服务.失败();
	EXPECT_FALSE(按钮(广告).disabled());
	点(广告);
	FullDisk 满(tree);
	服务.奖励();
	EXPECT_EQ(属性().血量, 属性().最大血量);
	EXPECT_TRUE(tree.paused());
	EXPECT_EQ(取提醒(), std::vector<std::string>{"进度没存上，先别退出游戏"});
	EXPECT_FALSE(获取<Global_stats>().是否还有复活机会());
}

TEST_F(RevivePanel, the_last_ones_fall_and_the_defeat_are_heard) {
	倒下();
	EXPECT_EQ(tree.heard("SFX_HERO_FALL"), 1);
	点(放弃);
	tree.step(2);
	EXPECT_EQ(tree.heard("SFX_HERO_FALL"), 1);
	EXPECT_TRUE(tree.heard("SFX_DEFEAT") == 1 && tree.heard("SFX_VICTORY") == 0);
}

TEST_F(RevivePanel, where_there_are_no_videos_the_run_ends_with_the_last_free_revive) {
	for (bool 有服务 : {false, true}) {
		if (有服务) tree.root().make_child<试广告>("广告", 0).可用 = false;
		EXPECT_EQ(获取<Global_stats>().获取广告复活剩余次数(), 0);
	}
	获取<Global_stats>().消耗免费复活();
	属性().设置血量(0);
	tree.step(0.1);
	EXPECT_FALSE(面板->visible() || tree.paused() || 属性().是否存活());
	EXPECT_TRUE(等到(3, [this] { return !结局.empty(); }));
}

TEST_F(RevivePanel, the_fallen_lies_on_the_road_until_he_is_revived) {
	auto& 动画 = *战士().动画播放器;
	auto& 图形 = *战士().find<Node2D>("graphics");
	倒下();
	tree.step(0.5);
	EXPECT_NEAR(图形.rotation(), -std::numbers::pi / 2, 1e-3);
	点(免费);
	EXPECT_EQ(图形.rotation(), 0);
	EXPECT_TRUE(走着());
	界面->点击按钮->press();
	double 时刻 = 动画.position();
	tree.step(0.2);
	EXPECT_EQ(动画.position(), 时刻); // a pause also stops the hero's animation
	界面->点击按钮->press();

	// After the player has given up, the fallen hero stays visible until the screen is dark.
	tree.root().make_child<试广告>("广告", 0);
	倒下();
	tree.step(0.5);
	点(放弃);
	tree.step(0.5);
	EXPECT_NEAR(图形.rotation(), -std::numbers::pi / 2, 1e-3);
}

TEST_F(RevivePanel, a_reward_comes_too_late_for_who_has_given_up) {
	auto& 服务 = tree.root().make_child<试广告>("广告", 0);
	获取<Global_stats>().消耗免费复活();
	倒下();
	点(广告);
	点(放弃);
	EXPECT_EQ(结局, std::vector{结局状态::死亡});
	服务.奖励();
	EXPECT_EQ(属性().血量, 1);
	EXPECT_EQ(获取<Global_stats>().获取广告复活剩余次数(), 1);
	面板->free_now();
	服务.奖励();
}

TEST_F(RevivePanel, the_next_battle_finds_nothing_of_an_open_panel) {
	auto 配置 = 获取<Event_system>().获取当前难度事件配置();
	倒下();
	ASSERT_TRUE(获取<SaveManager>().准备开始新本局(配置.get()));
	tree.change_scene("objects/screen/battle_screen");
	获取<GlobalData>().set_coin(5); // the open panel of the old battle would react to this if it were still there
	tree.step(0.2);
	EXPECT_FALSE(tree.paused() || tree.current_scene()->first<复活面板>()->visible());
	EXPECT_TRUE(走着());
}

// --- Small panels and buttons

TEST_F(Panels, the_speed_button_follows_the_player_and_the_game) {
	auto& game = 获取<Game>();
	game.设置自动倍速启用(false);
	auto& 倍速 = *界面->find<倍速按钮>("右上角/倍速按钮");
	EXPECT_EQ(tree.speed(), 1);
	game.设置基础倍率启用(true);
	EXPECT_EQ(tree.speed(), 1.2);
	tree.pause();
	点("右上角/倍速按钮/点击框");
	tree.step(0.1);
	EXPECT_TRUE(tree.speed() == 1.5 && tree.paused() && 倍速.rotation() > 0);
	点("右上角/倍速按钮/点击框");
	EXPECT_EQ(tree.speed(), 1.2);
	game.请求设置倍速(true);
	EXPECT_EQ(tree.speed(), 1.5);
	double 最后 = 0;
	game.倍速状态变化.connect(*界面, [&](bool, double 当前) { 最后 = 当前; });
	倍速.free_now();
	EXPECT_TRUE(tree.speed() == 1 && 最后 == 1);
}

TEST(返回节点, leads_back_by_way_of_the_button_that_closes) {
	TestTree tree;
	auto& 返回 = tree.add_scene<返回节点>("objects/组件/返回节点");
	auto& 关闭 = tree.root().make_child<Button>("关闭");
	std::string 经过;
	关闭.pressed.connect(关闭, [&] { 经过 += "关闭 "; });
	返回.返回请求.connect(关闭, [&] { 经过 += "返回 "; });
	返回.点击框->press();
	返回.触发关闭按钮 = 关闭;
	返回.点击框->press();
	EXPECT_EQ(经过, "返回 关闭 返回 ");
}

#include "code/audio/sound_manager.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/general_choice_event_resource.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/战斗/level_node.h"
#include "code/物品/item_resource.h"
#include "code/站点/站点控制器.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/主视口窗.h"
#include "objects/组件/战斗/人物面板节点.h"
#include "objects/组件/战斗/升级请求队列.h"
#include "objects/组件/战斗/复活面板.h"
#include "objects/组件/战斗/弹窗.h"
#include "objects/组件/通用/提醒气泡.h"
#include "objects/组件/通用/面板开关.h"
#include "tests/fighters.h"
#include "tests/partners.h"

namespace {
struct 试站点界面 : 试弹窗, 魔法治炼弹窗 {
	int 打开次数 = 0;
	void 打开(Node2D&, 站点控制器&) override {
		打开次数++;
		set_visible(true);
	}
	void 关闭() override { 关上(); }
};
struct 试让位 : Control, 技能面板让位, 弹窗让位 {
	bool 让开 = false;
	void 设置左移隐藏来源(Id, bool 是否隐藏) override { 让开 = 是否隐藏; }
	void 设置弹出遮挡来源(bool 是否遮挡) override { 让开 = 是否遮挡; }
};
class Hud : public 战场 {
protected:
	struct : 站点控制器 {
		void 结束站点() override {}
	} 控制器;
	Node2D 来客;

	// Opens the interface without the real chest panel, so that a test can add its own.
	主视口窗& 放上界面() {
		auto& 窗 = tree.add_scene<主视口窗>("objects/组件/主视口窗");
		窗.child("宝箱开启界面")->free_now();
		return 窗;
	}
	template <class T = CanvasNode> static T& 找(Node& 窗, const char* 路径) { return *窗.find<T>(路径); }
	void 过一帧() { tree.step(Tree::fixed_step); }
	// What the player sees of a pause: the veil, the word, and the sign on the button.
	std::string 暂停显示(主视口窗& 窗) {
		过一帧();
		std::string 显示 = tree.paused() ? "停" : "行";
		if (窗.暂停遮罩->visible()) 显示 += "幕";
		if (窗.暂停提示->visible_in_tree()) 显示 += "字";
		EXPECT_NE(窗.继续按钮->visible(), 窗.恢复按钮->visible());
		if (窗.恢复按钮->visible()) 显示 += "▶";
		return 显示;
	}
	void 按暂停(主视口窗& 窗) { tree.tap(窗.点击按钮->screen_rect().center()); }
};
}

// --- Pause

TEST_F(Hud, the_player_can_pause_and_reach_the_settings_then) {
	auto& 窗 = 放上界面();
	auto& 设置 = 找(窗, "设置界面");
	EXPECT_EQ(暂停显示(窗), "行");
	按暂停(窗);
	EXPECT_EQ(暂停显示(窗), "停幕字▶");
	auto& 设置按钮 = *窗.first<面板开关>();
	tree.tap(设置按钮.screen_rect().center());
	EXPECT_TRUE(设置.visible());
	EXPECT_EQ(暂停显示(窗), "停幕");
	tree.step(0.3);
	tree.tap({180, 20}); // a tap outside the panel closes it
	tree.step(0.5);
	EXPECT_FALSE(设置.visible());
	EXPECT_EQ(暂停显示(窗), "停幕字▶");
	按暂停(窗);
	EXPECT_EQ(暂停显示(窗), "行");
	按暂停(窗);
	tree.tap(设置按钮.screen_rect().center());
	tree.step(0.3);
	tree.tap(窗.继续游戏按钮->screen_rect().center());
	tree.step(0.5);
	EXPECT_EQ(暂停显示(窗), "行");

	Stats 属性;
	找<复活面板>(窗, "复活界面").请求显示复活面板(属性);
	窗.点击按钮->press();
	EXPECT_EQ(暂停显示(窗), "停幕▶");
	窗.free_now();
	EXPECT_FALSE(tree.paused()); // the next scene doesn't begin paused
}

TEST_F(Hud, no_order_in_which_panels_close_leaves_a_wrong_pause) {
	Stats 属性;
	for (bool 玩家暂停 : {false, true})
		for (std::array 次序{0, 1, 2};;) {
			auto& 窗 = 放上界面();
			auto& 宝箱 = 窗.make_child<试宝箱>("宝箱开启界面");
			auto& 设置 = 找(窗, "设置界面");
			auto& 复活 = 找<复活面板>(窗, "复活界面");
			if (玩家暂停) 按暂停(窗);
			设置.set_visible(true);
			过一帧();
			窗.播放宝箱开启界面({}, {});
			复活.请求显示复活面板(属性);
			for (int 哪个 : 次序) {
				EXPECT_TRUE(tree.paused());
				if (哪个 == 0) 宝箱.关上();
				if (哪个 == 1) 设置.set_visible(false);
				if (哪个 == 2) 复活.free_now(); // this also ends the pause that the panel has caused
				过一帧();
			}
			EXPECT_EQ(暂停显示(窗), 玩家暂停 ? "停幕字▶" : "行");
			窗.free_now();
			EXPECT_FALSE(tree.paused());
			if (!std::ranges::next_permutation(次序).found) break;
		}
}

TEST_F(Hud, panels_hold_the_pause_and_the_players_own_outlasts_them) {
	auto& 窗 = 放上界面();
	const 宝箱结算上下文 结算{.source = "tiered_chest"};
	for (auto 打开 : {&主视口窗::播放宝箱开启界面, &主视口窗::播放事件奖励三选一, &主视口窗::播放物品三选一})
		EXPECT_FALSE((窗.*打开)({}, 结算)); // refused, because the interface has no such panel
	窗.child("核心选择界面")->free_now();
	EXPECT_FALSE(窗.播放核心选择界面(来客, 控制器));
	EXPECT_EQ(暂停显示(窗), "行");

	auto& 宝箱 = 窗.make_child<试宝箱>("宝箱开启界面");
	auto& 核心 = 窗.make_child<试站点界面>("核心选择界面");
	for (bool 之前已暂停 : {false, true}) {
		if (之前已暂停) 按暂停(窗);
		EXPECT_TRUE(窗.播放宝箱开启界面({}, 结算));
		EXPECT_TRUE(窗.播放物品三选一({}, 结算)); // another request while the panel is still open
		EXPECT_EQ(宝箱.模式, 宝箱模式::物品三选一);
		EXPECT_EQ(宝箱.来源, Id("tiered_chest"));
		EXPECT_EQ(暂停显示(窗), "停");
		窗.结束宝箱事件暂停();
		EXPECT_EQ(暂停显示(窗), "停");
		按暂停(窗);
		EXPECT_EQ(暂停显示(窗), "停");
		宝箱.关上();
		EXPECT_EQ(暂停显示(窗), 之前已暂停 ? "停幕字▶" : "行");

		EXPECT_TRUE(窗.播放核心选择界面(来客, 控制器));
		EXPECT_EQ(暂停显示(窗), "停");
		核心.关上();
		EXPECT_EQ(tree.paused(), true);
		过一帧();
		EXPECT_EQ(tree.paused(), 之前已暂停);
	}

	// A choice event ends the pause after its chest has been closed. If another panel is open, the pause goes on.
	窗.播放宝箱开启界面({}, 结算);
	窗.结束通用事件宝箱暂停();
	EXPECT_TRUE(tree.paused());
	宝箱.关上();
	窗.结束通用事件宝箱暂停();
	EXPECT_EQ(暂停显示(窗), "行");
	窗.播放核心选择界面(来客, 控制器);
	窗.结束通用事件宝箱暂停();
	EXPECT_EQ(暂停显示(窗), "停");
}

TEST_F(Hud, stations_do_not_pause_but_bars_make_room_for_them) {
	auto& 窗 = 放上界面();
	for (Id 真的 : {Id("技能面板节点"), Id("背包面板节点"), Id("奇迹物栏面板")}) 窗.child(真的)->free_now();
	auto& 技能面板节点 = 窗.make_child<Control>("技能面板节点");
	auto &技能面板 = 技能面板节点.make_child<试让位>("技能面板1"),
	     &第二个 = 技能面板节点.make_child<试让位>("技能面板2");
	auto& 快捷栏 = 窗.make_child<Control>("背包面板节点").make_child<试让位>("快捷栏面板");
	auto& 奇迹物栏 = 窗.make_child<试让位>("奇迹物栏面板");
	const std::tuple<const char*, bool (主视口窗::*)(Node2D&, 站点控制器&)> 各站点[] = {
	    {"整顿状态界面", &主视口窗::播放整顿状态界面},
	    {"商店购买界面", &主视口窗::播放商店购买界面},
	    {"魔法治炼界面", &主视口窗::播放魔法治炼界面},
	    {"通用事件界面", &主视口窗::播放通用事件界面},
	};
	for (auto& [名称, 打开] : 各站点) {
		if (auto 真的 = 窗.child(Id(std::string(名称)))) 真的->free_now();
		EXPECT_FALSE((窗.*打开)(来客, 控制器)) << 名称;
		auto& 界面 = 窗.make_child<试站点界面>(Id(std::string(名称)));
		EXPECT_TRUE((窗.*打开)(来客, 控制器)) << 名称;
		EXPECT_EQ(界面.打开次数, 1) << 名称;
		EXPECT_EQ(暂停显示(窗), "行") << 名称;
		EXPECT_TRUE(技能面板.让开 && 第二个.让开 && 快捷栏.让开 && 奇迹物栏.让开) << 名称;
		if (Id(std::string(名称)) == "通用事件界面")
			窗.关闭通用事件界面();
		else
			界面.关上();
		过一帧();
		EXPECT_FALSE(技能面板.让开 || 第二个.让开 || 快捷栏.让开 || 奇迹物栏.让开) << 名称;
	}
}

TEST_F(Hud, nothing_shines_through_a_panel_or_looks_out_behind_it) {
	auto& 窗 = 放上界面();
	auto& 视野镜 = tree.root().make_child<Layer>("后排视野镜");
	窗.后排视野镜 = 视野镜;
	auto &选择 = 找(窗, "通用事件界面"), &祭坛 = 找(窗, "核心选择界面"), &战场文字 = 找(窗, "战场文字");
	选择.set_visible(true);
	tree.step(0.3);
	EXPECT_FALSE(视野镜.visible());
	EXPECT_EQ(选择.tint.a, 1);
	for (bool 盖住 : {true, false}) {
		祭坛.set_visible(盖住);
		tree.step(0.3);
		EXPECT_EQ(选择.tint.a, 盖住 ? 0 : 1);
		EXPECT_EQ(战场文字.tint.a, 盖住 ? 0 : 1);
	}
	选择.set_visible(false);
	过一帧();
	EXPECT_TRUE(视野镜.visible());

	Stats 属性;
	找<复活面板>(窗, "复活界面").请求显示复活面板(属性);
	tree.step(0.3);
	EXPECT_FALSE(找(窗, "背包面板节点").visible());
}

// --- Levels

namespace {
class Levels : public Hud {
protected:
	主角色 &战士 = 放上英雄("warrior_1", 0), &游侠 = 放上英雄("ranger_1", -100);
	主视口窗& 窗 = 放上界面();
	升级请求队列& 队列 = *窗.first<升级请求队列>();

	Levels() { 过一帧(); }
	void 没有升级界面() { 窗.child("获取技能界面")->free_now(); }
	试升级界面& 放上升级界面() {
		没有升级界面();
		return 窗.make_child<试升级界面>("获取技能界面");
	}
	static void 升级(主角色& 角色) { 角色.child<LevelNode>("Level_node")->调试强制升级一级(); }
	std::string 待处理() {
		std::string 文本;
		const Value 快照 = 队列.导出本局存档();
		for (auto& 条目 : *快照["pending_level_up_requests"].as_list())
			文本 += std::to_string(条目.get("request_id", 0)) + 条目.get("character_id", "") + " ";
		return 文本;
	}
};
}

TEST_F(Levels, each_level_is_served_in_its_turn_on_the_open_choice) {
	auto& 界面 = 放上升级界面();
	窗.child("技能面板节点")->free_now();
	auto& 技能面板 = 窗.make_child<Control>("技能面板节点");
	技能面板.make_child<Control>("技能面板1").set_rect({{8, 684}, {344, 80}});
	const Vec2 技能上方(0, 724 - 390 - 240);
	升级(战士);
	升级(游侠);
	升级(游侠);
	EXPECT_EQ(待处理(), "1warrior_1 2ranger_1 3ranger_1 ");
	tree.step(1.9);
	EXPECT_EQ(界面.取经过(), "");
	tree.step(0.2);
	EXPECT_EQ(界面.取经过(), "warrior_1 ");
	EXPECT_EQ(界面.偏移, 技能上方);
	EXPECT_EQ(暂停显示(窗), "停");
	EXPECT_EQ(待处理(), "1warrior_1 2ranger_1 3ranger_1 ");

	界面.升级选择已应用();
	EXPECT_EQ(待处理(), "2ranger_1 3ranger_1 ");
	技能面板.set_shift({0, 78}); // a camp has moved the skill panels away
	界面.选择();
	EXPECT_EQ(界面.取经过(), "ranger_1 ");
	EXPECT_EQ(界面.偏移, 技能上方);
	// When the player closes a choice without choosing, the next one follows after a while.
	界面.关上();
	EXPECT_EQ(暂停显示(窗), "行");
	tree.step(2.9);
	EXPECT_EQ(界面.取经过(), "");
	tree.step(0.2);
	EXPECT_EQ(界面.取经过(), "ranger_1 ");
	界面.选择();
	EXPECT_EQ(暂停显示(窗), "行");
	EXPECT_EQ(待处理(), "");
	tree.step(4);
	EXPECT_EQ(界面.取经过(), "");
	界面.升级选择已应用(); // a choice without a new level, which must not break anything
	EXPECT_TRUE(队列.验证本局存档(队列.导出本局存档()));
}

TEST_F(Levels, a_new_level_is_heard_once_for_all_heroes_but_not_when_it_is_restored) {
	tree.root().make_child<SoundManager>("SoundManager");
	升级(战士);
	升级(游侠);
	EXPECT_EQ(tree.heard("SFX_LEVEL_UP"), 1);
	tree.step(1);
	auto& 等级 = *战士.child<LevelNode>("Level_node");
	EXPECT_TRUE(等级.导入本局存档(Value::Dict{{"level", 5}, {"experience", 0}}));
	EXPECT_EQ(tree.heard("SFX_LEVEL_UP"), 1);
	升级(战士);
	EXPECT_EQ(tree.heard("SFX_LEVEL_UP"), 2);
}

TEST_F(Levels, the_choice_waits_for_chests_altars_and_settings) {
	auto& 界面 = 放上升级界面();
	auto& 宝箱 = 窗.make_child<试宝箱>("宝箱开启界面");
	auto& 祭坛 = 找(窗, "核心选择界面");
	auto& 设置 = 找(窗, "设置界面");
	升级(战士);
	tree.step(1);
	窗.播放宝箱开启界面({}, {});
	tree.step(3);
	宝箱.关上();
	tree.step(0.9);
	祭坛.set_visible(true);
	tree.step(3);
	祭坛.set_visible(false);
	tree.step(0.9);
	EXPECT_EQ(界面.取经过(), "");
	设置.set_visible(true);
	tree.step(1);
	EXPECT_EQ(界面.取经过(), "");
	设置.set_visible(false);
	tree.step(0.1);
	EXPECT_EQ(界面.取经过(), "warrior_1 ");
	界面.选择();
	EXPECT_EQ(暂停显示(窗), "行");

	// If a hero has been freed before his choice opens, the next hero's choice opens instead.
	升级(游侠);
	升级(战士);
	tree.step(1);
	游侠.free_now();
	tree.step(3.2);
	EXPECT_EQ(界面.取经过(), "warrior_1 ");
}

TEST_F(Levels, what_was_not_served_is_served_after_a_restore) {
	没有升级界面(); // there is no panel, so both new levels wait
	升级(战士);
	升级(游侠);
	tree.step(5);
	EXPECT_EQ(暂停显示(窗), "行");
	auto 快照 = 队列.导出本局存档();
	EXPECT_EQ(待处理(), "1warrior_1 2ranger_1 ");

	auto& 界面 = 窗.make_child<试升级界面>("获取技能界面");
	EXPECT_TRUE(队列.导入本局存档(Value::Dict()));
	tree.step(3);
	EXPECT_EQ(待处理(), "");
	EXPECT_TRUE(队列.导入本局存档(快照));
	EXPECT_EQ(队列.导出本局存档(), 快照);
	tree.step(2.1);
	EXPECT_EQ(界面.取经过(), "warrior_1 ");
	升级(战士);
	EXPECT_EQ(待处理(), "1warrior_1 2ranger_1 3warrior_1 ");

	auto 请求 = [](Value 标识, Value 角色) {
		return Value::List{Value::Dict{{"request_id", 标识}, {"character_id", 角色}}};
	};
	const char *序号 = "level_up_request_serial", *待 = "pending_level_up_requests",
	           *完成 = "completed_level_up_request_ids";
	const std::pair<Value::Dict, Id> 坏的[] = {
	    {{{"save_version", 2}}, "invalid_battle_ui_save_version"},
	    {{{"save_version", "x"}}, "invalid_battle_ui_save_version"},
	    {{{序号, -1}}, "invalid_level_up_request_serial"},
	    {{{序号, 1.5}}, "invalid_level_up_request_serial"},
	    {{{序号, 2}, {待, 3}}, "invalid_level_up_request_list"},
	    {{{序号, 2}, {完成, "x"}}, "invalid_level_up_request_list"},
	    {{{序号, 2}, {完成, Value::List{3}}}, "invalid_completed_level_up_request"},
	    {{{序号, 2}, {完成, Value::List{1, 1}}}, "invalid_completed_level_up_request"},
	    {{{序号, 2}, {完成, Value::List{"1"}}}, "invalid_completed_level_up_request"},
	    {{{序号, 2}, {待, Value::List{1}}}, "invalid_pending_level_up_request"},
	    {{{序号, 2}, {待, 请求(3, "warrior_1")}}, "invalid_pending_level_up_request"},
	    {{{序号, 2}, {待, 请求(Value::List(), "warrior_1")}}, "invalid_pending_level_up_request"},
	    {{{序号, 2}, {待, 请求(1, "warrior_1")}, {完成, Value::List{1}}}, "invalid_pending_level_up_request"},
	    {{{序号, 2}, {待, 请求(1, "somebody")}}, "missing_level_up_request_character"},
	    {{{序号, 2}, {待, 请求(1, 7)}}, "missing_level_up_request_character"},
	};
	for (auto& [坏快照, 原因] : 坏的) {
		EXPECT_EQ(队列.验证本局存档(坏快照).reason, 原因);
		EXPECT_EQ(队列.导入本局存档(坏快照).reason, 原因);
	}
	EXPECT_EQ(待处理(), "1warrior_1 2ranger_1 3warrior_1 ");
}

// --- Stage and hints

namespace {
class Hints : public Hud {
protected:
	Event_system& 系统 = tree.root().make_child<Event_system>("Event_system");
	SaveManager& 存档 = tree.root().make_child<SaveManager>("SaveManager");

	Hints() {
		系统.自动开始事件序列 = false;
		auto 条目 = make_resource<EncounterSpawnEntry>();
		条目.edit().敌人场景 = tree.resources().load<PackedScene>("objects/character/史莱姆");
		auto 事件 = make_resource<EncounterEventResource>();
		事件.edit().敌人生成列表 = {条目};
		系统.状态.本局事件序列.assign(10, 事件);
	}
	void 开始事件(int 索引) {
		系统.状态.上下文.emplace().global_index = 索引;
		系统.事件开始(*系统.状态.本局事件序列[0]);
	}
	提醒气泡* 气泡(主视口窗& 窗, const char* 名称) {
		return dynamic_cast<提醒气泡*>(窗.first([&](Node& 节点) { return 节点.name() == Id(std::string(名称)); }));
	}
};
}

TEST_F(Hints, the_stage_grows_with_the_run) {
	auto& 标签 = 找<Label>(放上界面(), "事件阶段标签");
	const char* 阶段[] = {"I", "II", "II", "III", "III", "IV", "IV", "V", "V", "V"};
	for (int i = 0; i < 10; i++) {
		开始事件(i);
		EXPECT_EQ(标签.text(), std::string("当前阶段 ") + 阶段[i]);
	}
	开始事件(-1); // an event started by a debug tool, which isn't part of the run's plan
	EXPECT_EQ(标签.text(), "当前阶段 V");
}

TEST_F(Hints, each_comes_once_in_a_players_life) {
	auto& 面板 = tree.root().make_child<试弹窗>("背包主面板");
	auto& 包 = 面板.make_child<背包>("背包");
	auto& 窗 = 放上界面();
	auto &装备栏 = *气泡(窗, "提醒装备栏文本"), &背包栏 = *气泡(窗, "提醒背包栏文本");
	开始事件(4);
	EXPECT_FALSE(装备栏.visible() || 存档.是否已展示装备栏提醒());
	开始事件(5);
	EXPECT_TRUE(装备栏.visible() && 存档.是否已展示装备栏提醒());
	tree.step(0.5);
	tree.tap(装备栏.screen_rect().center());
	tree.step(0.5);
	EXPECT_FALSE(装备栏.visible());
	开始事件(6);
	EXPECT_FALSE(装备栏.visible());

	包.尝试添加物品(make_resource<ItemResource>());
	面板.set_visible(true);
	EXPECT_FALSE(背包栏.visible());
	面板.set_visible(false);
	包.尝试添加物品(make_resource<MiracleItemResource>());
	面板.set_visible(true);
	EXPECT_TRUE(背包栏.visible());
	tree.step(5);
	tree.pause();
	tree.step(5);
	EXPECT_TRUE(背包栏.visible());
	tree.pause(false);
	tree.step(3);
	EXPECT_FALSE(背包栏.visible());

	auto& 熔炉 = *窗.first<魔法治炼弹窗>();
	auto& 魔法栏 = *气泡(窗, "提醒魔法栏文本");
	熔炉.治炼主控已打开();
	EXPECT_TRUE(魔法栏.visible());
	熔炉.离开治炼主控面板();
	过一帧();
	EXPECT_FALSE(魔法栏.visible());

	窗.free_now();
	auto& 下一场 = 放上界面();
	过一帧();
	EXPECT_FALSE(下一场.first<提醒气泡>());
}

TEST_F(Hints, none_comes_with_a_choice_event) {
	auto& 面板 = tree.root().make_child<试弹窗>("背包主面板");
	面板.make_child<背包>("背包").尝试添加物品(make_resource<MiracleItemResource>());
	auto& 窗 = 放上界面();
	for (bool 选择 : {true, false}) {
		系统.状态.当前事件 = 选择 ? make_resource<GeneralChoiceEventResource>() : 系统.状态.本局事件序列[0];
		开始事件(5);
		面板.set_visible(true);
		for (auto 名称 : {"提醒装备栏文本", "提醒背包栏文本"}) EXPECT_NE(气泡(窗, 名称)->visible(), 选择);
		EXPECT_NE(存档.是否已展示装备栏提醒(), 选择);
		面板.set_visible(false);
	}
}

TEST_F(Hints, who_has_found_his_equipment_needs_no_hint) {
	auto& 窗 = 放上界面();
	找<人物面板节点>(窗, "人物面板节点").装备栏已展示(0);
	开始事件(5);
	EXPECT_FALSE(气泡(窗, "提醒装备栏文本")->visible() || 存档.是否已展示装备栏提醒());
}

/*
 * Plays the beginning, saving and continuing of runs in the battle scene, then a camp, and finally
 * whole runs in a separate program. A run is entered in two steps: the save manager prepares a new
 * or a saved run, then the change of scene carries it out. The bridge belongs to the scene, so a
 * test has to save or export through it before the scene changes. The save manager outlives the
 * change, and so do signals connected to it. Refusals are tested with spoiled copies of a real
 * save, so that one change at a time is the reason.
 */
#include "code/save_system/battle_save_bridge.h"
#include "code/save_system/save_manager.h"
#include "code/shop_item/shop_item.h"
#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/战场/战斗场景.h"
#include "code/战斗/level_node.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/物品/item_dic.h"
#include "code/物品/背包.h"
#include "code/玩家数据/player_data.h"
#include "code/站点/rest_station_controller.h"
#include "engine/data/seal.h"
#include "tests/battle.h"
#include "tests/fighters.h"
#include "外部资源/伤害跳字.h"

TEST_F(战斗开局, a_new_run_is_planned_and_saved_before_its_first_event) {
	开始新局();
	EXPECT_EQ(存档->获取本次进入模式(), 进入模式::进行中);
	auto 摘要 = 存档->获取本局存档摘要();
	// The first checkpoint is written on setting out, before an event is done, so a run left at
	// once can be continued.
	EXPECT_TRUE(摘要.success && 摘要.checkpoint_serial == 1 && 摘要.next_event_index == 0 && 摘要.event_count > 20);
	EXPECT_TRUE(存档->是否已经开始过首次探索());
	EXPECT_EQ(dynamic_cast<战斗场景*>(tree.current_scene())->获取主角色(), 世界()->child("战士1"));
	EXPECT_EQ(世界()->child("游侠1"), nullptr);
	// Numbers float up when health changes. Filling up the heroes at the start must not look like
	// healing.
	EXPECT_EQ(飘着的数字(), 0) << "nobody is healed by setting out";
}

TEST_F(战斗开局, the_ranger_joins_where_she_sets_out_and_where_she_was_saved) {
	auto& 玩家 = 取<PlayerData>();
	玩家.发放渡鸦铜币(1000);
	玩家.发放奇迹晶石(10);
	// The ranger is bought with the money and crystals from above before a party that includes her
	// sets out.
	玩家.尝试购买商品(tree.resources().load<ShopItem>("objects/永久商店/partner_ranger"));
	auto& 桥 = 开始新局("深入腹地事件编排", {"warrior_1", "ranger_1"});
	auto 游侠 = 世界()->child<Node2D>("游侠1");
	ASSERT_TRUE(游侠);
	EXPECT_EQ(游侠->scale(), Vec2(3, 3));
	EXPECT_LT(游侠->position().x, 世界()->child<Node2D>("战士1")->position().x - 300);

	// The experience raises his level, which has to be restored on continuing. The health that
	// comes with it must not appear as healing.
	世界()->child("战士1")->child<LevelNode>("Level_node")->增加经验(200);
	ASSERT_TRUE(桥.保存当前进度());
	ASSERT_TRUE(存档->准备继续本局());
	ASSERT_TRUE(进入战场());
	EXPECT_TRUE(世界()->child("游侠1"));
	EXPECT_EQ(飘着的数字(), 0) << "nobody is healed by coming back with his level";
}

TEST_F(战斗开局, a_continued_run_begins_once_and_with_all_that_was_saved) {
	auto& 桥 = 开始新局();
	取<GlobalData>().set_coin(50);
	// The hero reaches new levels, so skills can be chosen.
	世界()->child("战士1")->child<LevelNode>("Level_node")->增加经验(200);
	背包::查找(tree)->尝试添加物品(取<ItemDic>().获取物品("金铸件"));
	事件系统->事件开始(*make_resource<EncounterEventResource>());
	ASSERT_TRUE(桥.保存当前进度());
	// Exported now, because the bridge goes away with its scene.
	const Value 快照 = 桥.导出本局存档();
	std::string 经过;
	// Connected to the save manager, which survives the change of scene. The text keeps the order
	// of things: coins are reset to 0, then set to the saved 50, and the start is announced last
	// and once.
	取<GlobalData>().coin_changed.connect(*存档, [&](std::int64_t 金币) { 经过 += std::to_string(金币) + " "; });
	取<Global_stats>().本局开始.connect(*存档, [&] {
		经过 += "开始 ";
		// Whoever listens to the start may read any of these sections, so they must be complete
		// when the signal comes and not just some time later.
		const Value 现在 = tree.current_scene()->first<BattleSaveBridge>()->导出本局存档();
		for (auto 段 : {"event_system", "global_data", "inventory", "miracles", "characters", "battle_ui"})
			EXPECT_EQ(现在[段], 快照[段]);
	});
	ASSERT_TRUE(存档->准备继续本局());
	ASSERT_TRUE(进入战场());
	EXPECT_EQ(经过, "0 50 开始 ");
	// The item lies in the saved backpack and must be equipped from there once, not once more by
	// another section.
	EXPECT_EQ(取<MiracleController>().获取已装备数量(), 1);
}

TEST_F(战斗开局, what_cannot_be_continued_is_refused_before_anything_changes) {
	auto& 桥 = 开始新局();
	const Value 快照 = 桥.导出本局存档();
	// The untouched save is valid, so each refusal below comes from the one change made to it.
	EXPECT_TRUE(桥.验证本局存档(快照));
	struct 例 {
		const char* 原因;
		std::function<void(Value::Dict&)> 改坏;
	};
	auto 角色 = [](Value::Dict& 快照) -> Value::List& { return *快照["characters"].as_list(); };
	// Takes the character by value, so a renamed copy can be added while the entry in the list
	// stays as it is.
	auto 叫作 = [](Value 角色, const char* 标识) { return (*角色.as_dict())["character_id"] = 标识, 角色; };
	for (auto& 一例 : {
	         // The list may be neither empty nor have three entries. Further cases spoil a single
	         // entry, its id, or a value inside a section.
	         例{"invalid_character_list", [&](auto& 快照) { 角色(快照).clear(); }},
	         例{"invalid_character_list", [&](auto& 快照) { 角色(快照).resize(3, 角色(快照)[0]); }},
	         例{"invalid_character_entry",
	            [&](auto& 快照) {
		            角色(快照)[0] = 1;
	            }},
	         例{"invalid_character_id", [&](auto& 快照) { 角色(快照).push_back(Value(角色(快照)[0])); }},
	         例{"unknown_character_id",
	            [&](auto& 快照) {
		            角色(快照)[0] = 叫作(角色(快照)[0], "mage_1");
	            }},
	         例{"missing_required_character",
	            [&](auto& 快照) {
		            // The id is a known one, but now the warrior is absent from the list. The next
		            // case keeps him and adds her, and then it fails because this run has no
		            // ranger in its scene.
		            角色(快照)[0] = 叫作(角色(快照)[0], "ranger_1");
	            }},
	         例{"missing_character_instance",
	            [&](auto& 快照) { 角色(快照).push_back(叫作(角色(快照)[0], "ranger_1")); }},
	         例{"invalid_level", [&](auto& 快照) { (*角色(快照)[0].as_dict())["level"].as_dict()->set("level", 99); }},
	         例{"missing_core_resource",
	            [&](auto& 快照) { (*角色(快照)[0].as_dict())["core"].as_dict()->set("core_id", "no_core"); }},
	         例{"negative_economy_value", [&](auto& 快照) { 快照["global_data"].as_dict()->set("coin", -1); }},
	     }) {
		Value 坏 = 快照;
		一例.改坏(*坏.as_dict());
		EXPECT_EQ(桥.验证本局存档(坏).reason, Id(std::string_view(一例.原因)));
	}
	EXPECT_EQ(桥.导出本局存档(), 快照);
}

TEST_F(战斗开局, a_battle_that_cannot_begin_sends_the_player_back_and_says_why) {
	LogCapture 日志;
	EXPECT_FALSE(进入战场()); // there is no run to play
	EXPECT_TRUE(日志.has(LogLevel::Warning, "invalid_battle_entry_mode"));
	EXPECT_EQ(提醒.size(), 1u);

	// A saved run with a hero who isn't in the scene can't begin. Nothing of this save may reach the next run.
	auto& 桥 = 开始新局();
	// These coins must not turn up in the run that begins at the end of the test.
	取<GlobalData>().set_coin(500);
	Value 坏 = 桥.导出本局存档();
	坏.as_dict()->erase("global_stats");
	(*坏.as_dict())["event_system"] = 1;
	// Written directly through the save manager, without the bridge that would have refused it.
	// Preparing to continue still succeeds, and the damage is noticed on entering the battle.
	存档->写入本局检查点(坏);
	ASSERT_TRUE(存档->准备继续本局());
	EXPECT_FALSE(进入战场());
	EXPECT_EQ(提醒.back(), "冒险没能开始：保存的进度已损坏");
	// The entry mode is cleared after the failure, so that a later change of scene doesn't try the
	// same run again.
	EXPECT_EQ(存档->获取本次进入模式(), Id());
	开始新局();
	EXPECT_EQ(取<GlobalData>().coin(), 0);
}

TEST_F(战斗开局, events_are_saved_but_not_those_of_testers) {
	auto& 桥 = 开始新局();
	std::string 经过;
	// Limits the extra requests to the first checkpoint. Otherwise each written checkpoint would
	// ask for the next one.
	bool 再要求 = true;
	事件检查点 检查点{.event_context = {.is_debug = false}};
	存档->本局检查点已写入.connect(桥, [&](std::int64_t 序号, std::int64_t) {
		经过 += std::to_string(序号);
		// Requests two more checkpoints while this one is still being written.
		for (int i = 0; 再要求 && i < 2; i++) 事件系统->事件检查点就绪(检查点);
		再要求 = false;
	});
	事件系统->事件检查点就绪(检查点);
	// The number is 2 because setting out wrote checkpoint 1. The requests made during writing
	// wait for the next frame.
	EXPECT_EQ(经过, "2");
	tree.frame(0);
	EXPECT_EQ(经过, "23"); // a single further checkpoint is enough for both requests
	检查点.event_context.is_debug = true;
	事件系统->事件检查点就绪(检查点);
	tree.frame(0);
	EXPECT_EQ(经过, "23");
}

TEST_F(战斗开局, the_player_is_told_once_that_his_progress_is_not_saved) {
	开始新局();
	auto 存 = [&](int 次数) {
		for (int i = 0; i < 次数; i++) 事件系统->事件检查点就绪({.event_context = {.is_debug = false}});
	};
	// Three failures in a row give one message. The successful save at the end of a round ends the
	// series, so the failures of the second round are reported again.
	for (std::size_t 次 : {1, 2}) {
		FullDisk 满(tree);
		存(3);
		EXPECT_EQ(提醒, std::vector<std::string>(次, "进度没存上，请检查存储空间"));
		// Must come before the next save, or that save would fail as well and belong to the same
		// series.
		tree.files().fault = nullptr; // the disk has room again
		存(1);
	}
}

// --- A camp

TEST_F(战场, a_camp_holds_the_party_heals_it_and_raises_the_fallen) {
	// He walks ahead and she starts 200 px behind him. The camp reacts to the bodies of heroes
	// that touch its shape.
	auto &战士 = 放上英雄("warrior_1", -200), &游侠 = 放上英雄("ranger_1", -400);
	auto& 营地 = tree.root().make_child<RestStationController>("营地");
	营地.set_mask(layers::HeroBodies);
	营地.make_child<Shape>("形").set_size({100, 100});
	std::string 经过;
	营地.请求打开界面.connect(营地, [&](Node2D& 角色) { 经过 += 角色.name().str() + "开"; });
	营地.站点完成.connect(营地, [&] { 经过 += "完"; });
	战士.属性节点->设置血量(10);
	战士.属性节点->设置精力(1);
	// She has fallen and waits for a camp, so she can't be the one who opens it.
	游侠.属性节点->设置等待休息站复活(true);
	tree.step(3);
	EXPECT_EQ(经过, 战士.name().str() + "开");
	// Remembers where he stopped. He has to stay there until the camp is finished, within 1 px.
	const double 停在 = 战士.world_position().x;
	tree.step(1);
	EXPECT_NEAR(战士.world_position().x, 停在, 1);

	营地.执行休息恢复();
	EXPECT_TRUE(战士.属性节点->血量是否已满() && 战士.属性节点->精力是否已满());
	EXPECT_TRUE(游侠.属性节点->是否存活() && 游侠.属性节点->血量是否已满());
	// Raised where she fell, she would be far away, so she is placed 160 px behind him.
	EXPECT_NEAR(游侠.world_position().x, 停在 - 160, 1) << "she fell far behind";
	营地.结束站点();
	// Finishing twice must be harmless: the signal comes once, as the single 完 below shows.
	营地.结束站点();
	tree.step(1);
	EXPECT_EQ(经过, 战士.name().str() + "开完");
	EXPECT_GT(战士.world_position().x, 停在 + 50);
}

// --- Whole runs

static bool 跑完(const char* 选项) {
	// Runs the program that lies beside this one and waits for it. Its path is quoted for the
	// shell because it may contain spaces, but the options are not, so that they are split into
	// words. An exit status other than 0 means that a run failed.
	return std::system(("'" + beside_program("whole_run") + "' " + 选项).c_str()) == 0;
}

TEST(WholeRun, comes_to_an_ending_though_the_game_is_left_on_the_way) {
	EXPECT_TRUE(跑完("--seeds 1-3 --continue-every 10"));
}

TEST(WholeRun, begins_and_ends_in_the_camp) { EXPECT_TRUE(跑完("--career 1")); }

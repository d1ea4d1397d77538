/*
 * Plays short runs on a tree that holds the game's singletons and compares what they report.
 * GlobalData keeps the gold, Global_stats the kills, time, damage, revives and collected
 * currencies, and the ending of a run pays those currencies into PlayerData under the run id from
 * SaveManager. The fixture RunTest turns signals into texts in one list, so a test checks their
 * content and their order together. 出战 has to come before whatever needs an active run.
 */
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "code/事件系统/当前事件.h"
#include "code/战场/战斗场景.h"
#include "code/战斗/stats.h"
#include "code/战斗/永久货币敌人.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/物品/item_dic.h"
#include "code/玩家数据/player_data.h"
#include "engine/tree/canvas_node.h"
#include "tests/kit.h"
#include "tests/partners.h"

// A run's gold and statistics, from the first frame of a battle to the player's profile.

class 测试战场 : public Node, public 战斗场景 {
public:
	Node2D* 获取主角色() override { return nullptr; }
	Node* 获取主视口窗() override { return nullptr; }
	FIELDS(测试战场, Node)
};
DEFINE_FIELDS(测试战场)

namespace {
using 文本 = std::vector<std::string>;

struct 坏快照 {
	Value::Dict 快照;
	Id 原因;
};

// A miracle system for the tests: it keeps back up to 债务 of an income, and 拦截复活 lets it stop the
// revive panel. With a debt of 3, an income of 10 brings 7 and repays 3. The debt itself is not
// lowered here.
struct 奇迹节点 : Node, 安静奇迹 {
	std::int64_t 债务 = 0;
	bool 拦截复活 = false;

	金币结算 结算金币收入(std::int64_t 数量, Id 来源) override {
		auto 偿还 = std::min(数量, 债务);
		return {数量, 数量 - 偿还, 偿还, 来源};
	}
	bool 尝试拦截复活面板(Stats&) override { return 拦截复活; }
};
}

// --- Gold

TEST(GlobalData, all_income_passes_the_miracle_items) {
	TestTree tree;
	auto& 经济 = tree.root().make_child<GlobalData>("GlobalData");
	文本 信号;
	经济.coin_changed.connect(经济, [&](std::int64_t 金币) { 信号.push_back(std::to_string(金币)); });
	经济.金币收入结算.connect(经济, [&](const 金币结算& 结算) {
		信号.push_back(结算.来源.str() + std::to_string(结算.原始金币) + "/" + std::to_string(结算.到账金币) + "/" +
		               std::to_string(结算.偿还债务));
	});
	EXPECT_EQ(经济.增加金币(10).到账金币, 10);
	经济.增加金币(-5, "售出");
	tree.root().make_child<奇迹节点>("MiracleSystem").债务 = 3;
	经济.增加金币(10, "宝箱");
	EXPECT_EQ(信号, (文本{"10", "普通收入10/10/0", "售出0/0/0", "17", "宝箱10/7/3"}));

	// There are 17 coins, 10 and then 7. The refused 18 must take nothing, or the next payment
	// would fail. A negative price succeeds but must not add gold, hence the 0 at the end.
	EXPECT_FALSE(经济.尝试花费金币(18));
	EXPECT_TRUE(经济.尝试花费金币(17));
	EXPECT_TRUE(经济.尝试花费金币(-3));
	EXPECT_TRUE(经济.是否金币足够(-1));
	EXPECT_EQ(经济.coin(), 0);
}

TEST(GlobalData, is_saved_and_reset_with_its_run) {
	TestTree tree;
	auto& 经济 = tree.root().make_child<GlobalData>("GlobalData");
	经济.set_coin(5);
	经济.增加经营产出(6);
	经济.增加经营产出(-6);
	经济.增加全员最大生命诅咒扣减(7);
	经济.增加全员最大生命诅咒扣减(-4);
	经济.增加击败敌人数量();
	auto 快照 = 经济.导出本局存档();
	EXPECT_EQ(快照, Value(Value::Dict{
	                    {"coin", 5}, {"business_income", 6}, {"全员最大生命诅咒扣减", 7}, {"本局击败敌人数量", 1}}));

	经济.重置本局();
	EXPECT_EQ(经济.coin() + 经济.business_income() + 经济.获取全员最大生命诅咒扣减() + 经济.获取本局击败敌人数量(), 0);

	EXPECT_TRUE(经济.导入本局存档(快照));
	EXPECT_EQ(经济.导出本局存档(), 快照);
	EXPECT_TRUE(经济.验证本局存档(Value::Dict()));
	for (auto& 例 : {
	         坏快照{{{"coin", -1}, {"本局击败敌人数量", -1}}, "negative_economy_value"},
	         坏快照{{{"coin", std::nan("")}}, "negative_economy_value"},
	         坏快照{{{"business_income", "many"}}, "negative_economy_value"},
	         坏快照{{{"coin", 1}, {"全员最大生命诅咒扣减", -1}}, "negative_curse_value"},
	         坏快照{{{"coin", 1}, {"本局击败敌人数量", -2}}, "negative_enemy_kill_count"},
	     }) {
		// A refused save changes nothing, not even through its good entries: the 1 coin beside a
		// wrong curse value is not taken over.
		EXPECT_EQ(经济.导入本局存档(例.快照).reason, 例.原因);
		EXPECT_EQ(经济.导出本局存档(), 快照);
	}
	// A sum of large amounts never falls below 0.
	经济.导入本局存档(Value::Dict{{"coin", std::numeric_limits<std::int64_t>::max() - 1}});
	// From the maximum less 1, adding 5 would wrap round to a negative number, so the sum stops at
	// the maximum.
	经济.增加金币(5);
	EXPECT_EQ(经济.coin(), std::numeric_limits<std::int64_t>::max());
}

// --- The run

namespace {
struct 敌人节点 : Node, 永久货币敌人 {
	永久货币敌人类型枚举 类型 = 永久货币敌人类型枚举::普通敌人;
	bool 可掉落 = true;
	永久货币敌人类型枚举 获取永久货币敌人类型() const override { return 类型; }
	bool 可掉落永久货币() const override { return 可掉落; }
};

// An event system whose difficulty and run context a test can edit. While the context is marked as
// debug, it allows no drops of permanent currency.
struct 进程节点 : Node, 事件进程, 当前事件 {
	Res<EventDifficultyProfileData> 难度 = make_resource<EventDifficultyProfileData>();
	事件运行上下文 上下文;
	Id 获取当前编排阶段标识() const override { return {}; }
	Res<EncounterEventResource> 获取当前事件资源() const override { return nullptr; }
	bool 当前事件允许永久货币掉落() const override { return !上下文.is_debug; }
	bool 是否处于敌人已参战的事件() const override { return false; }
	Res<EventDifficultyProfileData> 获取当前难度事件配置() const override { return 难度; }
	std::span<const Res<EventDifficultyProfileData>> 获取可用难度事件配置() const override { return {&难度, 1}; }
	std::optional<事件运行上下文> 获取当前事件运行上下文() const override { return 上下文; }
};

// All singletons that a run needs, as the program makes them, and a battle to enter.
class RunTest : public testing::Test {
protected:
	// Declared first because the members after it put their nodes under this tree's root as they
	// are constructed, in the order of declaration. The references are good as long as the tree
	// lives.
	TestTree tree;
	Game& game = tree.root().make_child<Game>("Game");
	Global_stats& 统计 = tree.root().make_child<Global_stats>("Global_stats");
	GlobalData& 经济 = tree.root().make_child<GlobalData>("GlobalData");
	进程节点& 进程 = tree.root().make_child<进程节点>("Event_system");
	SaveManager& 存档 = tree.root().make_child<SaveManager>("SaveManager");
	PlayerData& 玩家 = tree.root().make_child<PlayerData>("PlayerData");
	文本 信号;

	RunTest() {
		auto 记下 = [this](const char* 名称) { return [this, 名称] { 信号.push_back(名称); }; };
		game.消息提醒.connect(game, [this](const std::string& 内容) { 信号.push_back(内容); });
		统计.本局开始.connect(统计, 记下("开始"));
		统计.杀敌数量变化.connect(统计, [this](int 数量) { 信号.push_back("杀敌" + std::to_string(数量)); });
		统计.请求显示复活面板.connect(统计, 记下("复活面板"));
		统计.角色组全灭.connect(统计, 记下("全灭"));
		统计.本局永久货币结算完成.connect(统计, [this](std::int64_t 铜币, std::int64_t 晶石) {
			信号.push_back("货币" + std::to_string(铜币) + "/" + std::to_string(晶石));
		});
		统计.本局统计已结算.connect(统计, [this](int 状态, double 秒数, int 数量) {
			// Time is given in tenths of a second, which hides small rounding errors: 结算1/5/2
			// means state 1, 0.5 s and 2 kills.
			信号.push_back("结算" + std::to_string(状态) + "/" + std::to_string(int(std::round(秒数 * 10))) + "/" +
			               std::to_string(数量));
		});
		tree.frame(0);
	}
	文本 取出信号() { return std::exchange(信号, {}); }

	// Begins a run from the menu, enters the battle and writes a checkpoint.
	void 出战() {
		EventDifficultyProfileData 配置;
		配置.set_path("objects/难度/x");
		ASSERT_TRUE(存档.准备开始新本局(&配置));
		tree.change_to<测试战场>();
		统计._sync_scene_context();
		存档.确认恢复完成(true);
		进程.上下文.run_id = 存档.获取当前对局标识();
		进程.上下文.is_debug = false;
	}
	// The enemy stays in the tree after its defeat, so a test can report it a second time. Its
	// Boss key comes from its object id, which keeps two Bosses apart in the daily tasks.
	敌人节点& 击败(永久货币敌人类型枚举 类型 = 永久货币敌人类型枚举::普通敌人) {
		auto& 敌人 = tree.root().make_child<敌人节点>("敌人");
		敌人.类型 = 类型;
		敌人.store().set(每日任务Boss键, Id("Boss" + std::to_string(敌人.object_id())));
		game.提交敌人被击败(敌人, {});
		return 敌人;
	}
};
}

TEST_F(RunTest, a_victory_reaches_the_players_profile) {
	auto 检查点 = [] {
		return Value::Dict{{"save_version", 4},
		                   {"inventory", Value::Dict{{"normal_slots", Value::List(25, Value::Dict())}}},
		                   {"characters", Value::List{Value::Dict{{"character_id", "warrior_1"}}}}};
	};
	出战();
	EXPECT_EQ(取出信号(), (文本{"开始", "杀敌0"}));
	EXPECT_TRUE(存档.写入本局检查点(检查点()));
	EXPECT_TRUE(tree.files().exists("saves/run_slot_0.sav"));
	tree.step(0.5);
	tree.pause();
	tree.step(5);
	tree.pause(false);

	auto& Boss = 击败(永久货币敌人类型枚举::中期Boss);
	// The same enemy reported twice is one kill; 杀敌2 comes from the next enemy.
	game.提交敌人被击败(Boss, {});
	击败();
	统计.尝试记录渡鸦铜币拾取(5);
	统计.尝试记录奇迹晶石拾取();
	EXPECT_EQ(统计.重试本局永久货币结算().reason, Id("run_not_finalized"));
	game.尝试请求进入结局(结局状态::胜利);
	EXPECT_EQ(取出信号(), (文本{"杀敌1", "杀敌2", "货币5/1", "结算1/5/2"}));
	EXPECT_EQ(玩家.获取渡鸦铜币数量(), 5);
	EXPECT_EQ(玩家.获取奇迹晶石数量(), 1);
	// The entries are challenge, boss and clear. The Boss and the victory count 1 each, the
	// ordinary enemy nothing.
	EXPECT_EQ(玩家.获取每日任务状态().进度, (std::array{0, 1, 1}));
	EXPECT_EQ(经济.获取本局击败敌人数量(), 2);
	EXPECT_FALSE(tree.files().exists("saves/run_slot_0.sav"));

	// Once decided, the ending stays the same until the next run, even after its scene has closed.
	击败();
	game.重置结局请求状态();
	game.尝试请求进入结局(结局状态::死亡);
	tree.change_to<Node>();
	tree.step(0.1);
	EXPECT_EQ(统计.尝试记录渡鸦铜币拾取(1).reason, Id("run_not_active"));
	EXPECT_EQ(统计.重试本局永久货币结算().reason, Id("already_settled"));
	EXPECT_EQ(统计.获取本局永久货币快照().run_raven_copper, 5);
	EXPECT_EQ(取出信号(), 文本());
}

TEST_F(RunTest, a_failed_payment_can_be_repeated) {
	出战();
	统计.尝试记录渡鸦铜币拾取(7);
	{
		FullDisk full(tree);
		game.尝试请求进入结局(结局状态::死亡);
		EXPECT_EQ(统计.重试本局永久货币结算().reason, Id("save_failed"));
	}
	auto 快照 = 统计.获取本局永久货币快照();
	EXPECT_FALSE(快照.settlement_success);
	EXPECT_EQ(快照.settlement_failure_reason, Id("save_failed"));
	EXPECT_EQ(玩家.获取渡鸦铜币数量(), 0);
	EXPECT_TRUE(统计.重试本局永久货币结算());
	EXPECT_TRUE(统计.本局永久货币是否已结算成功());
	EXPECT_EQ(玩家.获取渡鸦铜币数量(), 7);
	// The end of the run is reported although its payment failed, so 货币 comes after 结算 here, when
	// the retry succeeds. With a working disk it comes first.
	EXPECT_EQ(取出信号(), (文本{"开始", "杀敌0", "结算0/0/0", "货币7/0"}));
}

TEST_F(RunTest, a_run_that_was_paid_before_pays_nothing) {
	出战();
	统计.尝试记录渡鸦铜币拾取(7);
	// Pays this run's id in advance. The ending then adds 0 instead of the 7 collected, so the
	// balance stays at 3 rather than 10.
	玩家.发放本局永久货币(存档.获取当前对局标识(), 3, 0);
	game.尝试请求进入结局(结局状态::胜利);
	EXPECT_EQ(玩家.获取渡鸦铜币数量(), 3);
	EXPECT_EQ(取出信号(), (文本{"开始", "杀敌0", "货币0/0", "结算1/0/0"}));
}

TEST_F(RunTest, a_new_battle_begins_anew_and_an_abandoned_one_counts_nothing) {
	出战();
	击败();
	统计.上报我方伤害跳出(100);
	统计.消耗免费复活();
	统计.标记拓展包圣遗物本局已被获取("戒指");
	auto& 目录 = tree.root().make_child<ItemDic>("ItemDic");
	目录.记录商店购买成功("木剑");
	经济.set_coin(9);
	取出信号();
	tree.change_to<Node>();
	tree.step(0.1);
	EXPECT_EQ(取出信号(), 文本());
	EXPECT_EQ(统计.获取本局最高区间伤害(), 0);
	EXPECT_EQ(统计.获取免费复活剩余次数(), 1);
	EXPECT_FALSE(统计.拓展包圣遗物本局是否已被获取("戒指"));
	// Leaving the battle resets the statistics, but the gold stays until the next battle begins.
	EXPECT_EQ(经济.coin(), 9);

	tree.change_to<测试战场>();
	tree.step(0.1);
	EXPECT_EQ(经济.coin(), 0);
	EXPECT_EQ(目录.获取本局商店购买次数("木剑"), 0);
	tree.change_to<测试战场>();
	tree.step(0.1);
	EXPECT_EQ(取出信号(), (文本{"开始", "杀敌0", "开始", "杀敌0"}));
}

TEST_F(RunTest, the_best_damage_of_an_interval_counts) {
	出战();
	// Hits that are close enough in time add up. The hundreds fall at 1.1, 1.5 and 2.0 s of
	// unpaused time and share an interval, 300. Damage of 0 or less must not open one, since an
	// interval begun at 0.5 s would have ended before the last hit.
	auto 伤害 = [&](double 秒, int 数量) {
		tree.step(秒);
		统计.上报我方伤害跳出(数量);
	};
	伤害(0.5, 0);
	伤害(0.5, -5);
	伤害(0.1, 100);
	伤害(0.4, 100);
	tree.pause();
	tree.step(3);
	tree.pause(false);
	伤害(0.5, 100);
	EXPECT_EQ(统计.获取本局最高区间伤害(), 300);
	// At 2.2 s the interval is over, so 250 starts a new one instead of making 550.
	伤害(0.2, 250);
	EXPECT_EQ(统计.获取本局最高区间伤害(), 300);
	统计.结算当前伤害区间();
	伤害(0, 290);
	EXPECT_EQ(统计.获取本局最高区间伤害(), 300);
}

TEST_F(RunTest, a_restored_run_goes_on_with_what_was_saved) {
	出战();
	击败();
	统计.上报我方伤害跳出(50);
	统计.消耗广告复活();
	统计.标记拓展包圣遗物本局已被获取("戒指");
	统计.标记拓展包圣遗物本局已被获取("戒指");
	统计.尝试记录奇迹晶石拾取(2);
	auto 快照 = 统计.导出本局存档();
	EXPECT_EQ(快照["relic_pack_obtained_ids"], Value(Value::List{"戒指"}));
	tree.change_to<测试战场>();
	tree.step(0.1);
	取出信号();
	ASSERT_TRUE(统计.导入本局存档(快照));
	// No 开始 yet: the run begins only when the other nodes have read their parts of the save.
	EXPECT_EQ(取出信号(), 文本{"杀敌1"});
	EXPECT_EQ(统计.导出本局存档(), 快照);
	EXPECT_EQ(统计.获取广告复活剩余次数(), 0);
	tree.step(0.1);
	EXPECT_EQ(取出信号(), 文本());

	EXPECT_TRUE(统计.导入本局存档(Value::Dict{{"elapsed_seconds", 12.3456}, {"free_revives_used", 3}}));
	EXPECT_EQ(统计.导出本局存档()["elapsed_seconds"], Value(12.346));
	// An import keeps the count as stored: 1 free revive less 3 used gives −2. The next use brings
	// the count back into its range, and 0 are left.
	EXPECT_EQ(统计.获取免费复活剩余次数(), -2);
	统计.消耗免费复活();
	EXPECT_EQ(统计.获取免费复活剩余次数(), 0);
	auto 之前 = 统计.导出本局存档();
	// The negative_ reasons cover more than negative values: NaN, a fraction, a string and a count
	// as large as 1e12 are refused with them as well.
	for (auto& 例 : {
	         坏快照{{{"elapsed_seconds", std::nan("")}}, "negative_elapsed_time"},
	         坏快照{{{"elapsed_seconds", -0.1}}, "negative_elapsed_time"},
	         坏快照{{{"enemy_kills", 1e12}}, "negative_enemy_kills"},
	         坏快照{{{"max_burst_damage", -1}}, "negative_max_burst_damage"},
	         坏快照{{{"run_raven_copper", 0.5}}, "negative_run_raven_copper"},
	         坏快照{{{"run_miracle_crystal", "2"}}, "negative_run_miracle_crystal"},
	         坏快照{{{"free_revives_used", -1}}, "negative_free_revives_used"},
	         坏快照{{{"ad_revives_used", -1}}, "negative_ad_revives_used"},
	         坏快照{{{"relic_pack_obtained_ids", "戒指"}}, "invalid_relic_pack_obtained_ids"},
	     }) {
		EXPECT_EQ(统计.导入本局存档(例.快照).reason, 例.原因);
		EXPECT_EQ(统计.导出本局存档(), 之前);
	}
}

// --- Permanent currencies

TEST_F(RunTest, enemies_drop_by_their_kind_up_to_the_runs_limit) {
	using enum 永久货币敌人类型枚举;
	auto& 难度 = 进程.难度.edit();
	难度.普通敌人渡鸦铜币掉落概率 = 0.5;
	难度.精英敌人渡鸦铜币掉落概率 = 1.5;
	难度.单局渡鸦铜币上限 = 10;
	难度.中期Boss奇迹晶石掉落概率 = 0.2;
	难度.后期Boss奇迹晶石掉落概率 = 1;
	敌人节点 敌人;
	// Offers one scripted draw and tells whether it was used. An unused one is drawn here, so that
	// it can't slip into the next call.
	auto 铜币 = [&](永久货币敌人类型枚举 类型, double 抽到) {
		敌人.类型 = 类型;
		tree.random().script({抽到});
		int 数量 = 统计.判定渡鸦铜币掉落数量(敌人);
		// −1: no random number was used, so nothing could drop.
		if (tree.random().scripted()) tree.random().real(), 数量 = -1;
		return 数量;
	};
	auto 晶石 = [&](永久货币敌人类型枚举 类型, double 抽到) {
		敌人.类型 = 类型;
		tree.random().script({抽到});
		bool 掉落 = 统计.尝试判定Boss奇迹晶石掉落(敌人);
		return tree.random().scripted() ? tree.random().real(), -1 : int(掉落);
	};
	EXPECT_EQ(铜币(精英敌人, 0), -1); // no drop outside a run
	出战();
	EXPECT_EQ(铜币(普通敌人, 0.4), 1);
	// The draw must be below the chance; 0.5 against 0.5 drops nothing.
	EXPECT_EQ(铜币(普通敌人, 0.5), 0);
	EXPECT_EQ(铜币(精英敌人, 0.99), 2);
	EXPECT_EQ(铜币(中期Boss, 0), -1);
	EXPECT_EQ(晶石(精英敌人, 0), -1);
	EXPECT_EQ(晶石(中期Boss, 0.1), 1);
	EXPECT_EQ(晶石(中期Boss, 0.2), 0);
	EXPECT_EQ(晶石(后期Boss, 0.9), 1);

	EXPECT_EQ(统计.尝试记录渡鸦铜币拾取(0).reason, Id("invalid_amount"));
	EXPECT_EQ(统计.尝试记录渡鸦铜币拾取(9).run_raven_copper, 9);
	// With 9 of 10 coins the elite's drop is cut from 2 to 1, while a pickup of 2 is refused
	// whole.
	EXPECT_EQ(铜币(精英敌人, 0), 1);
	EXPECT_EQ(统计.尝试记录渡鸦铜币拾取(2).reason, Id("run_raven_copper_limit_reached"));
	EXPECT_TRUE(统计.尝试记录渡鸦铜币拾取(1));
	EXPECT_EQ(铜币(精英敌人, 0), 0);
	统计.尝试记录奇迹晶石拾取(std::numeric_limits<std::int64_t>::max());
	EXPECT_EQ(统计.尝试记录奇迹晶石拾取().reason, Id("currency_overflow"));

	难度.普通敌人渡鸦铜币数量 = 0;
	EXPECT_EQ(铜币(普通敌人, 0), -1);
	敌人.可掉落 = false;
	EXPECT_EQ(晶石(后期Boss, 0), -1);
	敌人.可掉落 = true;
	进程.上下文.is_debug = true;
	EXPECT_EQ(晶石(后期Boss, 0), -1);
}

// --- Fallen heroes

namespace {
class FallTest : public RunTest {
protected:
	奇迹节点& 奇迹 = tree.root().make_child<奇迹节点>("MiracleSystem");
	// Adds a hero to the current scene, so 出战 must have run. 致死保留 makes a deadly blow leave 1
	// health, so that a revive can be offered before the hero dies.
	Stats& 英雄(Id 名称) {
		auto 节点 = std::make_unique<Node2D>();
		节点->set_name(名称);
		节点->join_group("主角色");
		auto& 属性 = 节点->make_child<Stats>("Stats");
		属性.设置致死保留(true);
		tree.current_scene()->add(std::move(节点));
		return 属性;
	}
	// Checks the kept 1 health, then runs a frame, in which the outcome is decided: a panel, a
	// wait for the rest stop or death. Earlier signals are dropped first.
	void 致命一击(Stats& 属性) {
		tree.step(0.1);
		取出信号();
		属性.设置血量(0);
		EXPECT_EQ(属性.血量, 1);
		tree.frame(0.01);
	}
	void 用完复活机会() {
		统计.消耗免费复活();
		统计.消耗广告复活();
		统计.消耗广告复活();
		EXPECT_FALSE(统计.是否还有复活机会());
	}
};
}

TEST_F(FallTest, the_last_hero_is_offered_a_revive_and_then_dies) {
	出战();
	auto& 战士 = 英雄("战士1");
	致命一击(战士);
	EXPECT_EQ(取出信号(), 文本{"复活面板"});
	EXPECT_EQ(战士.血量, 1);
	EXPECT_TRUE(统计.是否还有复活机会());
	奇迹.拦截复活 = true;
	致命一击(战士);
	EXPECT_EQ(取出信号(), 文本());
	奇迹.拦截复活 = false;

	用完复活机会();
	std::vector<double> 震动;
	game.相机震动.connect(game, [&](double 强度) { 震动.push_back(强度); });
	致命一击(战士);
	EXPECT_EQ(战士.血量, 0);
	EXPECT_EQ(震动, std::vector{1.0});
	EXPECT_EQ(取出信号(), 文本{"全灭"});
	// The next signal comes after 2 s of real time, whatever the game's speed, and even in a pause.
	tree.pause();
	tree.step(1.9);
	EXPECT_EQ(取出信号(), 文本());
	tree.step(0.2);
	auto 结算 = 取出信号();
	ASSERT_EQ(结算.size(), 2u);
	EXPECT_TRUE(结算[1].starts_with("结算0/"));
}

TEST_F(FallTest, a_hero_goes_down_while_another_one_fights) {
	出战();
	auto &战士 = 英雄("战士12"), &游侠 = 英雄("游侠1");
	致命一击(战士);
	// The digits at the end of the node's name, 12 here, are left out of the message.
	EXPECT_EQ(取出信号(), 文本{"战士 倒下了，等待休息站复活"});
	EXPECT_TRUE(战士.是否等待休息站复活());
	致命一击(战士);
	EXPECT_EQ(取出信号(), 文本());
	致命一击(游侠);
	EXPECT_EQ(取出信号(), 文本{"复活面板"});
	用完复活机会();
	致命一击(游侠);
	EXPECT_EQ(取出信号(), 文本{"全灭"});

	// The player begins another battle before the end of this one is reported.
	tree.change_to<测试战场>();
	// 3 s is longer than the 2 s delay of the report, which must not reach the new run.
	tree.step(3);
	EXPECT_EQ(取出信号(), (文本{"开始", "杀敌0"}));
}

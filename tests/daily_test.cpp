#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/shop_item/saint_blessing_data.h"
#include "code/shop_item/补给/daily_chest_coin_shop_item.h"
#include "code/shop_item/补给/daily_refresh_ticket_shop_item.h"
#include "code/事件系统/当前事件.h"
#include "code/战斗/永久货币敌人.h"
#include "code/核心/本局见闻.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/player_data.h"
#include "tests/kit.h"

namespace {
constexpr std::int64_t 小时 = 3600, 一天 = 24 * 小时;
constexpr std::int64_t 中午 = 1'800'014'400; // 2027-01-15, 12:00

// Replaces the parts of a running battle that `PlayerData` uses.
struct 对局 : Node, 本局计时, 击败播报, 当前事件, 玩家提醒 {
	std::optional<事件运行上下文> 事件;
	std::optional<事件运行上下文> 获取当前事件运行上下文() const override { return 事件; }
};

struct 敌人 : Node, 永久货币敌人 {
	永久货币敌人类型枚举 类型 = 永久货币敌人类型枚举::中期Boss;
	永久货币敌人类型枚举 获取永久货币敌人类型() const override { return 类型; }
};

// The game at noon, with the test's own goods in the shop; start() starts the program again.
class DailyTest : public testing::Test {
protected:
	TestTree tree;
	对局& 本局 = tree.root().make_child<对局>("Game");
	SaveManager* 存档 = nullptr;
	PlayerData* 玩家 = nullptr;
	int 渡鸦铜币信号 = 0;

	DailyTest() {
		tree.clock().replace(中午);
		start();
	}
	void start() {
		if (玩家) 玩家->free_now();
		if (存档) 存档->free_now();
		存档 = &tree.root().make_child<SaveManager>("SaveManager");
		玩家 = &tree.root().make_child<PlayerData>("PlayerData");
		玩家->渡鸦铜币变化.connect(*玩家, [this] { 渡鸦铜币信号++; });
	}
	void 买下(Id 商品标识) {
		玩家->发放渡鸦铜币(1000);
		玩家->发放奇迹晶石(10);
		ASSERT_TRUE(玩家->尝试购买商品(玩家->获取商品(商品标识)));
	}
	void 开始对局() {
		EventDifficultyProfileData 难度;
		难度.set_path("objects/难度/x");
		难度.难度标识 = "normal";
		ASSERT_TRUE(存档->准备开始新本局(&难度));
		存档->确认恢复完成(true);
		本局.事件 = 事件运行上下文{.run_id = 存档->获取当前对局标识(), .is_debug = false};
	}
	void 击败(Id Boss标识, 永久货币敌人类型枚举 类型 = 永久货币敌人类型枚举::中期Boss) {
		敌人 敌人;
		敌人.类型 = 类型;
		if (!Boss标识.empty()) 敌人.store().set(每日任务Boss键, Boss标识);
		本局.敌人被击败(敌人, {});
	}
	int Boss进度() const { return 玩家->获取每日任务状态().进度[std::size_t(每日任务::击败Boss)]; }
	std::string 档案() { return tree.files().read("saves/profile_v1.sav").bytes; }
};
}

// --- Gifts

TEST_F(DailyTest, gifts_keep_to_the_days_limits) {
	EXPECT_TRUE(玩家->尝试领取每日渡鸦铜币(40));
	EXPECT_EQ(玩家->尝试领取每日渡鸦铜币(40).reason, Id("already_claimed_today"));

	struct {
		bool 广告;
		const char* 原因;
		int 之后次数;
	} 宝箱[] = {{true, "free_claim_unavailable", 0},
	            {false, "daily_chest_claimed", 1},
	            {false, "ad_required", 1},
	            {true, "daily_chest_claimed", 2},
	            {true, "daily_chest_claimed", 3},
	            {true, "daily_chest_limit_reached", 3},
	            {false, "daily_chest_limit_reached", 3}};
	for (auto& 次 : 宝箱) {
		auto 结果 = 玩家->尝试领取每日宝箱渡鸦铜币(10, 次.广告, 1);
		EXPECT_EQ(结果.reason, Id(std::string_view(次.原因)));
		EXPECT_EQ(结果.claim_count, 次.之后次数);
		EXPECT_EQ(结果.remaining_count, 3 - 次.之后次数);
	}
	EXPECT_EQ(玩家->尝试领取每日奇迹宝石(1, false).reason, Id("ad_required"));
	for (int i = 0; i < 5; i++) EXPECT_TRUE(玩家->尝试领取每日奇迹宝石(1, true));
	EXPECT_EQ(玩家->尝试领取每日奇迹宝石(1, true).reason, Id("daily_gem_limit_reached"));
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 70);
	EXPECT_EQ(玩家->获取奇迹晶石数量(), 8);
	EXPECT_EQ(渡鸦铜币信号, 4);

	start();
	EXPECT_TRUE(玩家->是否今日已领取渡鸦铜币());
	EXPECT_EQ(玩家->获取每日宝箱今日领取次数(), 3);
	EXPECT_EQ(玩家->获取每日奇迹宝石今日领取次数(), 5);
}

TEST_F(DailyTest, a_new_day_begins_when_somebody_asks) {
	玩家->尝试领取每日渡鸦铜币(40);
	玩家->尝试领取每日宝箱渡鸦铜币(10, false);
	玩家->标记今日已点击商店菜单();
	开始对局();
	玩家->记录每日任务挑战();
	auto 之前 = 档案();
	int 信号 = 0;
	玩家->每日渡鸦铜币领取状态变化.connect(*玩家, [&] { 信号++; });
	玩家->每日任务状态变化.connect(*玩家, [&] { 信号++; });

	tree.clock().advance(12 * 小时 - 1);
	EXPECT_TRUE(玩家->是否今日已领取渡鸦铜币());
	tree.step(2);
	EXPECT_FALSE(玩家->是否今日已领取渡鸦铜币());
	EXPECT_EQ(玩家->获取每日宝箱今日领取次数(), 0);
	EXPECT_TRUE(玩家->是否今日未点击商店菜单());
	EXPECT_EQ(玩家->获取每日任务状态(), (每日任务状态{每日任务数据::创建("2027-01-16")}));
	EXPECT_EQ(信号, 0);
	EXPECT_EQ(档案(), 之前);
	EXPECT_TRUE(玩家->尝试领取每日渡鸦铜币(40));
	EXPECT_EQ(玩家->尝试领取每日宝箱渡鸦铜币(10, false).claim_count, 1);
}

TEST_F(DailyTest, a_gift_that_cannot_be_written_is_not_given) {
	玩家->尝试领取每日宝箱渡鸦铜币(10, false);
	{
		FullDisk 满盘(tree);
		EXPECT_EQ(玩家->尝试领取每日渡鸦铜币(40).reason, Id("save_failed"));
		EXPECT_EQ(玩家->尝试领取每日宝箱渡鸦铜币(10, true).claim_count, 1);
		EXPECT_FALSE(玩家->尝试领取每日奇迹宝石(1, true));
		EXPECT_FALSE(玩家->标记今日已点击补给入口());
	}
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 10);
	EXPECT_EQ(玩家->获取奇迹晶石数量(), 0);
	EXPECT_EQ(渡鸦铜币信号, 1);
	EXPECT_TRUE(玩家->是否今日未点击补给入口());
	EXPECT_TRUE(玩家->尝试领取每日渡鸦铜币(40));
	EXPECT_TRUE(玩家->尝试领取每日宝箱渡鸦铜币(10, true));
}

TEST_F(DailyTest, refresh_tickets_for_copper_and_for_advertisements_have_a_limit_each) {
	DailyRefreshTicketShopItem 铜币券, 广告券;
	铜币券.渡鸦铜币价格 = 15;
	广告券.是否广告获得 = true;
	广告券.发放刷新券数量 = 2;
	EXPECT_EQ(玩家->尝试购买商店刷新券(铜币券).reason, Id("insufficient_raven_copper"));
	玩家->发放渡鸦铜币(40);
	EXPECT_TRUE(玩家->尝试购买商店刷新券(铜币券));
	EXPECT_EQ(玩家->尝试购买商店刷新券(铜币券).reason, Id("daily_refresh_ticket_limit_reached"));
	EXPECT_TRUE(玩家->尝试购买商店刷新券(广告券));
	EXPECT_EQ(玩家->尝试购买商店刷新券(广告券).reason, Id("daily_refresh_ticket_limit_reached"));
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 25);

	tree.clock().advance(一天);
	EXPECT_TRUE(玩家->尝试购买商店刷新券(铜币券));
	EXPECT_EQ(玩家->获取商店刷新券今日购买次数(true), 0);
	for (int 剩余 = 3; 剩余 >= 0; 剩余--) {
		EXPECT_TRUE(玩家->尝试用刷新券换刷新(3));
		EXPECT_EQ(玩家->获取商店刷新券数量(), 剩余);
	}
	EXPECT_EQ(玩家->尝试用刷新券换刷新(3).reason, Id("no_refresh_ticket"));
	EXPECT_EQ(玩家->获取积累刷新次数(), 12);
	铜币券.发放刷新券数量 = 0;
	EXPECT_EQ(玩家->尝试购买商店刷新券(铜币券).reason, Id("invalid_refresh_ticket_purchase"));
}

TEST_F(DailyTest, each_day_of_play_counts_once) {
	EXPECT_EQ(玩家->获取累计游玩天数(), 1);
	EXPECT_FALSE(玩家->记录今日游玩日期());
	玩家->标记今日已点击商店菜单();
	start();
	EXPECT_EQ(玩家->获取累计游玩天数(), 1);
	EXPECT_FALSE(玩家->是否今日未点击商店菜单());
	EXPECT_TRUE(玩家->是否今日未点击补给入口());
	EXPECT_EQ(玩家->标记今日已点击商店菜单().reason, Id("already_pressed_today"));
	tree.clock().advance(一天);
	start();
	EXPECT_EQ(玩家->获取累计游玩天数(), 2);
}

TEST_F(DailyTest, a_clock_that_is_wrong_for_a_start_costs_no_day_of_play) {
	tree.clock().advance(一天);
	start();
	struct 情况 {
		const char* 名称;
		std::int64_t 时间;
		int 天数;
	};
	for (auto [名称, 时间, 天数] : {情况{"before the game came out", 1'750'000'000, 0},
	                                {"a day early", 中午, 1},
	                                {"far ahead", 中午 + 100 * 一天, 3},
	                                {"right again", 中午 + 一天, 2}}) {
		SCOPED_TRACE(名称);
		tree.clock().replace(时间);
		start();
		EXPECT_TRUE(玩家->发放渡鸦铜币(1));
		EXPECT_EQ(玩家->获取累计游玩天数(), 天数);
	}
}

TEST(DailyChest, holds_copper_and_sometimes_crystals) {
	Resources 数据(DataFile::of_program());
	add_pictures(数据);
	auto 宝箱 = 数据.load<DailyChestCoinShopItem>("objects/每日补给/宝箱_免费");
	auto 广告宝箱 = 数据.load<DailyChestCoinShopItem>("objects/每日补给/宝箱_广告");
	ASSERT_TRUE(宝箱 && 宝箱->是否配置有效() && 广告宝箱 && 广告宝箱->是否配置有效());
	Random 随机(1);
	for (auto [运气, 晶石] : {std::pair(0.039, 2), {0.04, 1}, {0.139, 1}, {0.141, 0}}) {
		随机.script({std::int64_t(2), 运气});
		auto 奖励 = 宝箱->抽取奖励(随机);
		EXPECT_EQ(奖励->获取奖励描述(),
		          "获得20个渡鸦铜币" + (晶石 ? "，并获得" + std::to_string(晶石) + "个奇迹宝石" : std::string()));
	}
	EXPECT_EQ(宝箱->已获得渡鸦铜币数量, 0);
	LogCapture 日志;
	EXPECT_FALSE(DailyChestCoinShopItem().抽取奖励(随机));
	EXPECT_TRUE(日志.has(LogLevel::Error, "[每日宝箱金币商品] 奖励数量或权重配置无效。"));
}

// --- The trade cart

TEST_F(DailyTest, the_trade_cart_pays_what_it_shows) {
	EXPECT_EQ(玩家->尝试领取贸易小车收益().reason, Id("not_owned"));
	int 信号 = 0;
	玩家->贸易小车状态变化.connect(*玩家, [&](const 贸易小车状态& 状态) { 信号 += 状态.owned; });
	买下("growth_trade_cart");
	EXPECT_EQ(信号, 1);
	tree.clock().advance(小时 - 1);
	EXPECT_EQ(玩家->获取贸易小车状态().seconds_until_next, 1);
	EXPECT_EQ(玩家->尝试领取贸易小车收益().reason, Id("not_ready"));

	tree.clock().advance(1.5 * 小时 + 1);
	auto 状态 = 玩家->获取贸易小车状态();
	EXPECT_EQ(状态.completed_hours, 2);
	EXPECT_GE(状态.pending_raven_copper, 4);
	{
		FullDisk 满盘(tree);
		auto 结果 = 玩家->尝试领取贸易小车收益();
		EXPECT_EQ(结果.reason, Id("save_failed"));
		EXPECT_EQ(结果.claimed_hours, 2);
		EXPECT_EQ(结果.granted_raven_copper, 0);
	}
	start();
	auto 之前 = 玩家->获取渡鸦铜币数量();
	auto 结果 = 玩家->尝试领取贸易小车收益();
	EXPECT_EQ(结果.reason, Id("claimed"));
	EXPECT_EQ(结果.granted_raven_copper, 状态.pending_raven_copper);
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 之前 + 状态.pending_raven_copper);
	// The half hour that wasn't paid counts towards the next hour.
	EXPECT_EQ(结果.state.completed_hours, 0);
	EXPECT_EQ(结果.state.seconds_until_next, 小时 / 2);
	EXPECT_EQ(玩家->尝试领取贸易小车收益().reason, Id("not_ready"));
}

TEST_F(DailyTest, a_trade_cart_earns_up_to_its_limit_and_never_stops_for_good) {
	买下("growth_trade_cart");
	tree.clock().advance(6.5 * 小时);
	auto 状态 = 玩家->获取贸易小车状态();
	EXPECT_TRUE(状态.is_full);
	EXPECT_EQ(状态.completed_hours, 4);
	EXPECT_EQ(状态.seconds_until_next, 0);
	EXPECT_EQ(玩家->尝试领取贸易小车收益().state.seconds_until_next, 小时);
	tree.clock().advance(-2 * 小时); // the player has set the clock back
	EXPECT_EQ(玩家->尝试领取贸易小车收益().reason, Id("not_ready"));

	// After the next start of the game, the cart earns again. The same is true for a cart whose start time was never
	// stored.
	start();
	tree.clock().advance(小时);
	EXPECT_EQ(玩家->获取贸易小车状态().completed_hours, 1);
	长期玩家数据改动 没有开始;
	没有开始.贸易小车开始时间戳 = 0;
	ASSERT_TRUE(存档->保存长期玩家数据(没有开始));
	start();
	tree.clock().advance(小时);
	EXPECT_EQ(玩家->获取贸易小车状态().completed_hours, 1);
}

// --- The saint's blessing

TEST_F(DailyTest, the_blessing_cools_down_while_a_run_is_played) {
	EXPECT_EQ(玩家->尝试开始圣女祈福冷却().reason, Id("unavailable"));
	买下("growth_saint_blessing");
	{
		FullDisk 满盘(tree);
		EXPECT_FALSE(玩家->尝试开始圣女祈福冷却());
		EXPECT_TRUE(玩家->获取圣女祈福状态().available);
	}
	EXPECT_TRUE(玩家->尝试开始圣女祈福冷却());
	EXPECT_EQ(玩家->尝试开始圣女祈福冷却().reason, Id("unavailable"));
	tree.clock().advance(小时);
	EXPECT_EQ(玩家->获取圣女祈福状态().remaining_seconds, 180);

	auto 已存 = [&] { return 存档->获取长期玩家数据().圣女祈福冷却剩余秒数; };
	本局.游戏时间推进(9.5);
	EXPECT_EQ(玩家->获取圣女祈福状态().remaining_seconds, 171);
	EXPECT_EQ(已存(), 180);
	本局.游戏时间推进(0.75);
	EXPECT_EQ(已存(), 170);
	{
		FullDisk 满盘(tree);
		int 次数 = 0;
		tree.files().fault = [&](Files::Operation 操作, std::string_view) {
			次数 += 操作 == Files::Operation::Write;
			return FileError::Full;
		};
		for (int 秒 = 0; 秒 < 25; 秒++) 本局.游戏时间推进(1);
		EXPECT_EQ(次数, 2);
	}
	start();
	EXPECT_EQ(玩家->获取圣女祈福状态().remaining_seconds, 170);
	本局.游戏时间推进(169.75);
	EXPECT_EQ(玩家->获取圣女祈福状态().remaining_seconds, 1);
	本局.游戏时间推进(0.5);
	EXPECT_TRUE(玩家->获取圣女祈福状态().available);
	EXPECT_EQ(已存(), 0);

	// The longest cool-down that a profile can hold.
	ASSERT_TRUE(存档->保存圣女祈福冷却(std::numeric_limits<std::int64_t>::max()));
	start();
	本局.游戏时间推进(10);
	EXPECT_GT(玩家->获取圣女祈福状态().remaining_seconds, 0);
	EXPECT_GT(已存(), 0);
}

// --- Tasks

TEST_F(DailyTest, only_real_bosses_of_real_runs_count_and_each_once) {
	击败("a"); // doesn't count, because no run has begun
	开始对局();
	本局.事件->is_debug = true;
	击败("a");
	本局.事件->is_debug = false;
	本局.事件->run_id += "x";
	击败("a");
	本局.事件->run_id = 存档->获取当前对局标识();
	击败("a", 永久货币敌人类型枚举::精英敌人);
	击败({});
	EXPECT_EQ(Boss进度(), 0);

	击败("a");
	击败("a");
	EXPECT_EQ(Boss进度(), 1);
	start();
	EXPECT_EQ(Boss进度(), 1);
	击败("b"); // doesn't count, since no run has begun after the restart
	EXPECT_EQ(Boss进度(), 1);
	开始对局();
	for (auto 标识 : {"a", "b", "c", "d"}) 击败(Id(std::string_view(标识)), 永久货币敌人类型枚举::后期Boss);
	EXPECT_EQ(Boss进度(), 3);
}

TEST_F(DailyTest, a_task_is_paid_once) {
	开始对局();
	EXPECT_EQ(玩家->尝试领取每日任务奖励("clear").reason, Id("not_completed"));
	EXPECT_EQ(玩家->尝试领取每日任务奖励("别的").reason, Id("invalid_task"));
	{
		FullDisk 满盘(tree);
		玩家->记录每日任务通关(); // the finished task can't be saved yet
		EXPECT_EQ(玩家->尝试领取每日任务奖励("clear").reason, Id("save_failed"));
	}
	// As soon as the copper changes, this listener requests the same reward once more.
	std::vector<Id> 又领;
	玩家->渡鸦铜币变化.connect(*玩家, [&] { 又领.push_back(玩家->尝试领取每日任务奖励("clear").reason); });
	EXPECT_TRUE(玩家->获取每日任务状态().has_claimable);
	auto 结果 = 玩家->尝试领取每日任务奖励("clear");
	EXPECT_TRUE(结果);
	EXPECT_EQ(结果.granted_raven_copper, 30);
	EXPECT_EQ(结果.granted_miracle_crystal, 1);
	EXPECT_EQ(又领, std::vector<Id>{"already_claimed"});
	EXPECT_FALSE(玩家->获取每日任务状态().has_claimable);
	start();
	EXPECT_EQ(玩家->尝试领取每日任务奖励("clear").reason, Id("already_claimed"));
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 30);
	EXPECT_EQ(玩家->获取奇迹晶石数量(), 1);
}

TEST_F(DailyTest, progress_waits_for_the_disk_until_midnight) {
	开始对局();
	std::vector<std::string> 提醒;
	本局.消息提醒.connect(本局, [&](const std::string& 文本) { 提醒.push_back(文本); });
	{
		FullDisk 满盘(tree);
		击败("a");
		击败("b");
		EXPECT_FALSE(玩家->重试每日任务保存());
	}
	EXPECT_EQ(提醒, std::vector<std::string>(2, "每日任务进度保存失败，请检查存储空间后重试"));
	EXPECT_EQ(Boss进度(), 2);
	EXPECT_EQ(存档->获取长期玩家数据().每日任务.进度[1], 0);
	EXPECT_TRUE(玩家->重试每日任务保存());
	EXPECT_EQ(存档->获取长期玩家数据().每日任务.进度[1], 2);
	{
		FullDisk 满盘(tree);
		击败("c");
	}
	tree.clock().advance(一天);
	EXPECT_TRUE(玩家->重试每日任务保存());
	EXPECT_EQ(存档->获取长期玩家数据().每日任务.进度[1], 2);
	EXPECT_EQ(Boss进度(), 0);
}

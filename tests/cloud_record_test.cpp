#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/玩家数据/player_data.h"
#include "engine/system/json.h"
#include "tests/kit.h"

namespace {
constexpr std::int64_t 现在 = 1'800'000'000; // a day in January 2027
using 文本 = std::vector<std::string>;

// A phone with the game. The test can restart the game.
struct 设备 {
	TestTree tree;
	SaveManager* 档案 = nullptr;
	PlayerData* 玩家 = nullptr;

	设备() {
		tree.clock().replace(现在);
		启动();
	}
	void 启动() {
		for (Node* 旧 : {static_cast<Node*>(玩家), static_cast<Node*>(档案)})
			if (旧) 旧->free_now();
		档案 = &tree.root().make_child<SaveManager>("SaveManager");
		玩家 = &tree.root().make_child<PlayerData>("PlayerData");
	}
	std::string 今日() { return tree.clock().local().date(); }
	Value 导出() const { return 玩家->导出云存档数据(); }
	std::string 文件() { return tree.files().read("saves/profile_v1.sav").bytes; }
	void 买(Id 标识) { ASSERT_TRUE(玩家->尝试购买商品(玩家->获取商品(标识))); }
};

// Returns the record as it would come back from the cloud.
Value 经过网络(const Value& 记录) { return *parse_json(write_json(记录)); }

Value 换(Value 记录, std::string_view 键, std::optional<Value> 值) {
	auto& 字典 = *(*记录.as_dict())["player_data"].as_dict();
	值 ? 字典.set(键, *值) : void(字典.erase(键));
	return 记录;
}
Value 换版本(Value 记录, int 版本) {
	记录.as_dict()->set("schema_version", 版本);
	return 记录;
}
Value 任务(const std::string& 日期, Value::List Boss键) {
	int 次数 = int(Boss键.size());
	return Value::Dict{{"date", 日期},
	                   {"progress", Value::Dict{{"challenge", 1.0}, {"boss", 次数}, {"clear", 0}}},
	                   {"claimed", Value::List{"challenge"}},
	                   {"boss_keys", std::move(Boss键)}};
}
}

TEST(CloudRecord, carries_a_player_to_another_device) {
	设备 旧机, 新机;
	旧机.玩家->发放渡鸦铜币(5000);
	旧机.玩家->发放奇迹晶石(50);
	旧机.买("growth_trade_cart");
	旧机.买("growth_starting_health_potion");
	旧机.买("growth_starting_health_potion");
	旧机.买("growth_saint_blessing");
	EXPECT_TRUE(旧机.玩家->尝试开始圣女祈福冷却());
	EXPECT_TRUE(旧机.玩家->尝试领取每日渡鸦铜币(5));
	EXPECT_TRUE(旧机.玩家->尝试领取每日宝箱渡鸦铜币(5, false));
	EXPECT_TRUE(旧机.玩家->尝试领取每日奇迹宝石(1, true));
	EXPECT_TRUE(旧机.玩家->标记今日已点击商店菜单());
	EXPECT_TRUE(旧机.玩家->发放本局永久货币("1-1", 3, 0));
	EXPECT_TRUE(旧机.档案->标记事件难度已通关("both"));
	EXPECT_TRUE(旧机.档案->标记事件难度已通关("here"));
	长期玩家数据改动 改动;
	改动.已使用兑换码 = {{"both", "here"}};
	ASSERT_TRUE(旧机.档案->保存长期玩家数据(改动));
	auto 记录 = 旧机.导出();
	EXPECT_EQ(记录["schema_id"], Value("tolvane_player_data"));
	EXPECT_EQ(记录["schema_version"], Value(6));
	EXPECT_EQ(记录["saved_unix_time"], Value(现在));

	// Entries that only the new device has are kept, even those from a later version of the game.
	改动 = {};
	改动.已使用兑换码 = {{"both", "there"}};
	改动.已通关难度标识 = 改动.已使用兑换码;
	改动.积累刷新次数 = 3;
	ASSERT_TRUE(新机.档案->保存长期玩家数据(改动));
	ASSERT_TRUE(新机.档案->保存长期图鉴发现标识({"from_later"}));
	新机.启动();
	EXPECT_EQ(新机.玩家->应用云存档数据(经过网络(记录)).reason, Id("cloud_data_applied"));
	for (auto 何时 : {"at once", "after a restart"}) {
		SCOPED_TRACE(何时);
		for (auto 列表 : {"cleared_difficulty_ids", "used_redeem_codes"})
			记录 = 换(记录, 列表, Value::List{"both", "here", "there"});
		EXPECT_EQ(write_json(新机.导出()), write_json(记录));
		EXPECT_EQ(新机.玩家->获取积累刷新次数(), 3);
		EXPECT_EQ(新机.档案->获取长期图鉴发现标识(), 文本{"from_later"});
		新机.启动();
	}
}

TEST(CloudRecord, is_refused_whole_for_any_fault) {
	设备 机;
	机.玩家->发放渡鸦铜币(7);
	const auto 记录 = 机.导出();
	auto 改 = [&](std::string_view 键, Value 值) { return 换(记录, 键, std::move(值)); };
	auto 去 = [](Value 记录, std::string_view 键) {
		记录.as_dict()->erase(键);
		return 记录;
	};
	auto 坏任务 = 任务(机.今日(), {"a"});
	坏任务.as_dict()->set("boss_keys", Value::List());
	struct 例子 {
		Value 数据;
		const char *原因, *项 = "";
	};
	for (auto& [数据, 原因, 项] : std::initializer_list<例子>{
	         {{}, "wrong_schema"},
	         {Value::List{记录}, "wrong_schema"},
	         {去(记录, "schema_id"), "wrong_schema"},
	         {去(记录, "schema_version"), "unsupported_schema_version"},
	         {换版本(记录, 7), "unsupported_schema_version"},
	         {换版本(记录, 0), "unsupported_schema_version"},
	         {去(记录, "player_data"), "invalid_player_data"},
	         {换(记录, "daily_tasks", {}), "missing_daily_tasks"},
	         {改("daily_tasks", 坏任务), "invalid_daily_tasks"},
	         {改("raven_copper", "12"), "invalid_numeric_value", "raven_copper"},
	         {改("miracle_crystal", true), "invalid_numeric_value", "miracle_crystal"},
	         {改("raven_copper", 1e19), "invalid_numeric_value", "raven_copper"},
	         {改("saint_blessing_remaining_seconds", nullptr), "invalid_numeric_value",
	          "saint_blessing_remaining_seconds"},
	         {换(改("saint_blessing_ready_unix", "soon"), "saint_blessing_remaining_seconds", {}),
	          "invalid_numeric_value", "saint_blessing_ready_unix"},
	         {改("saint_blessing_remaining_seconds", -1), "invalid_blessing_cooldown"},
	         {改("shop_refresh_ticket_count", -1), "invalid_currency_amount"},
	         {改("daily_chest_claim_count", 4), "invalid_daily_chest_claim_count"},
	         {改("daily_gem_claim_count", 6), "invalid_daily_gem_claim_count"},
	         {改("shop_refresh_ticket_ad_count", -1), "invalid_refresh_ticket_purchase_count"},
	         {改("trade_cart_reward_seed", -1), "invalid_trade_cart_state"},
	         {改("shop_item_levels", Value::List()), "invalid_collection_value"},
	         {改("unlocked_shop_item_ids", "a"), "invalid_collection_value"},
	         {改("play_day_dates", Value::Dict()), "invalid_collection_value"},
	         {改("cleared_difficulty_ids", "a"), "invalid_collection_value"},
	     }) {
		SCOPED_TRACE(write_json(数据));
		auto 之前 = 机.文件();
		auto 结果 = 机.玩家->应用云存档数据(数据);
		EXPECT_FALSE(结果);
		EXPECT_EQ(结果.reason.text(), 原因);
		EXPECT_EQ(结果.field.text(), 项);
		EXPECT_EQ(机.文件(), 之前);
		EXPECT_EQ(机.导出(), 记录);
	}

	FullDisk 磁盘(机.tree);
	auto 结果 = 机.玩家->应用云存档数据(改("raven_copper", 8));
	EXPECT_EQ(结果.reason, Id("save_failed"));
	EXPECT_FALSE(结果.save_reason.empty());
	EXPECT_EQ(机.导出(), 记录);
}

TEST(CloudRecord, of_an_older_version_is_completed_and_cleaned) {
	设备 机;
	ASSERT_TRUE(机.玩家->应用云存档数据(换(机.导出(), "daily_tasks", 任务(机.今日(), {"a", "b"}))));
	EXPECT_TRUE(机.档案->标记事件难度已通关("won"));
	Value::Dict 玩家数据{{"raven_copper", 12.9},
	                     {"unlocked_shop_item_ids", Value::List{" d ", "d", "", 5}},
	                     {"shop_item_levels", Value::Dict{{" a ", 2.0}, {"b", 0}, {"", 3}, {"c", "x"}}},
	                     {"saint_blessing_ready_unix", 现在 + 100},
	                     {"play_day_dates", Value::List{"2026-9-7", "2026-09-05", "2099-01-01", "x"}},
	                     {"from_later", 1}};
	Value 记录 = Value::Dict{{"schema_id", "tolvane_player_data"}, {"schema_version", 5.0}, {"player_data", 玩家数据}};
	ASSERT_TRUE(机.玩家->应用云存档数据(记录));
	auto 得到 = 机.导出()["player_data"];
	EXPECT_EQ(得到["raven_copper"], Value(12));
	EXPECT_EQ(得到["unlocked_shop_item_ids"], Value(Value::List{"a", "d"}));
	EXPECT_EQ(得到["shop_item_levels"], Value(Value::Dict{{"a", 2}, {"d", 1}}));
	EXPECT_EQ(得到["saint_blessing_remaining_seconds"], Value(100));
	EXPECT_EQ(得到["play_day_dates"], Value(Value::List{"2026-09-07", 机.今日(), "2099-01-01"}));
	EXPECT_EQ(得到["cleared_difficulty_ids"], Value(Value::List{"won"}));
	EXPECT_EQ(机.玩家->获取累计游玩天数(), 2) << "one of them is still to come";
	EXPECT_EQ(机.玩家->获取每日任务状态().Boss键, (文本{"a", "b"}));
	EXPECT_EQ(机.玩家->应用云存档数据(换版本(记录, 6)).reason, Id("missing_daily_tasks"));
}

TEST(CloudRecord, replaces_goods_and_claims_and_tells_of_it) {
	设备 机;
	auto 之前 = 机.导出();
	机.玩家->发放渡鸦铜币(1000);
	机.买("growth_starting_health_potion");
	EXPECT_TRUE(机.玩家->尝试领取每日渡鸦铜币(5));
	文本 信号;
	auto 记下 = [&](std::string 名, auto... 值) { ((名 += " " + std::to_string(值)), ...), 信号.push_back(名); };
	机.玩家->渡鸦铜币变化.connect(*机.玩家, [&](std::int64_t 数量, std::int64_t 变化) { 记下("铜币", 数量, 变化); });
	机.玩家->每日渡鸦铜币领取状态变化.connect(*机.玩家, [&](bool 已领取) { 记下("领取", 已领取); });
	机.玩家->商品等级变化.connect(*机.玩家,
	                              [&](Id 标识, std::int64_t 等级, std::int64_t 最高) { 记下(标识.str(), 等级, 最高); });
	机.玩家->商品已解锁.connect(*机.玩家, [&](Id 标识, Id) { 记下("锁 " + 标识.str()); });
	机.玩家->云存档数据已应用.connect(*机.玩家, [&] { 记下("已应用"); });

	// A later version may sell more levels than this one.
	之前 = 换(之前, "shop_item_levels", Value::Dict{{"growth_shop_lock", 99}, {"from_later", 4}});
	auto 铜币 = 机.玩家->获取渡鸦铜币数量();
	ASSERT_TRUE(机.玩家->应用云存档数据(之前));
	auto 最高 = std::to_string(机.玩家->获取商品("growth_shop_lock")->获取最高等级());
	auto 血瓶最高 = std::to_string(机.玩家->获取商品("growth_starting_health_potion")->获取最高等级());
	EXPECT_EQ(信号,
	          (文本{"铜币 0 " + std::to_string(-铜币), "领取 0", "from_later 4 4", "锁 from_later",
	                "growth_shop_lock " + 最高 + " " + 最高, "锁 growth_shop_lock",
	                "growth_starting_health_potion 0 " + 血瓶最高, "锁 growth_starting_health_potion", "已应用"}));
	EXPECT_TRUE(机.玩家->尝试领取每日渡鸦铜币(5));
	机.玩家->发放渡鸦铜币(1000);
	机.买("growth_starting_health_potion");
	EXPECT_EQ(机.导出()["player_data"]["shop_item_levels"]["growth_shop_lock"], Value(99)) << "for the later version";
}

TEST(CloudRecord, keeps_the_better_of_the_same_days_tasks) {
	设备 机;
	auto 记录 = 机.导出();
	// Progress on today's tasks counts even if the disk was full and it could not be saved yet.
	EventDifficultyProfileData 难度;
	难度.set_path("objects/难度/x");
	难度.难度标识 = "normal";
	ASSERT_TRUE(机.档案->准备开始新本局(&难度));
	机.档案->确认恢复完成(true);
	{
		FullDisk 磁盘(机.tree);
		机.玩家->记录每日任务挑战();
	}
	ASSERT_TRUE(机.玩家->应用云存档数据(记录));
	机.启动();
	EXPECT_EQ(机.玩家->获取每日任务状态().进度[0], 1);

	机.玩家->应用云存档数据(换(记录, "daily_tasks", 任务(机.今日(), {"a", "b"})));
	机.玩家->应用云存档数据(换(记录, "daily_tasks", 任务(机.今日(), {"c", "d", "e"})));
	EXPECT_EQ(机.玩家->获取每日任务状态().Boss键, (文本{"a", "b", "c"}));
	机.玩家->应用云存档数据(换(记录, "daily_tasks", 任务("2027-01-01", {"a"})));
	EXPECT_EQ(机.玩家->获取每日任务状态().进度, (std::array{0, 0, 0}));
}

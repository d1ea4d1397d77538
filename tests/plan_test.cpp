#include "code/event_planning/派生种子.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/后期经济.h"
#include "code/事件系统/本局编排.h"
#include "code/事件系统/编排存档.h"
#include "code/奇迹系统/奇迹遭遇.h"
#include "code/核心/global_data.h"
#include "code/物品/item_resource.h"
#include "code/物品/relic_resource.h"
#include "code/物品/物品目录.h"
#include "code/站点/monster_bounty_event_data.h"
#include "engine/system/text.h"
#include "engine/tree/canvas_node.h"
#include "tests/kit.h"
#include "tests/partners.h"

// The plan of a run's events: how it is made and saved, and which events it adds for parties that lack good items.

namespace {
using 事件 = Res<EncounterEventResource>;
using 难度 = Res<EventDifficultyProfileData>;

// An event that ends as soon as it has begun.
struct 空事件 : EncounterEventResource {
	bool 是否有效() const override { return true; }
};

class Plan : public testing::Test {
protected:
	TestTree tree;
	SaveManager& 存档管理 = tree.root().make_child<SaveManager>("SaveManager");
	Event_system& 系统 = tree.add_scene<Event_system>("Event_system");
	本局编排& 编排 = *系统.编排;
	事件运行状态& 状态 = 系统.状态;

	事件 造事件(const char* 路径, EventType 类型 = EventType::ENEMY) {
		auto 新事件 = make_resource<空事件>();
		新事件.edit().事件类型 = 类型;
		新事件.edit().set_path(Id(std::string_view(路径)));
		tree.resources().add(新事件->path(), 新事件);
		return 新事件;
	}
	难度 造难度(const char* 标识, std::vector<EventStageProfileData> 阶段) {
		auto 新难度 = make_resource<EventDifficultyProfileData>();
		新难度.edit().难度标识 = Id(std::string_view(标识));
		新难度.edit().阶段配置列表 = std::move(阶段);
		新难度.edit().set_path(Id("难度/" + std::string(标识)));
		tree.resources().add(新难度->path(), 新难度);
		return 新难度;
	}
	std::int64_t 种子() { return 编排.获取本局事件编排快照().get("seed", -1); }
};
}

// --- Making a plan

TEST_F(Plan, comes_from_the_first_difficulty_and_the_seed_that_was_asked_for) {
	std::string 信号;
	系统.本局事件序列已生成.connect(系统, [&](int 数量, int 随机数量, std::int64_t 种子) {
		EXPECT_EQ(数量, 系统.获取本局事件总数());
		EXPECT_EQ(随机数量, std::ranges::count(状态.本局事件编排条目, true, &编排条目::is_random));
		信号 += std::to_string(种子) + " ";
	});
	系统.固定随机种子 = 7;
	tree.clock().advance(0.000003);
	状态.本局曾获得红色圣遗物 = true;
	状态.下一检查点事件索引 = 5;
	for (int 要求 : {12345, -1, 0}) EXPECT_TRUE(系统.重新生成本局事件序列(要求));
	EXPECT_EQ(信号, "12345 7 3 ");
	EXPECT_EQ(系统.获取当前难度事件配置(), 系统.可用难度事件配置[0]);
	EXPECT_EQ(状态.下一检查点事件索引, 0);
	EXPECT_TRUE(状态.本局曾获得红色圣遗物); // a new plan doesn't reset this, because it is still the same run

	EXPECT_EQ(编排.获取阶段内事件位置(0).index, 0);
	int 末尾 = 系统.获取本局事件总数() - 1;
	EXPECT_EQ(编排.获取阶段内事件位置(末尾).index, 编排.获取阶段内事件位置(末尾).count - 1);
	EXPECT_EQ(编排.获取阶段内事件位置(末尾 + 1).index, -1);
	EXPECT_EQ(编排.调试跳转到阶段("late").event_index, 末尾 + 1 - 编排.获取阶段内事件位置(末尾).count);
	EXPECT_EQ(编排.调试跳转到阶段("fallback").reason, Id("stage_not_found"));
}

TEST_F(Plan, where_two_stages_do_not_fit_another_seed_of_the_clock_helps_and_else_the_fixed_list) {
	// The first stage may end with a random rest. The second stage begins with a rest, and two in a row aren't allowed.
	auto 战斗 = 造事件("事件/战斗"), 休息 = 造事件("事件/休息", EventType::REST_STATION);
	系统.可用难度事件配置 = {造难度("难", {{.阶段标识 = "a",
	                                        .保底事件序列 = {战斗},
	                                        .随机事件池 = {{.事件资源 = 休息}, {.事件资源 = 造事件("事件/另一战斗")}},
	                                        .随机插入点 = {{.插入点标识 = "p", .位于保底事件之后索引 = 0}},
	                                        .当前阶段最大随机事件数量 = 1,
	                                        .阶段事件中位数量 = 2},
	                                       {.阶段标识 = "b", .保底事件序列 = {休息, 战斗}}})};
	系统.事件序列 = {造事件("事件/甲"), nullptr, 造事件("事件/乙")};
	LogCapture 日志;
	int 失败种子 = 1;
	for (;; 失败种子++) {
		ASSERT_TRUE(系统.重新生成本局事件序列(失败种子));
		if (状态.本局事件序列.size() == 2) break;
	}
	EXPECT_EQ(日志.count(LogLevel::Warning), 1);
	EXPECT_EQ(系统.获取当前难度事件配置(), nullptr);
	EXPECT_EQ(编排.获取当前难度标识(), 本局编排::兜底难度标识);
	auto& 条目 = 状态.本局事件编排条目[1];
	EXPECT_EQ(条目.event_instance_id, std::to_string(失败种子) + ":1:事件/乙");
	EXPECT_EQ(条目.event_seed, 失败种子 - 1 + 7919);
	EXPECT_EQ(条目.stage_id, Id("fallback"));
	EXPECT_TRUE(系统.验证本局存档(系统.导出本局存档()));

	tree.clock().advance(失败种子 * 1e-6 + 1e-7);
	ASSERT_TRUE(系统.重新生成本局事件序列(0));
	EXPECT_GT(种子(), 失败种子);
	EXPECT_EQ(状态.本局事件序列.size(), 4u);

	// If no plan can be made and there is no fixed list either, the run keeps its old plan.
	系统.事件序列.clear();
	EXPECT_EQ(系统.重新生成本局事件序列(失败种子).reason, Id("adjacent_facility_events"));
	系统.可用难度事件配置.clear();
	系统.当前难度事件配置 = nullptr;
	EXPECT_EQ(系统.重新生成本局事件序列().reason, Id("missing_profile"));
	EXPECT_EQ(编排.模拟生成事件序列().reason, Id("missing_profile"));
	EXPECT_EQ(状态.本局事件序列.size(), 4u);
}

TEST_F(Plan, many_plans_can_be_tried_without_touching_the_run) {
	auto 结果 = 编排.模拟生成事件序列(200, 1);
	EXPECT_TRUE(结果 && 结果.simulation_count == 200 && 结果.failure_count == 0);
	EXPECT_NEAR(结果.average_random_count, 结果.average_ordered_random_count + 结果.average_inserted_random_count,
	            1e-9);
	int 出现 = 0;
	for (auto& [标识, 次数] : 结果.random_event_occurrences) 出现 += 次数;
	EXPECT_NEAR(出现 / 200.0, 结果.average_random_count, 1e-9);
	EXPECT_TRUE(状态.本局事件序列.empty());
	EXPECT_EQ(编排.模拟生成事件序列(0).simulation_count, 1);
}

TEST_F(Plan, the_fixed_list_can_be_won) {
	系统.可用难度事件配置.clear();
	ASSERT_TRUE(系统.重新生成本局事件序列());
	// The plan contains the whole fixed list, because all its events are valid.
	EXPECT_EQ(状态.本局事件序列, 系统.事件序列);
	for (auto& 事件 : 状态.本局事件序列) EXPECT_EQ(事件->是否通关事件, 事件 == 状态.本局事件序列.back());
}

// --- Difficulties

TEST_F(Plan, a_difficulty_is_chosen_from_those_on_offer_while_nothing_runs) {
	auto 小龙 = 系统.可用难度事件配置[1], 外来 = 造难度("外来", 小龙->阶段配置列表);
	ASSERT_TRUE(系统.重新生成本局事件序列(1));
	EXPECT_EQ(系统.设置当前难度配置(nullptr).reason, Id("invalid_profile"));
	EXPECT_EQ(系统.设置当前难度配置(造难度("空", {})).reason, Id("invalid_profile"));
	EXPECT_EQ(系统.设置当前难度配置(外来).reason, Id("profile_not_available"));
	EXPECT_EQ(编排.设置当前难度配置索引(7).reason, Id("invalid_profile_index"));
	状态.当前事件 = 造事件("事件/甲");
	EXPECT_EQ(系统.设置当前难度配置(小龙).reason, Id("event_running"));
	EXPECT_EQ(系统.重新生成本局事件序列().reason, Id("event_running"));
	EXPECT_EQ(系统.导入本局存档(系统.导出本局存档()).reason, Id("event_running"));
	状态.当前事件 = nullptr;
	EXPECT_FALSE(状态.本局事件序列.empty());

	状态.本局曾获得红色奇迹物 = true;
	EXPECT_TRUE(编排.设置当前难度配置索引(1));
	EXPECT_EQ(系统.获取当前难度事件配置(), 小龙);
	EXPECT_TRUE(状态.本局事件序列.empty() && !状态.本局曾获得红色奇迹物);

	// This difficulty can't normally be chosen, but it is listed as long as it is the current one.
	系统.当前难度事件配置 = 外来;
	auto 摘要 = 编排.获取可用难度配置摘要();
	ASSERT_EQ(摘要.size(), 8u);
	EXPECT_TRUE(摘要[7].selected && 摘要[7].difficulty_id == "外来" && !摘要[1].selected);
	EXPECT_TRUE(系统.设置当前难度配置(外来));
}

// --- Checkpoints

TEST_F(Plan, every_difficulty_is_restored_as_it_was_saved) {
	for (auto& 难度 : std::vector(系统.可用难度事件配置)) {
		SCOPED_TRACE(难度->难度标识.text());
		ASSERT_TRUE(系统.设置当前难度配置(难度));
		ASSERT_TRUE(系统.重新生成本局事件序列(99));
		状态.当前事件索引 = 2;
		状态.下一检查点事件索引 = 3;
		状态.当前编排阶段标识 = "early";
		状态.当前编排阶段索引 = 0;
		状态.本局曾获得红色圣遗物 = true;
		状态.后期熔炉 = {.已关闭 = true, .最后判定索引 = 3};
		状态.后期商店 = {.已安插 = true, .已关闭 = true, .最后判定索引 = 3};
		状态.待执行后期经济事件类型 = "shop";
		状态.待执行后期经济事件目标索引 = 3;
		状态.待执行后期经济事件种子 = 77;
		状态.下一场战斗悬赏 = {"swift_hunt",
		                       tree.resources().load<MonsterBountyEventData>("objects/event/通用事件/怪物悬赏令事件")};
		auto 存档 = 系统.导出本局存档();

		TestTree 另一树;
		auto& 另一系统 = 另一树.add_scene<Event_system>("Event_system");
		ASSERT_TRUE(另一系统.导入本局存档(存档));
		EXPECT_EQ(另一系统.导出本局存档(), 存档);
		EXPECT_EQ(另一系统.状态.下一检查点事件索引, 3);
		EXPECT_EQ(另一系统.状态.本局事件序列.size(), 状态.本局事件序列.size());
		EXPECT_TRUE(另一系统.状态.下一场战斗悬赏);
		另一树.step(0.1);
		EXPECT_FALSE(另一系统.状态.本局事件序列.empty());
	}
}

// These names must not change, because other code and later versions of the game read them.
TEST_F(Plan, the_names_in_a_checkpoint_never_change) {
	auto 键 = [](const Value& 值) {
		std::set<std::string> 键集;
		for (auto& [键, _] : *值.as_dict()) 键集.insert(键);
		return 键集;
	};
	ASSERT_TRUE(系统.重新生成本局事件序列(1));
	auto 存档 = 系统.导出本局存档();
	EXPECT_EQ(键(存档), (std::set<std::string>{"success",
	                                           "reason",
	                                           "seed",
	                                           "difficulty_id",
	                                           "difficulty_name",
	                                           "stages",
	                                           "event_count",
	                                           "random_count",
	                                           "ordered_random_count",
	                                           "inserted_random_count",
	                                           "warnings",
	                                           "current_event_index",
	                                           "next_event_index",
	                                           "current_stage_id",
	                                           "current_stage_index",
	                                           "difficulty_profile_path",
	                                           "pending_bounty_type",
	                                           "pending_bounty_config_path",
	                                           "ever_obtained_red_relic",
	                                           "ever_obtained_red_miracle",
	                                           "late_extra_shop_inserted",
	                                           "late_extra_forge_inserted",
	                                           "late_shop_assist_closed",
	                                           "late_forge_assist_closed",
	                                           "pending_late_extra_event_type",
	                                           "pending_late_extra_target_index",
	                                           "pending_late_extra_event_seed",
	                                           "late_shop_last_evaluated_index",
	                                           "late_forge_last_evaluated_index",
	                                           "sequence_paths",
	                                           "entries",
	                                           "format_version"}));
	EXPECT_EQ(键((*存档["entries"].as_list())[0]),
	          (std::set<std::string>{"event_id", "event_name", "stage_id", "stage_name", "stage_index", "is_random",
	                                 "random_source", "sequence_slot_id", "insertion_id", "global_index",
	                                 "event_instance_id", "event_seed"}));
}

TEST_F(Plan, a_checkpoint_with_a_fault_changes_nothing) {
	系统.可用难度事件配置 = {造难度("难", {{.阶段标识 = "a", .保底事件序列 = {造事件("事件/甲"), 造事件("事件/乙")}}})};
	ASSERT_TRUE(系统.重新生成本局事件序列(1));
	const auto 好的 = 系统.导出本局存档();
	struct 改动 {
		const char* 键;
		Value 值;
		Id 原因;
	};
	auto 条目 = [&](const char* 键, Value 值) {
		auto 列表 = *好的["entries"].as_list();
		列表[1].as_dict()->set(键, std::move(值));
		return Value(列表);
	};
	auto 检查 = [&](std::vector<改动> 各改动) {
		auto 坏的 = 好的;
		for (auto& 改 : 各改动) 坏的.as_dict()->set(改.键, 改.值);
		LogCapture 日志;
		EXPECT_EQ(系统.验证本局存档(坏的).reason, 各改动[0].原因) << 各改动[0].键;
		EXPECT_EQ(日志.count(LogLevel::Warning), 1);
		EXPECT_FALSE(系统.导入本局存档(坏的));
		EXPECT_EQ(系统.导出本局存档(), 好的);
	};
	auto 路径 = [](const char* 第二个) { return Value::List{"事件/甲", 第二个}; };
	for (auto& 改 :
	     std::vector<改动>{{"difficulty_profile_path", nullptr, "missing_difficulty_profile"},
	                       {"difficulty_profile_path", "/etc/passwd", "missing_difficulty_profile"},
	                       {"difficulty_profile_path", "事件/甲", "invalid_difficulty_profile"},
	                       {"difficulty_id", "别的", "saved_difficulty_mismatch"},
	                       {"sequence_paths", 3, "empty_saved_sequence"},
	                       {"sequence_paths", Value::List(), "empty_saved_sequence"},
	                       {"sequence_paths", 路径("事件/丙"), "missing_event_resource"},
	                       {"sequence_paths", 路径("难度/难"), "invalid_event_resource"},
	                       {"entries", Value::List{1}, "event_entry_count_mismatch"},
	                       {"entries", Value::List{1, 2}, "invalid_event_entry"},
	                       {"entries", 条目("stage_index", "x"), "invalid_event_entry"},
	                       {"entries", 条目("event_instance_id", "1:0:事件/甲"), "invalid_event_instance_id"},
	                       {"entries", 条目("global_index", 0), "invalid_event_global_index"},
	                       {"entries", 条目("event_seed", 0), "invalid_event_seed"},
	                       {"next_event_index", 3, "invalid_next_event_index"},
	                       {"next_event_index", 0.5, "invalid_next_event_index"},
	                       {"pending_late_extra_event_type", "altar", "invalid_pending_late_extra_event_type"},
	                       {"pending_late_extra_event_type", "shop", "invalid_pending_late_extra_target_index"},
	                       {"late_shop_last_evaluated_index", 2, "invalid_late_economy_evaluated_index"},
	                       {"late_forge_last_evaluated_index", -2, "invalid_late_economy_evaluated_index"},
	                       {"pending_bounty_type", "迅捷", "missing_bounty_config"}})
		检查({改});
	检查({{"pending_late_extra_event_type", "shop", "invalid_pending_late_extra_event_seed"},
	      {"pending_late_extra_target_index", 0, {}}});
	检查({{"pending_bounty_type", "迅捷", "invalid_bounty_config"}, {"pending_bounty_config_path", "事件/甲", {}}});
	检查({{"pending_bounty_type", "迅捷", "invalid_bounty"},
	      {"pending_bounty_config_path", "objects/event/通用事件/怪物悬赏令事件", {}}});
}

TEST_F(Plan, older_checkpoints_are_understood) {
	系统.可用难度事件配置 = {造难度("难", {{.阶段标识 = "a", .保底事件序列 = {造事件("事件/甲"), 造事件("事件/乙")}}})};
	ASSERT_TRUE(系统.重新生成本局事件序列(1));
	auto 存档 = 系统.导出本局存档();
	auto& 段 = *存档.as_dict();
	段.erase("next_event_index");
	段.set("current_event_index", 0);
	auto& 条目 = *(*段["entries"].as_list())[0].as_dict();
	条目.set("is_random", true);
	条目.erase("random_source");
	条目.erase("sequence_slot_id");
	ASSERT_TRUE(系统.导入本局存档(存档));
	EXPECT_EQ(状态.下一检查点事件索引, 1);
	EXPECT_EQ(状态.本局事件编排条目[0].random_source, Id("insertion_pool"));

	constexpr const char* 各路径[][2] = {
	    {"编排配置/双人怪物巢穴事件配置", "编排配置/深入腹地事件编排"},
	    {"编排配置/双人怪物巢穴_前期", "编排配置/深入腹地_前期"},
	    {"事件资源/双人怪物巢穴/duo_early_mid_A_candidate", "事件资源/深入腹地/深入腹地_前中期_A_候选"},
	    {"事件资源/双人怪物巢穴/duo_late_B_fixed", "事件资源/深入腹地/深入腹地_后期_B_固定"},
	    {"事件资源/双人怪物巢穴/别的", "事件资源/深入腹地/别的"},
	    {"遭遇史莱姆_三只", "事件资源/战斗遭遇/遭遇史莱姆_三只"},
	    {"商店事件_商铺1", "事件资源/商店/商店事件_商铺1"},
	    {"可疑宝箱事件", "事件资源/通用选择/可疑宝箱事件"},
	    {"可疑宝箱事件2", "可疑宝箱事件2"},
	};
	for (auto& [旧, 新] : 各路径) {
		std::string 现在 = "objects/event/" + std::string(新);
		EXPECT_EQ(迁移旧事件资源路径("objects/event/" + std::string(旧)), 现在);
		EXPECT_EQ(迁移旧事件资源路径(现在), 现在);
	}
}

// A revive in the middle of a fight writes a checkpoint, from which the fight is played again.
TEST_F(Plan, a_bounty_is_saved_until_its_fight_is_over) {
	ASSERT_TRUE(系统.重新生成本局事件序列(1));
	状态.当前事件 = 状态.本局事件序列[0];
	状态.当前战斗悬赏 = {"铁甲",
	                     tree.resources().load<MonsterBountyEventData>("objects/event/通用事件/怪物悬赏令事件")};
	EXPECT_EQ(系统.导出本局存档().get("pending_bounty_type", ""), "铁甲");
	状态.当前事件 = nullptr;
	EXPECT_EQ(系统.导出本局存档().get("pending_bounty_type", ""), "");
}

// --- Chances for red items

namespace {
template <class 类> Res<物品定义> 造物品(稀有度 等级, bool 奇迹物 = false) {
	auto 物品 = make_resource<类>();
	物品.edit().稀有度等级 = 等级;
	物品.edit().是否为奇迹物 = 奇迹物;
	return 物品;
}

using 物品列表 = std::vector<Res<物品定义>>;
struct 试奇迹 : Node, 奇迹遭遇 {
	物品列表 物品;
	物品列表 获取已装备奇迹物列表() const override { return 物品; }
	void 取消当前遭遇() override {}
};
struct 一身装备 : Node, 安静装备 {
	物品列表 物品;
	物品列表 获取已装备资源列表() const override { return 物品; }
};
}

TEST_F(Plan, red_items_become_likely_where_the_run_has_none_late) {
	auto 三阶段 = 造难度("三阶段", {3, {.阶段标识 = "a", .保底事件序列 = {造事件("事件/甲")}}});
	auto 史莱姆王 = 系统.可用难度事件配置[0], 小龙 = 系统.可用难度事件配置[1];
	struct 例 {
		难度 配置;
		int 阶段, 数量;
		std::vector<double> 概率; // one chance for each event of the stage
	};
	for (auto& [配置, 阶段, 数量, 概率] : std::vector<例>{{小龙, 1, 2, {0, 0}},
	                                                      {小龙, 2, 5, {0, 0, 0.5, 0.65, 0.8}},
	                                                      {小龙, 2, 1, {0.8}},
	                                                      {小龙, 3, 2, {0.9, 0.9}},
	                                                      {史莱姆王, 1, 5, {0, 0, 0, 0.5, 0.5}},
	                                                      {史莱姆王, 1, 1, {0.5}},
	                                                      {史莱姆王, 2, 3, {0.5, 0.65, 0.8}},
	                                                      {史莱姆王, 3, 1, {0}},
	                                                      {三阶段, 2, 1, {0}},
	                                                      {nullptr, 3, 1, {0}}}) {
		系统.当前难度事件配置 = 配置;
		for (int i = 0; i < 数量; i++) {
			事件运行上下文 处;
			处.is_debug = false;
			处.global_index = 9;
			处.stage_index = 阶段;
			处.stage_event_index = i;
			处.stage_event_count = 数量;
			auto 保底 = 系统.获取红色品质保底配置(处);
			EXPECT_NEAR(保底.probability, 概率[i], 1e-9) << 阶段 << " " << i;
			EXPECT_EQ(保底.enabled(), 概率[i] > 0);
			处.is_debug = true;
			EXPECT_FALSE(系统.获取红色品质保底配置(处).enabled());
		}
	}
}

TEST_F(Plan, what_the_party_has_held_ends_the_guarantee_of_its_kind) {
	auto 红圣遗物 = 造物品<RelicResource>(稀有度::红色);
	auto 红奇迹物 = 造物品<ItemResource>(稀有度::红色, true);
	事件运行上下文 处;
	处.is_debug = false;
	处.global_index = 9;
	处.stage_index = 3;
	处.stage_event_index = 0;
	处.stage_event_count = 1;
	auto 缺少 = [&] {
		状态.上下文 = 处; // the next call has no argument, so it uses this place in the plan
		auto 保底 = 系统.获取红色品质保底配置();
		EXPECT_EQ(保底.enabled(), 保底.missing_relic || 保底.missing_miracle);
		return std::string(保底.missing_relic ? "圣遗物" : "") + (保底.missing_miracle ? "奇迹物" : "");
	};
	系统.当前难度事件配置 = 系统.可用难度事件配置[1];
	系统.记录本局实际获得物品(*造物品<ArmorResource>(稀有度::红色));
	系统.记录本局实际获得物品(*造物品<RelicResource>(稀有度::金色));
	EXPECT_EQ(缺少(), "圣遗物奇迹物");
	系统.记录本局实际获得物品(*红圣遗物);
	EXPECT_EQ(缺少(), "奇迹物");
	状态.本局曾获得红色圣遗物 = false;

	auto& 栏 = tree.root().make_child<试奇迹>("奇迹栏");
	栏.物品 = {红奇迹物};
	EXPECT_EQ(缺少(), "圣遗物");
	栏.物品.clear(); // the item is sold
	EXPECT_EQ(缺少(), "圣遗物");
	状态.本局曾获得红色奇迹物 = false;
	auto& 包 = tree.root().make_child<背包>("背包");
	包.尝试添加物品(造物品<RelicResource>(稀有度::白色));
	包.尝试添加物品(红奇迹物);
	EXPECT_TRUE(系统.导出本局存档().get("ever_obtained_red_miracle", false));

	auto& 英雄 = tree.root().make_child<Node>("英雄");
	英雄.join_group("主角色");
	英雄.make_child<一身装备>("Equip_node").物品 = {红圣遗物};
	EXPECT_EQ(缺少(), "");
}

TEST_F(Plan, a_difficulty_has_items_that_are_not_found_in_it) {
	EXPECT_FALSE(系统.是否难度排除物品("剑"));
	auto 配置 = make_resource<EventDifficultyProfileData>();
	配置.edit().排除物品标识 = {Id("剑"), Id(), Id("弓")};
	系统.当前难度事件配置 = 配置;
	EXPECT_TRUE(系统.是否难度排除物品("弓"));
	EXPECT_FALSE(系统.是否难度排除物品("斧") || 系统.是否难度排除物品({}));
}

// --- The extra shop and forge

namespace {
class LateEconomy : public Plan {
protected:
	GlobalData& 经济 = tree.root().make_child<GlobalData>("GlobalData");
	试目录& 目录 = tree.root().make_child<试目录>("ItemDic");
	背包& 包 = tree.root().make_child<背包>("背包");

	LateEconomy() {
		系统.当前难度事件配置 = 系统.可用难度事件配置[0];
		目录.加入("魔法锻砂");
	}
	// Plans one early event, then the late stage: 店 is a shop, 炉 a forge, every other character a fight.
	void 排出(std::string_view 后期, std::int64_t 种子 = 1) {
		编排.清理本局事件编排运行状态();
		auto 加入 = [&](EventType 类型, Id 阶段, int 阶段索引) {
			int 位置 = int(状态.本局事件序列.size());
			状态.本局事件序列.push_back(造事件(("事件/" + std::to_string(位置)).c_str(), 类型));
			状态.本局事件编排条目.push_back({.stage_id = 阶段,
			                                 .stage_index = 阶段索引,
			                                 .global_index = 位置,
			                                 .event_instance_id = std::to_string(位置),
			                                 .event_seed = 种子 * 1000 + 位置});
		};
		加入(EventType::SHOP, "early", 0);
		for (; !后期.empty();) {
			auto 字 = next_character(后期);
			加入(字 == U'店' ? EventType::SHOP : 字 == U'炉' ? EventType::MAGIC_FORGE : EventType::ENEMY, "late", 3);
		}
	}
	// Returns what was decided at each event of the late stage: about a shop (店), a forge (炉), both (全) or nothing
	// (·). Removes the extra events again.
	std::string 判定处() {
		std::string 各处;
		for (int i = 1; i < int(状态.本局事件序列.size()); i++) {
			bool 有变化 = 系统.经济->准备后期经济额外事件(i);
			bool 店 = 状态.后期商店.最后判定索引 == i, 炉 = 状态.后期熔炉.最后判定索引 == i;
			EXPECT_EQ(有变化, 店 || 炉);
			各处 += 店 && 炉 ? "全" : 店 ? "店" : 炉 ? "炉" : "·";
			系统.经济->清除待执行后期经济事件();
		}
		return 各处;
	}
	double 出现率(std::string_view 后期, int 处, Id 类型) {
		int 出现 = 0;
		for (int 种子 = 1; 种子 <= 2000; 种子++) {
			排出(后期, 种子);
			系统.经济->准备后期经济额外事件(处);
			出现 += 状态.待执行后期经济事件类型 == 类型;
		}
		return 出现 / 2000.0;
	}
};
}

TEST_F(LateEconomy, is_decided_once_for_each_late_event_in_its_window) {
	// The party owns nothing, so every decision is against an extra event. Each place must still get its decision.
	排出("战战战战战战战战战战战战");
	EXPECT_EQ(判定处(), "全全全全全全全全全全··");
	// The decision is made again at each place, as after a jump in the plan.
	EXPECT_EQ(判定处(), "全全全全全全全全全全··");
	EXPECT_FALSE(系统.经济->准备后期经济额外事件(0) || 系统.经济->准备后期经济额外事件(13));
	系统.后期经济扫描起始项 = 3;
	排出("店战战战战战战战战战战战战");
	EXPECT_EQ(判定处(), "··全全全全全全全全全全·");
	系统.后期经济扫描起始项 = 1;
	// If a shop is planned, an extra shop is considered only at the seven events after it, and no longer once a second
	// planned shop is reached. The same holds for forges.
	排出("战战店战战战战战战战战战");
	EXPECT_EQ(判定处(), "炉炉炉全全全全全全全··");
	排出("战店战店战战炉战战战战战");
	EXPECT_EQ(判定处(), "··店店···炉炉炉炉炉");

	排出("战战");
	// Without a difficulty the run follows the fixed list, which never gets extra events.
	系统.当前难度事件配置 = nullptr;
	EXPECT_EQ(判定处(), "··");
}

TEST_F(LateEconomy, is_likelier_the_more_there_is_to_spend) {
	struct 例 {
		int 金币, 锻砂;
		const char* 后期;
		double 商店, 熔炉;
	};
	for (auto& [金币, 锻砂, 后期, 商店, 熔炉] : std::vector<例>{{199, 6, "战战", 0, 0},
	                                                            {200, 0, "战战", 0.3, 0},
	                                                            {300, 0, "战战", 0.8, 0},
	                                                            {200, 0, "店战", 0.1, 0},
	                                                            {300, 0, "店战", 0.6, 0},
	                                                            {0, 7, "战战", 0, 0.3},
	                                                            {0, 13, "战战", 0, 0.8},
	                                                            {0, 8, "炉战", 0, 0},
	                                                            {0, 9, "炉战", 0, 0.3},
	                                                            {0, 15, "炉战", 0, 0.6},
	                                                            // An extra forge comes only if no extra shop comes in
	                                                            // the same place.
	                                                            {300, 13, "战战", 0.8, 0.16}}) {
		经济.set_coin(金币);
		腾空(包);
		包.尝试添加物品(目录.物品[0], 锻砂);
		EXPECT_NEAR(出现率(后期, 2, "shop"), 商店, 0.04) << 金币 << 后期;
		EXPECT_NEAR(出现率(后期, 2, "forge"), 熔炉, 0.04) << 锻砂 << 后期;
	}
	EXPECT_EQ(派生种子(1, 0, {"shop", "|", "roll"}), 941031864);
	EXPECT_EQ(派生种子(1, 0, {"shop", "|", "event"}), 249042198);
}

TEST_F(LateEconomy, an_extra_shop_outlives_a_restore_and_is_played_before_the_planned_event) {
	经济.set_coin(300);
	for (int 种子 = 1; 状态.待执行后期经济事件类型.empty(); 种子++) {
		排出("战战", 种子);
		系统.经济->准备后期经济额外事件(1);
	}
	EXPECT_TRUE(系统.经济->加载待执行后期经济事件资源()->是否有效());
	状态.下一检查点事件索引 = 1;
	auto 存档 = 系统.导出本局存档();

	// Replaces the real shop event, which would need its panel.
	造事件("objects/event/事件资源/商店/商店事件_商铺1_后期");
	std::string 经过;
	系统.事件完成.connect(系统, [&](const EncounterEventResource& 事件) {
		auto 上下文 = 系统.获取当前事件运行上下文();
		经过 += std::string(事件.name()) + "(" + 上下文->event_instance_id + ") ";
		EXPECT_EQ(上下文->stage_event_count, 2);
	});
	系统.事件检查点就绪.connect(系统, [&](const 事件检查点& 点) {
		经过 += 点.checkpoint_reason.str() + std::to_string(点.next_event_index) + " ";
	});
	系统.开始存档恢复门闩();
	tree.change_to<Node2D>().make_child<Node2D>("英雄").join_group("主角色");
	ASSERT_TRUE(系统.导入本局存档(存档));
	系统.完成存档恢复门闩(true);
	tree.step(5);
	EXPECT_EQ(经过, "商店事件_商铺1_后期(:late_economy:shop:1) late_economy_completed1 ");
	tree.step(5);
	EXPECT_TRUE(经过.ends_with("1(1) 2 ")) << 经过;
	EXPECT_TRUE(状态.后期商店.已安插 && 状态.待执行后期经济事件类型.empty());
}

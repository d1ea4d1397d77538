#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/event_planning/event_sequence_planner.h"
#include "code/event_planning/ordered_random_event_slot_data.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "tests/kit.h"

namespace {
using 事件 = Res<EncounterEventResource>;

struct 试验事件 : EncounterEventResource {
	试验事件(Id 标识, EventType 类型, bool 通关 = false) { 事件标识 = 标识, 事件类型 = 类型, 是否通关事件 = 通关; }
	bool 是否有效() const override { return true; }
};
事件 造(Id 标识, EventType 类型 = EventType::ENEMY, bool 通关 = false) {
	return make_resource<试验事件>(标识, 类型, 通关);
}

事件 造槽(Id 槽位标识, std::vector<OrderedRandomEventOptionData> 候选, 事件 保底 = {}) {
	auto 槽 = make_resource<OrderedRandomEventSlotData>();
	槽.edit().槽位标识 = 槽位标识;
	槽.edit().候选事件列表 = std::move(候选);
	槽.edit().保底事件 = std::move(保底);
	return 槽;
}

编排结果 编排(std::vector<EventStageProfileData> 阶段, int 种子 = 1, int 最多随机 = 6) {
	EventDifficultyProfileData 难度;
	难度.阶段配置列表 = std::move(阶段);
	难度.总体最大随机事件数量 = 最多随机;
	return EventSequencePlanner().生成本局事件序列(&难度, 种子);
}

std::string 标识串(const 编排结果& 结果) {
	std::string 串;
	for (auto& 条目 : 结果.entries) 串 += (串.empty() ? "" : " ") + 条目.event_id.str();
	return 串;
}
}

TEST(EventPlanning, every_event_is_told_with_its_place_and_its_own_seed) {
	auto 无标识 = 造({});
	无标识.edit().set_path("事件/无标识");
	auto 结果 = 编排({{.阶段标识 = "early", .保底事件序列 = {造("abc"), 造槽("a", {{造("x")}})}},
	                  {.阶段标识 = "无事件"}, // a stage without events is left out before stages are counted
	                  {.阶段标识 = "late",
	                   .保底事件序列 = {无标识},
	                   .随机事件池 = {{.事件资源 = 造("宝箱", EventType::TREASURE_CHEST)}},
	                   .随机插入点 = {{.插入点标识 = "p"}},
	                   .当前阶段最大随机事件数量 = 1,
	                   .阶段事件中位数量 = 5}},
	                 12345);
	ASSERT_TRUE(结果) << 结果.reason.text();
	EXPECT_EQ(标识串(结果), "abc x 宝箱 事件/无标识");
	EXPECT_EQ(结果.entries[0].event_seed, 1131276125);
	EXPECT_FALSE(结果.entries[0].is_random);
	EXPECT_EQ(结果.entries[1].random_source, Id("ordered_slot"));
	EXPECT_EQ(结果.entries[1].sequence_slot_id, Id("a"));
	auto& 插入 = 结果.entries[2];
	EXPECT_TRUE(插入.is_random && 插入.random_source == "insertion_pool" && 插入.insertion_id == "p");
	EXPECT_TRUE(插入.stage_id == "late" && 插入.stage_index == 1 && 插入.global_index == 2);
	EXPECT_EQ(插入.event_instance_id, "12345:2:宝箱");
	EXPECT_EQ(结果.stages[1].target_count, 5);
	EXPECT_EQ(结果.stages[1].event_count, 2);
	EXPECT_EQ(结果.random_count(), 2);
	EXPECT_TRUE(结果.warnings.empty());
}

// With every seed, drawn events keep to all rules. With many seeds, they come to every place where they are allowed.
TEST(EventPlanning, drawn_events_stand_only_where_they_may) {
	auto 宝箱 = EventType::TREASURE_CHEST;
	EventStageProfileData 阶段{
	    .阶段标识 = "early",
	    .保底事件序列 = {造("A"), 造("店", EventType::SHOP), 造("B"), 造("C")},
	    .随机事件池 = {{.事件资源 = 造("炉", EventType::MAGIC_FORGE)},
	                   {.事件资源 = 造("悬赏", 宝箱), .必须紧接敌人遭遇 = true},
	                   {.事件资源 = 造("箱", 宝箱), .事件分类 = EventCategory::REWARD, .禁止出现在首领之前 = true},
	                   {.事件资源 = 造("A")}}, // never drawn, because A is already a fixed event
	    .随机插入点 = {{.插入点标识 = "0", .位于保底事件之后索引 = 0},
	                   {.插入点标识 = "1", .位于保底事件之后索引 = 3}, // replaced by the next point of the same name
	                   {.插入点标识 = "1", .位于保底事件之后索引 = 1, .允许事件分类 = {EventCategory::RISK}},
	                   {.插入点标识 = "2", .位于保底事件之后索引 = 2, .是否首领前插入点 = true},
	                   // Never used, because it is behind the last event.
	                   {.插入点标识 = "4", .位于保底事件之后索引 = 4}},
	    .当前阶段最大随机事件数量 = 1,
	    .阶段事件中位数量 = 9};
	std::set<std::string> 见过;
	for (int 种子 = 0; 种子 < 200; 种子++) 见过.insert(标识串(编排({阶段}, 种子)));
	EXPECT_EQ(见过, (std::set<std::string>{"A 店 B 炉 C", "A 店 悬赏 B C", "A 店 B 悬赏 C", "A 箱 店 B C"}));

	// Here the whole run may have 4 random events. The second stage may use those that the first stage hasn't used.
	阶段.当前阶段最大随机事件数量 = 3;
	for (int 种子 = 0; 种子 < 50; 种子++) {
		auto 结果 = 编排({阶段, 阶段}, 种子, 4);
		ASSERT_TRUE(结果) << 结果.reason.text();
		EXPECT_LE(结果.stages[0].inserted_random_count, 3);
		EXPECT_LE(结果.inserted_random_count, 4);
	}
	阶段.当前阶段最大随机事件数量 = 6;
	auto 结果 = 编排({阶段});
	EXPECT_LT(结果.inserted_random_count, 5);
	EXPECT_EQ(结果.warnings.size(), 1u);
}

TEST(EventPlanning, the_number_of_events_spreads_around_its_middle) {
	EventStageProfileData 阶段{
	    .阶段标识 = "early", .保底事件序列 = {造("A")}, .阶段事件中位数量 = 6, .阶段事件数量浮动 = 2};
	std::map<int, int> 次数;
	for (int 种子 = 0; 种子 < 9000; 种子++) 次数[编排({阶段}, 种子).stages[0].target_count]++;
	ASSERT_EQ(次数.size(), 5u);
	for (int i = 4; i <= 8; i++) EXPECT_NEAR(次数[i], 1000 * (3 - std::abs(i - 6)), 200) << i;
}

TEST(EventPlanning, a_failure_tells_its_reason_and_place) {
	auto 店 = 造("店", EventType::SHOP), 休息 = 造("休息", EventType::REST_STATION);
	auto 箱 = 造("箱", EventType::TREASURE_CHEST), 战 = 造("战"),
	     悬赏 = 造("monster_bounty", EventType::GENERAL_CHOICE);
	auto 阶段 = [](std::vector<事件> 序列, 事件 末尾插入 = {}) {
		EventStageProfileData 阶段{.阶段标识 = "s", .保底事件序列 = 序列, .阶段事件中位数量 = 9};
		阶段.当前阶段最大随机事件数量 = 末尾插入 ? 1 : 0;
		阶段.随机事件池 = {{.事件资源 = 末尾插入}};
		阶段.随机插入点 = {{.插入点标识 = "p", .位于保底事件之后索引 = int(序列.size()) - 1}};
		return 阶段;
	};
	auto 槽 = 造槽("a", {{战}});
	struct 例 {
		std::vector<EventStageProfileData> 阶段;
		Id 原因;
		编排结果::位置 位置;
	};
	for (auto& [各阶段, 原因, 位置] : std::vector<例>{
	         {{}, "invalid_profile", {}},
	         {{阶段({战, 造槽({}, {{战}})})}, "missing_ordered_slot_id", {"s", 0, 1, {}}},
	         {{阶段({战}), 阶段({槽, 槽})}, "duplicate_ordered_slot_id", {"s", 1, 1, "a"}},
	         {{阶段({造槽("a", {{战}, {槽}})})}, "nested_ordered_slot", {"s", 0, 0, "a"}},
	         {{阶段({造槽("a", {{战, 0}}, 槽)})}, "nested_ordered_slot_fallback", {"s", 0, 0, "a"}},
	         {{阶段({造槽("a", {{战, 0}, {}})})}, "ordered_slot_has_no_valid_event", {"s", 0, 0, "a"}},
	         {{阶段({造槽("a", {{战, 0}}, 店)})}, "generated", {}},
	         {{阶段({造("终", EventType::ENEMY, true)}), 阶段({战})}, "victory_event_not_last", {.event_index = 0}},
	         // These two stages fit each other. In the next case they don't, because a random event is added at the end
	         // of the first stage.
	         {{阶段({战}), 阶段({休息, 战})}, "generated", {}},
	         {{阶段({战}, 店), 阶段({休息, 战})}, "adjacent_facility_events", {.event_index = 1}},
	         {{阶段({战}, 箱), 阶段({箱, 箱, 战})}, "too_many_consecutive_non_combat_events", {.event_index = 3}},
	         {{阶段({战, 悬赏})}, "generated", {}},
	         {{阶段({槽, 悬赏}), 阶段({箱, 战})}, "bounty_not_followed_by_combat", {.event_index = 1}}}) {
		auto 结果 = 编排(各阶段);
		EXPECT_EQ(结果.reason, 原因) << 结果.reason.text() << " in place of " << 原因.text();
		EXPECT_EQ(结果.success, 原因 == "generated");
		EXPECT_EQ(结果.at, 位置) << 原因.text();
	}
}

// --- The game's own difficulties
namespace {
constexpr int 难度数量 = 7;

class EveryDifficulty : public testing::TestWithParam<int> {
protected:
	TestTree tree;
	std::vector<Id> 路径 = tree.resources().paths_in("objects/event/编排配置");
	Res<EventDifficultyProfileData> 难度 =
	    tree.resources().load<EventDifficultyProfileData>(路径.at(std::size_t(GetParam())));
};
INSTANTIATE_TEST_SUITE_P(EventPlanning, EveryDifficulty, testing::Range(0, 难度数量));
}

TEST_P(EveryDifficulty, can_be_planned_from_any_seed_and_ends_with_its_victory) {
	ASSERT_EQ(路径.size(), std::size_t(难度数量));
	// Every stage and event in the data is valid; an invalid one would be left out without a message.
	auto 各阶段 = 难度->获取有效阶段配置();
	ASSERT_EQ(各阶段.size(), 4u);
	for (auto 阶段 : 各阶段) {
		EXPECT_EQ(阶段->获取有效保底事件().size(), 阶段->保底事件序列.size()) << 阶段->阶段标识.text();
		for (auto& 候选 : 阶段->随机事件池) EXPECT_TRUE(候选.是否有效()) << 候选.获取事件唯一标识().text();
	}
	for (int 种子 = 1; 种子 <= 10'000; 种子++) {
		auto 结果 = EventSequencePlanner().生成本局事件序列(难度.get(), 种子);
		ASSERT_TRUE(结果.warnings.empty()) << 种子 << " " << 结果.reason.text() << ": " << 结果.warnings[0];
		ASSERT_TRUE(结果) << 结果.reason.text();
		ASSERT_TRUE(结果.sequence.back()->是否通关事件) << 种子;
	}
}

// Two fights with the same enemies count as the same fight, whatever their names.
TEST_P(EveryDifficulty, has_no_fight_twice_in_a_run) {
	for (int 种子 = 1; 种子 <= 1000; 种子++) {
		std::set<std::multiset<Id>> 打过;
		for (auto& 事件 : EventSequencePlanner().生成本局事件序列(难度.get(), 种子).sequence) {
			if (事件->事件类型 != EventType::ENEMY) continue;
			std::multiset<Id> 敌人;
			for (auto& 条目 : 事件->敌人生成列表) 敌人.insert(条目->敌人场景->path());
			ASSERT_TRUE(打过.insert(敌人).second) << 种子 << " " << 事件->获取事件唯一标识().text();
		}
	}
}

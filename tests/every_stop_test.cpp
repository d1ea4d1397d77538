/*
 * Sends the heroes to the stops and checks that they walk on whatever happens: the stop vanishes,
 * each option is chosen, the data is wrong, or the panels are gone. 走到 opens a stop, 玩到结束 plays it
 * through with an option, and 都走着 checks the heroes last. Each stop gets its own LogCapture before
 * it opens, so that a warning is blamed on the right one.
 */
#include "tests/stops.h"

// At every stop (an event without a fight) the two heroes halt, the player chooses something, and the run goes on.

// The test of all stops is split into parts that run in parallel.
class AllStops : public Stops, public testing::WithParamInterface<std::size_t> {
public:
	static constexpr std::size_t 份数 = 6;
};
INSTANTIATE_TEST_SUITE_P(Data, AllStops, testing::Range(std::size_t(0), AllStops::份数));

TEST_P(AllStops, lead_on_even_when_they_vanish_and_with_every_option) {
	const auto 全部 = 全部事件();
	// With more stops than parts, no part can pass without having tested anything.
	ASSERT_GT(全部.size(), 份数);
	// Part 2 takes stops 2, 8, 14 and so on, so each stop belongs to exactly one part.
	for (std::size_t 第几个 = GetParam(); 第几个 < 全部.size(); 第几个 += 份数) {
		auto& 事件 = 全部[第几个];
		SCOPED_TRACE(事件->获取提示文本());
		LogCapture log;
		走到(事件);
		获取<Event_system>().状态.当前事件场景节点->free_now(); // frees the stop while its panel is open
		玩到结束(0);
		都走着();
		for (std::size_t 选项 = 0, 选项数 = 1; 选项 < 选项数; 选项++) {
			SCOPED_TRACE(选项);
			走到(事件);
			EXPECT_FALSE(走着());
			// The options are counted while the stop is open, so the limit starts at 1 and is
			// raised in the first round. Other kinds of stops get only option 0.
			if (事件->事件类型 == EventType::GENERAL_CHOICE) 选项数 = 数选项();
			玩到结束(选项);
			都走着();
		}
		EXPECT_EQ(log.count(LogLevel::Warning), 0);
	}
}

TEST_F(Stops, lead_on_when_something_is_wrong_with_them) {
	using 字典 = Value::Dict;
	const std::string 物件 = "objects/event/物件/", 组合 = "objects/event/站点组合/", 通用 = "objects/event/通用事件/";
	auto 宝箱 = [&](const char* 字段, Value 值) {
		return 字典{{"类", "TreasureChestEventResource"}, {"宝箱场景", 物件 + "宝箱"}, {字段, 值}};
	};
	auto 选择 = [&](const char* 场景, Value 配置) {
		return 字典{{"类", "GeneralChoiceEventResource"}, {"通用事件场景", 物件 + 场景}, {"通用事件配置", 配置}};
	};
	struct 一种 {
		字典 事件;
		const char* 日志;
	};
	for (auto& [定义, 日志] : {
	         // Empty profiles
	         一种{宝箱("宝箱奖励配置", 字典()), "没有生成有效奖励"},
	         {宝箱("宝箱自定义物品标识列表", Value::List{"没有"}), "没有解析到有效物品"},
	         {选择("探险家遗留物", 字典{{"类", "ExplorerRelicEventData"}, {"奖励配置", 字典()}}), "没有生成有效奖励"},
	         {选择(
	              "可疑宝箱",
	              字典{{"类", "SuspiciousChestEventData"}, {"调试固定结果", "正常宝箱"}, {"正常宝箱奖励配置", 字典()}}),
	          "没有生成有效奖励"},
	         // Data of another kind
	         {选择("许愿池", 通用 + "怪物悬赏令事件"), "不是 WishingWellEventData"},
	         {选择("怪物悬赏令", 通用 + "许愿池事件"), "不是 MonsterBountyEventData"},
	         {选择("探险家遗留物", 通用 + "许愿池事件"), "不是 ExplorerRelicEventData"},
	         {选择("可疑宝箱", 通用 + "许愿池事件"), "不是 SuspiciousChestEventData"},
	         {字典{{"类", "ShopEventResource"},
	               {"商店组合资源", 组合 + "熔炉1"},
	               {"商店概率配置", "objects/商店/阶段/商铺1_后期"}},
	          "站点与界面不符"},
	         {字典{{"类", "MagicForgeEventResource"},
	               {"魔法熔炉组合资源", 组合 + "商铺1"},
	               {"魔法熔炉阶段配置", "objects/熔炉/阶段/魔法熔炉_后期"}},
	          "站点与界面不符"},
	     }) {
		SCOPED_TRACE(日志);
		LogCapture log;
		走到(tree.define<EncounterEventResource>(定义));
		玩到结束(0);
		EXPECT_TRUE(log.has(LogLevel::Warning, 日志));
		都走着();
	}

	// This must come last, since the rows above still need the panels. Nothing can be chosen now,
	// so the heroes have to go on without 玩到结束.
	for (Id 名称 : 各界面) 界面->child(名称)->free_now();
	for (auto& 事件 : 全部事件()) {
		SCOPED_TRACE(事件->获取提示文本());
		LogCapture log;
		走到(事件);
		EXPECT_TRUE(log.has(LogLevel::Warning, "界面"));
		都走着();
	}
}

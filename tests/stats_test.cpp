/*
 * Tests the numbers of a fighter and the signals that tell of their changes. Most tests set values
 * or named sources on a lone Stats node, then compare the results and the recorded lines. A source
 * is named by an id, so setting it again replaces its value and removing it takes back only its
 * own share. The last tests cover saving and loading, and handing statuses to a controller that
 * joins later.
 */
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/效果/status_stat_modifier_effect_data.h"
#include "code/状态系统/状态管理器.h"
#include "engine/tree/canvas_node.h"
#include "tests/kit.h"

namespace {
// A fighter's stats without the fighter. The test records the signals that the stats emit.
class 属性测试 : public testing::Test {
protected:
	// Connects to a signal with any number of arguments and writes each call as one line, the name
	// followed by the values, as in "防御 20 50".
	void 记录(auto& 信号, std::string 名称) {
		信号.connect(stats, [this, 名称](auto... 数值) {
			std::ostringstream 行;
			行 << 名称;
			((行 << ' ' << 数值), ...);
			记录本.push_back(行.str());
		});
	}
	std::vector<std::string> 取走() { return std::exchange(记录本, {}); }
	using 行 = std::vector<std::string>;

	TestTree tree;
	Node2D& 角色 = tree.root().make_child<Node2D>("角色");
	Stats& stats = 角色.make_child<Stats>("Stats");
	行 记录本;
};

// Keeps the last status that it is given.
class 状态记录 : public Node, public 状态管理器 {
public:
	添加状态结果 添加状态(Res<Resource> 状态数据, double 持续时间, Object* 来源, 状态上下文,
	                      std::optional<double>) override {
		状态 = 状态数据.as<StatusData>();
		时间 = 持续时间;
		给予者 = 来源;
		return {.added = true};
	}
	bool 拥有状态(Id 状态标识) const override { return false; }
	Res<StatusData> 状态;
	double 时间 = 0;
	Ref<Object> 给予者;
};

// A buff in the old format, which is still accepted.
class 旧Buff : public Resource {
public:
	std::string id = "vulnerable";
	double damage_taken_multiplier = 1.5;
	// Stats cannot know this class, so it can reach the two values only through the fields
	// declared here.
	FIELDS(旧Buff, Resource, id, damage_taken_multiplier)
};
DEFINE_FIELDS(旧Buff)
}

TEST_F(属性测试, sources_change_a_number_and_take_it_back) {
	stats.设置伤害承受倍率来源("a", 1.5);
	stats.设置伤害承受倍率来源("b", 2);
	// A source without a name is ignored, so the product stays 1.5 × 2 = 3.
	stats.设置伤害承受倍率来源({}, 7);
	EXPECT_DOUBLE_EQ(stats.获取伤害承受倍率(), 3);
	// A negative factor leaves a multiplier of 0, never one below it.
	stats.设置伤害承受倍率来源("a", -1);
	EXPECT_EQ(stats.获取伤害承受倍率(), 0);
	stats.移除伤害承受倍率来源("a");
	stats.移除伤害承受倍率来源("b");
	EXPECT_EQ(stats.获取伤害承受倍率(), 1);

	stats.设置攻击间隔倍率来源("a", 0.01);
	EXPECT_EQ(stats.获取攻击间隔倍率(), 0.05);
	stats.设置武器伤害加成来源("a", 3);
	stats.设置武器伤害加成来源("b", -3);
	// The negative bonus of b counts as nothing, or the sum would be 0.
	EXPECT_EQ(stats.获取武器伤害加成(), 3);
}

TEST_F(属性测试, defence_is_told_when_its_sources_change_it) {
	stats.设置防御(20);
	记录(stats.防御变化, "防御");
	// 20 - 30 is held at 0. The second, equal call changes nothing and must stay silent.
	stats.设置临时防御加成来源("a", -30);
	EXPECT_EQ(stats.获取有效防御(), 0);
	stats.设置临时防御加成来源("a", -30);
	EXPECT_EQ(取走(), 行{"防御 20 50"});
	stats.增加临时防御加成来源("a", 20);
	// The sum is kept unclamped: -30 + 20 = -10 leaves 20 - 10 = 10.
	EXPECT_EQ(stats.获取有效防御(), 10);
	stats.移除临时防御加成来源("a");
	stats.移除临时防御加成来源("a");
	EXPECT_EQ(取走().size(), 2);

	stats.设置防御倍率来源("b", 0.5);
	stats.设置防御倍率来源("b", 0.5);
	EXPECT_EQ(stats.获取有效防御(), 10);
	stats.移除防御倍率来源("b");
	stats.移除防御倍率来源("b");
	EXPECT_EQ(取走().size(), 3);
}

TEST_F(属性测试, agility_shortens_the_first_wait) {
	struct {
		double 敏捷, 速度倍率, 等待;
	} 例子[] = {{0, 1, 2}, {5, 1, 1.5}, {15, 1, 0.5}, {40, 1, 0.5}, {30, 0.5, 1}, {0, 0, 2}, {0, 2, 1}, {0, 9, 0.5}};
	for (auto& 例 : 例子) {
		stats.敏捷 = 例.敏捷;
		stats.设置敏捷起手速度倍率来源("a", 例.速度倍率);
		EXPECT_DOUBLE_EQ(stats.获取敏捷起手等待时间(), 例.等待) << 例.敏捷 << " × " << 例.速度倍率;
	}
}

TEST_F(属性测试, parry_grows_with_defence) {
	std::pair<double, double> 例子[] = {{0, 0},   {6, 0},   {6.5, 5},     {12, 5},   {16, 8},
	                                    {20, 12}, {24, 16}, {24.5, 20.5}, {103, 99}, {150, 99}};
	// Otherwise the maximum could cut off the larger values of the table.
	stats.最大防御 = 999;
	for (auto [防御, 概率] : 例子) {
		stats.设置防御(防御);
		EXPECT_DOUBLE_EQ(stats.计算招架概率(), 概率) << 防御;
	}
	stats.招架概率表.clear();
	EXPECT_EQ(stats.计算招架概率(), 0);
}

TEST_F(属性测试, numbers_stay_in_their_ranges) {
	// Written straight into the fields, past the setters, so only the next call brings them into
	// range.
	stats.血量 = 150, stats.闪避值 = 130, stats.防御 = -4;
	stats.同步属性range();
	EXPECT_EQ(stats.血量, 100);
	EXPECT_EQ(stats.闪避值, 100);
	EXPECT_EQ(stats.防御, 0);

	stats.设置血量(60);
	stats.缩放血量上限(2);
	EXPECT_EQ(stats.血量, 120);
	EXPECT_EQ(stats.最大血量, 200);
	记录(stats.血量变化, "血量");
	stats.缩放血量上限(1);
	stats.缩放血量上限(-1);
	EXPECT_TRUE(记录本.empty());
	stats.设置血量(1);
	stats.缩放血量上限(0.5);
	// Halving the maximum must not take the last point of health, so 1 stays 1 instead of becoming
	// 0.5.
	EXPECT_EQ(取走(), (行{"血量 1 200", "血量 1 100"}));
}

TEST_F(属性测试, a_fighter_dies_once_and_may_be_kept_from_it) {
	记录(stats.血量变化, "血量");
	记录(stats.血量恢复, "恢复");
	记录(stats.死亡, "死亡");
	stats.致命一击被保留.connect(stats,
	                             [this](Stats& 谁) { 记录本.push_back("保留于 " + std::to_string(int(谁.血量))); });

	stats.设置血量(10);
	stats.设置致死保留(true);
	stats.设置血量(-50);
	// The signal for the saved life comes while health is still 10. Only then is it set to 1.
	EXPECT_EQ(取走(), (行{"血量 10 100", "保留于 10", "血量 1 100"}));
	stats.设置致死保留(false);
	stats.设置血量(-50);
	stats.设置血量(0);
	// Setting a dead fighter to 0 again tells of the health but not of a second death. Once
	// healed, he can die anew.
	EXPECT_EQ(取走(), (行{"血量 0 100", "死亡", "血量 0 100"}));
	EXPECT_FALSE(stats.是否存活());
	stats.设置血量(500);
	stats.设置血量(0);
	EXPECT_EQ(取走(), (行{"血量 100 100", "恢复 100 100 100", "血量 0 100", "死亡"}));

	stats.设置血量(1);
	stats.设置等待休息站复活(true);
	EXPECT_FALSE(stats.是否存活());
}

TEST_F(属性测试, healing_tells_what_was_lost_to_the_maximum) {
	stats.设置血量(90);
	stats.设置受到治疗倍率来源("a", 1.2);
	auto 结果 = stats.结算治疗(50);
	// 50 × 1.2 = 60, of which 10 fit below the maximum of 100 and 50 are lost.
	EXPECT_DOUBLE_EQ(结果.有效治疗量, 60);
	EXPECT_DOUBLE_EQ(结果.实际恢复量, 10);
	EXPECT_DOUBLE_EQ(结果.溢出治疗量, 50);
	EXPECT_EQ(stats.恢复血量(-5), 0);
	EXPECT_FALSE(stats.消耗精力(11));
	EXPECT_TRUE(stats.消耗精力(-4));
	EXPECT_EQ(stats.精力, 10);
}

TEST_F(属性测试, who_is_healed_as_soon_as_he_is_hurt_is_healed_once) {
	stats.设置血量(50);
	记录(stats.血量恢复, "恢复");
	stats.血量变化.connect(stats, [this](double 血量, double) {
		// This heals from within the change of health. The outer call must not report the same
		// recovery again when it goes on.
		if (血量 == 45) stats.恢复血量(35);
	});
	stats.设置血量(45);
	EXPECT_EQ(取走(), (行{"恢复 35 80 100"}));
}

TEST_F(属性测试, armour_is_taken_from_all_sources_in_proportion) {
	stats.增加护甲值来源("a", 10);
	stats.增加护甲值来源("b", 30);
	EXPECT_EQ(stats.护甲值, 40);
	记录(stats.护甲吸收伤害, "吸收");
	记录(stats.护甲被伤害击破, "击破");
	// With these options the full damage reaches the armour.
	结算选项 直接{.忽略无敌 = true, .忽略闪避 = true, .忽略招架 = true, .忽略防御 = true};
	stats.结算受击(20, nullptr, 2, 直接);
	// 20 of 40 points are lost, so each source keeps half.
	EXPECT_DOUBLE_EQ(stats.获取护甲值来源("a"), 5);
	EXPECT_DOUBLE_EQ(stats.获取护甲值来源("b"), 15);
	EXPECT_EQ(stats.最大护甲值, 40);
	stats.增加护甲值来源("a", 2);
	EXPECT_EQ(stats.最大护甲值, 37); // 30 of source b, and the 5 + 2 that source a has now
	stats.结算受击(30, nullptr, 2, 直接);
	EXPECT_EQ(stats.最大护甲值, 0);
	// 30 damage meets 22 armour, and the other 8 go to health.
	EXPECT_EQ(stats.血量, 92);
	EXPECT_EQ(取走(), (行{"吸收 20 20 40", "吸收 22 0 0", "击破 22"}));
}

TEST_F(属性测试, armour_that_runs_out_tells_only_what_is_left) {
	记录(stats.护甲上限变化, "上限");
	stats.来源型护甲自然到期.connect(stats, [this](Id 来源, double 剩余, const Record&) {
		记录本.push_back(来源.str() + " " + std::to_string(int(剩余)));
	});
	stats.增加护甲值来源("a", 8);
	EXPECT_EQ(stats.自然到期护甲值来源("a"), 8);
	EXPECT_EQ(stats.自然到期护甲值来源("a"), 0);
	// Running out gives no signal for the limit, although it is 0 afterwards.
	EXPECT_EQ(取走(), (行{"上限 8", "a 8"}));
	EXPECT_EQ(stats.护甲值, 0);
	EXPECT_EQ(stats.最大护甲值, 0);

	stats.设置最大护甲值来源("b", 15);
	stats.设置护甲值来源("b", 1e-12); // a rounding error, no armour
	EXPECT_EQ(取走(), (行{"上限 15", "上限 0"}));
}

TEST_F(属性测试, invincibility_ends_in_the_same_step_at_every_speed) {
	std::uint64_t 结束于 = 0;
	stats.无敌帧结束.connect(stats, [&] { 结束于 = tree.fixed_number(); });
	for (double 速度 : {1.0, 1.5, 3.0}) {
		tree.set_speed(速度);
		auto 开始于 = tree.fixed_number();
		stats.开始无敌帧(1);
		stats.开始无敌帧(); // the shorter standard time replaces the 1 s
		tree.step(0.5);
		// Counted in fixed steps, because at a higher speed more of them fall into the same real
		// time.
		EXPECT_EQ(结束于 - 开始于, 12) << 速度;
	}
	// Without a duration this call does nothing, because the fighter has no attack cool-down of his own.
	stats.触发受击攻击冷却暂停();
	EXPECT_FALSE(stats.是否暂停攻击冷却计时());
	stats.触发受击攻击冷却暂停(1);
	// Unlike the invincibility above, a shorter pause does not replace a longer one.
	stats.触发受击攻击冷却暂停(0.3);
	EXPECT_EQ(stats.获取攻击冷却暂停剩余时间(), 1);
}

TEST_F(属性测试, a_run_keeps_what_is_left_of_health_and_energy) {
	stats.设置血量(30), stats.设置精力(4), stats.设置等待休息站复活(true);
	Value 快照 = stats.导出本局存档();
	Stats& 新 = tree.root().make_child<Node2D>("新").make_child<Stats>("Stats");
	新.增加护甲值来源("a", 5);
	struct {
		const char* 键;
		double 数值;
		Id 原因;
	} 坏的[] = {{"health", -1, "invalid_health"},
	            {"mana", std::nan(""), "invalid_mana"},
	            {"stamina", std::numeric_limits<double>::infinity(), "invalid_stamina"}};
	for (auto& 坏 : 坏的) {
		// Each round spoils a copy, because the intact snapshot is loaded at the end. A refused
		// load must leave armour and health as they were.
		Value 损坏 = 快照;
		损坏.as_dict()->set(坏.键, 坏.数值);
		EXPECT_EQ(新.导入本局存档(损坏).reason, 坏.原因);
	}
	EXPECT_EQ(新.护甲值, 5);
	EXPECT_EQ(新.血量, 100);

	EXPECT_TRUE(新.导入本局存档(快照));
	EXPECT_EQ(新.血量, 30);
	EXPECT_EQ(新.精力, 4);
	EXPECT_EQ(新.护甲值, 0);
	EXPECT_EQ(新.最大护甲值, 0);
	EXPECT_TRUE(新.是否等待休息站复活());
}

TEST_F(属性测试, statuses_go_to_the_controller_that_is_there_by_then) {
	auto buff = make_resource<旧Buff>();
	EXPECT_EQ(stats.添加状态(buff).reason, Id("no_status_controller"));
	auto& 控制器 = 角色.make_child<状态记录>("StatusController");
	战斗者 施法者;
	SkillContext 上下文;
	上下文.caster = 施法者;
	// The old buff arrives as a new StatusData that takes its id and name from the buff, its
	// duration from the call and its giver from the context.
	stats.添加Buff(buff, 3, &上下文);
	ASSERT_TRUE(控制器.状态);
	EXPECT_EQ(控制器.状态->状态标识, Id("vulnerable"));
	EXPECT_EQ(控制器.状态->显示名称, "vulnerable");
	EXPECT_EQ(控制器.状态->默认持续时间, 3);
	EXPECT_EQ(控制器.给予者, &施法者);
	auto 效果 = 控制器.状态->效果列表.at(0).as<StatusStatModifierEffectData>();
	EXPECT_EQ(效果->伤害承受倍率, 1.5);
	// A multiplier that the old buff does not have stays at 1, which changes nothing.
	EXPECT_EQ(效果->攻击间隔倍率, 1);

	auto 新状态 = make_resource<StatusData>();
	新状态.edit().状态标识 = "burning";
	stats.添加Buff(新状态, -1);
	EXPECT_EQ(控制器.状态, 新状态);
	buff.edit().id.clear();
	stats.添加Buff(buff, 3);
	EXPECT_EQ(控制器.状态, 新状态); // ignored, because this buff has no id
}

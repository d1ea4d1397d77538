#include "code/战斗/在场.h"
#include "code/技能系统/runtime/rush_invincibility_keeper.h"
#include "code/技能系统/runtime/rush_to_target_runner.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/target_rule_data.h"
#include "tests/skills.h"

// The hero is 48 px wide and enemies are 20 px wide, so he touches an enemy when their centres are 34 px apart.
class 位移战场 : public 效果战场 {
protected:
	void 清场() {
		for (战斗者& 谁 : 在场者<战斗者>(tree, 分组::敌人, false)) 谁.free_now();
	}
	double x() const { return 英雄.world_position().x; }
};

// --- Rushes at one enemy

TEST_F(位移战场, a_rush_ends_at_its_target_and_strikes_it) {
	struct {
		std::optional<double> 目标;
		double 终点;
		D 效果;
	} const 各种[] = {
	    {100, 66, {}},                      // stops where he touches the enemy
	    {-100, -66, {}},                    // the same to the left
	    {300, 220, {}},                     // goes no farther than the usual limit
	    {300, 266, {{"最大距离", 0}}},      // 0 means that there is no limit
	    {100, 41.2, {{"停止距离", 60}}},    // not exactly 40, because the hero stands a little higher than his target
	    {36, 0, {{"停止距离", 60}}},        // the target is already near enough
	    {{}, 100, {}},                      // without a target, the hero rushes 100 px ahead
	    {{}, 30, {{"无目标突进距离", 30}}}, // the effect can set another distance
	};
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(std::to_string(&一种 - 各种));
		英雄.set_world_position({0, -0.05});
		英雄.移动节点->设置朝向符号(1);
		敌人* 对手 = 一种.目标 ? &放(*一种.目标) : nullptr;
		D 效果 = 一种.效果;
		效果.set("类", "RushToTargetEffectData");
		效果.set("到达效果列表", L{伤害(30)});
		施加(效果, 对手 ? std::vector<战斗者*>{对手} : std::vector<战斗者*>());
		EXPECT_TRUE(英雄.first<RushToTargetRunner>());
		tree.step(0.05);
		if (std::abs(一种.终点) > 50) {
			EXPECT_LT(std::abs(x()), std::abs(一种.终点) - 5); // the hero is still on his way
		}
		tree.step(0.1);
		EXPECT_NEAR(x(), 一种.终点, 0.2);
		EXPECT_FALSE(英雄.first<RushToTargetRunner>());
		if (!对手) continue;
		EXPECT_EQ(失血(*对手), 30);
		EXPECT_EQ(朝向符号(英雄), *一种.目标 < 0 ? -1 : 1);
		对手->free_now();
	}
}

TEST_F(位移战场, a_rush_that_is_broken_off_strikes_nobody) {
	敌人* 对手 = nullptr;
	struct {
		const char* 经过;
		std::function<void()> 打断;
	} const 各种[] = {
	    {"the target dies", [&] { 对手->属性节点->设置血量(0); }},
	    {"the target is gone", [&] { 对手->free_now(); }},
	    {"a pause", [&] { 释放器.设置事件暂停(true); }},
	    {"a stun", [&] { 英雄.设置控制状态来源("stunned", true); }},
	    {"somebody in the way", [&] { 放(120); }},
	};
	int 命中次数 = 0;
	释放器.拥有者攻击有效命中.connect(英雄, [&](auto&, auto&, auto&) { 命中次数++; });
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(一种.经过);
		英雄.set_world_position({0, -0.05});
		对手 = &放(200);
		施加(D{{"类", "RushToTargetEffectData"}, {"到达效果列表", L{伤害(30)}}}, {对手});
		tree.step(0.04);
		EXPECT_TRUE(英雄.移动节点->是否特殊位移中());
		一种.打断();
		tree.step(0.2);
		EXPECT_LT(x(), 110);
		EXPECT_FALSE(英雄.移动节点->是否特殊位移中());
		EXPECT_EQ(命中次数, 0);
		释放器.设置事件暂停(false);
		英雄.设置控制状态来源("stunned", false);
		清场();
	}
}

TEST_F(位移战场, immunity_lasts_from_the_latest_dash) {
	auto 免伤 = [&] { return 属性.是否完全免伤(); };
	施加(D{{"类", "RushToTargetEffectData"}});
	tree.step(0.5);
	RushInvincibilityKeeper::施加突进免伤(英雄); // restarts the immunity, which lasts as long as before
	tree.step(0.7);
	EXPECT_TRUE(免伤());
	tree.step(0.2);
	EXPECT_FALSE(免伤());

	施加(D{{"类", "RushToTargetEffectData"}, {"突进期间免伤", false}});
	EXPECT_FALSE(免伤());
}

// --- Rushes through a row of enemies

TEST_F(位移战场, a_piercing_rush_strikes_the_nearest_and_the_farthest) {
	std::vector<敌人*> 一排;
	for (double x : {250, 60, 110, 205, 160}) 一排.push_back(&放(x));
	auto 突进 = [&](int 最大目标数) {
		英雄.set_world_position({0, -0.05});
		for (auto 敌人 : 一排) 敌人->属性节点->设置血量(1000);
		施加(D{{"类", "PiercingRushEffectData"},
		       {"目标规则", D{{"目标类型", "前方区域"}, {"范围", 300}}},
		       {"最大目标数", 最大目标数},
		       {"中途目标效果", L{伤害(10)}},
		       {"最终目标效果", L{伤害(30)}}});
	};
	auto 伤害表 = [&] {
		std::vector<double> 列表;
		for (auto 敌人 : 一排) 列表.push_back(失血(*敌人));
		return 列表;
	};
	using 表 = std::vector<double>;
	突进(3);
	EXPECT_EQ(英雄.exceptions().size(), 5);
	tree.step(0.1);
	EXPECT_GT(x(), 100);
	tree.step(0.05);
	EXPECT_EQ(伤害表(), 表({0, 0, 0, 0, 0}));
	tree.step(0.05);
	EXPECT_EQ(伤害表(), 表({30, 10, 10, 0, 0}));
	tree.step(1);
	英雄.set_world_position({0, -0.05});
	tree.step(0.05);
	EXPECT_TRUE(英雄.exceptions().empty());

	突进(1);
	tree.step(0.2);
	EXPECT_EQ(伤害表(), 表({30, 0, 0, 0, 0}));
	tree.step(1);

	// The farthest of the three targets dies on the way, so the rush ends at the second one with the final blow.
	突进(3);
	tree.step(0.05);
	一排[0]->属性节点->设置血量(0);
	tree.step(0.15);
	EXPECT_EQ(伤害表(), 表({1000, 10, 30, 0, 0}));
	EXPECT_LT(x(), 100);
}

TEST_F(位移战场, nobody_throws_him_about_when_a_piercing_rush_ends_among_them) {
	英雄.移动节点->移动速度 = 240;
	auto 场景 = tree.resources().load<PackedScene>("objects/character/哥布林");
	for (double 位置 : {90, 130}) {
		auto 新的 = 场景->make<敌人>();
		新的->set_position({位置, -1});
		新的->set_scale({3, 3});
		auto& 属性 = *tree.root().add(std::move(新的)).属性节点;
		属性.最大血量 = 属性.血量 = 1e6;
	}
	释放器.添加技能(tree.resources().load<SkillData>("objects/技能/战士/进阶/断首突进_穿阵"), 3);
	ASSERT_TRUE(释放器.cast_skill(0));
	while (英雄.移动节点->是否特殊位移中()) tree.step(Tree::fixed_step);
	double 最大一步 = 0;
	for (int 步 = 0; 步 < 60; 步++) {
		const double 之前 = x();
		tree.step(Tree::fixed_step);
		最大一步 = std::max(最大一步, std::abs(x() - 之前));
	}
	EXPECT_LT(最大一步, 8) << "he only walks";
}

// --- The dodge: back, and then forward to strike

class 闪身 : public 位移战场 {
protected:
	void 闪(D 效果 = {}, int 等级 = 1) {
		英雄.set_world_position({0, -0.05});
		效果.set("反击目标规则", D{{"目标类型", "最近敌人"}, {"范围", 260}});
		D 追加{{"上下文追加伤害键", "tactical_intercept_damage_bonus"}};
		效果.set("一级反击效果", L{伤害(10, 追加)});
		效果.set("三级反击效果", L{伤害(20, 追加)});
		效果.set("类", "TacticalDodgeEffectData");
		施加(std::move(效果), {}, 等级);
	}
};

TEST_F(闪身, steps_back_and_strikes_who_is_near_enough) {
	struct {
		double 目标;
		int 等级;
		double 后撤, 反击, 伤害;
	} const 各种[] = {
	    {100, 1, -48, 58, 10},
	    {200, 1, -48, 58, 0},
	    {40, 1, -48, 6, 10},
	    {100, 4, -56, 58, 20},
	};
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(std::to_string(&一种 - 各种));
		auto& 对手 = 放(一种.目标);
		特效.看见.clear();
		闪({{"闪身表现", L{D{}}}, {"反击表现", L{D{}}}}, 一种.等级);
		EXPECT_TRUE(属性.是否完全免伤());
		tree.step(0.16);
		EXPECT_NEAR(x(), 一种.后撤, 0.2);
		tree.step(0.26);
		EXPECT_NEAR(x(), 一种.反击, 0.2);
		EXPECT_EQ(失血(对手), 一种.伤害);
		EXPECT_EQ(朝向符号(英雄), 1);

		// The visual effects get the dodge's start and end. The effect of the blow comes last.
		ASSERT_EQ(特效.看见.size(), 一种.伤害 > 0 ? 3 : 2);
		EXPECT_EQ(特效.看见[0].数据.tactical_dodge->phase, Id("backstep"));
		EXPECT_NEAR(特效.看见[0].数据.tactical_dodge->end_position.x, 一种.后撤, 0.1);
		EXPECT_EQ(特效.看见[1].数据.tactical_dodge->phase, Id("counter"));
		EXPECT_EQ(特效.看见[1].数据.tactical_dodge->direction, Vec2(1, 0));

		EXPECT_TRUE(属性.是否完全免伤());
		tree.step(0.2);
		EXPECT_FALSE(属性.是否完全免伤());
		清场();
	}
}

TEST_F(闪身, follows_who_is_thrown_away_and_turns_to_the_next_when_he_falls) {
	auto 技能 = tree.resources().load<SkillData>("objects/技能/战士/战术闪身");
	auto 闪 = [&] {
		英雄.set_world_position({0, -0.05});
		英雄.移动节点->设置朝向符号(1);
		SkillContext context(&英雄, 技能->目标规则->find_targets(英雄), 技能, 1);
		应用效果(技能->获取有效效果列表(1), context);
	};
	for (double 位置 : {60, 120, 175, 290}) {
		SCOPED_TRACE(位置);
		auto& 对手 = 放(位置);
		对手.移动节点->施加定距击退(1, 90);
		闪();
		tree.step(0.45);
		EXPECT_GT(失血(对手), 0);
		tree.step(1);
		清场();
	}
	for (bool 已消失 : {false, true}) {
		SCOPED_TRACE(已消失);
		auto &近的 = 放(100), &远的 = 放(130);
		远的.连击冷却 = 5;
		闪();
		tree.step(0.3); // the hero is on his way back
		近的.属性节点->设置血量(0);
		if (已消失) 近的.free_now();
		tree.step(0.15);
		EXPECT_GT(失血(远的), 0);
		EXPECT_TRUE(远的.节奏.是否处于连击冷却()) << "his combo is broken off";
		tree.step(1);
		清场();
	}
}

TEST_F(闪身, strikes_where_he_stands_when_enemies_on_both_sides_leave_him_no_room) {
	auto &前面 = 放(60), &背后 = 放(-40);
	闪();
	tree.step(0.45);
	EXPECT_EQ(失血(前面) + 失血(背后), 10);
}

TEST_F(闪身, gains_from_what_it_stops) {
	int 事实 = 0;
	释放器.核心充能事实.connect(英雄, [&](auto& 一个) { 事实 += 一个.source_system == Id("tactical_leverage"); });
	auto& 对手 = 放(100);
	D 借势{{"每次拦截追加普攻比例", 0.5}, {"最大累计拦截次数", 2}, {"拦截后护甲最大生命比例", 0.1}};
	double 血量 = 属性.血量, 护甲 = 属性.最大血量 * 0.1;
	闪(借势);
	打(英雄, 0);
	for (int i = 0; i < 3; i++) 打(英雄, 5);
	tree.step(0.42);
	EXPECT_EQ(失血(对手), 20); // 10 for the blow, and 5 more for each of the two hits that count
	打(英雄, 5);               // the hero is still immune, but hits after his blow don't count any more
	EXPECT_EQ(属性.血量, 血量);
	EXPECT_EQ(属性.护甲值, 护甲);
	EXPECT_EQ(事实, 1);
}

TEST_F(闪身, as_leverage_gains_as_much_from_one_blow_as_from_many) {
	auto 技能 = tree.resources().load<SkillData>("objects/技能/战士/进阶/战术闪身_借势");
	for (int 躲开 : {0, 1, 2}) {
		SCOPED_TRACE(躲开);
		auto& 对手 = 放(100);
		英雄.set_world_position({0, -0.05});
		SkillContext context(&英雄, 技能->目标规则->find_targets(英雄), 技能, 3);
		应用效果(技能->获取有效效果列表(3), context);
		for (int i = 0; i < 躲开; i++) 打(英雄, 5);
		tree.step(0.45);
		EXPECT_EQ(失血(对手), 躲开 ? 87 : 72);
		EXPECT_EQ(属性.护甲值, 躲开 ? 属性.最大血量 * 0.08 : 0);
		清场();
	}
}

TEST_F(闪身, ends_at_once_when_he_is_held_or_finds_nobody) {
	闪();
	tree.step(0.22);
	EXPECT_FALSE(属性.是否完全免伤());
	auto& 对手 = 放(100);
	for (double 何时 : {0.05, 0.16, 0.3}) {
		SCOPED_TRACE(何时);
		闪();
		tree.step(何时);
		释放器.设置事件暂停(true);
		tree.step(0.05);
		释放器.设置事件暂停(false);
		EXPECT_FALSE(属性.是否完全免伤());
		EXPECT_FALSE(英雄.移动节点->是否特殊位移中());
		tree.step(0.5);
		EXPECT_EQ(失血(对手), 0);
	}
}

TEST_F(闪身, a_kill_of_this_cast_makes_the_skill_ready) {
	释放器.添加技能(tree.define<SkillData>({{"标识", "s"}}));
	auto 击败 = [&](int 施法编号, Id 攻击类型) {
		释放器.设置技能冷却(0, 5);
		打(放(300, 1), 5, [&](Record& 攻击) {
			攻击.set(攻击键::施法编号, 施法编号);
			攻击.set(攻击键::攻击类型, 攻击类型);
		});
		// The cool-down must end immediately, and not only when the reward is paid.
		return 释放器.获取技能实例(0)->cooldown_left == 0;
	};
	闪({{"击杀重置冷却", true}});
	tree.step(1); // the effect must also work some time after the blow
	EXPECT_FALSE(击败(6, "技能"));
	EXPECT_FALSE(击败(7, "普攻"));
	EXPECT_TRUE(击败(7, "技能"));
	EXPECT_TRUE(击败(7, "技能"));
	tree.step(1);
	EXPECT_FALSE(击败(7, "技能"));
}

// --- Wind that pulls enemies

TEST_F(位移战场, wind_pulls_the_farther_ones_more_and_nobody_past_the_caster) {
	struct {
		double 位置, 位移;
	} const 各种[] = {{100, -34}, {40, -6}, {30, 0}, {-100, 34}, {290, -82}};
	std::vector<战斗者*> 目标;
	for (auto& 一种 : 各种) 目标.push_back(&放(一种.位置));
	auto& 倒下的 = 放(200);
	倒下的.属性节点->设置血量(0);
	目标.push_back(&倒下的);
	auto 牵引 = 施加(D{{"类", "WindPullEffectData"}}, 目标, 2).effect_data.wind_pull;
	ASSERT_EQ(牵引.size(), 4);
	EXPECT_NEAR(牵引[0].visual_peak_position.x, 83, 0.01);
	tree.step(0.5);
	for (std::size_t i = 0; i < 目标.size() - 1; i++)
		EXPECT_NEAR(目标[i]->world_position().x, 各种[i].位置 + 各种[i].位移, 0.1) << i;
}

TEST_F(位移战场, wind_draws_enemies_up_to_each_other_and_throws_nobody) {
	std::vector<战斗者*> 目标;
	for (double 位置 : {90, 140, 190}) {
		目标.push_back(&放(位置));
		目标.back()->set_mask(layers::World | layers::HeroBodies | layers::EnemyBodies);
	}
	施加(D{{"类", "WindPullEffectData"}, {"拉近比例表", L{1}}, {"最大位移表", L{200}}, {"施法者前停止距离", 0}}, 目标);
	tree.step(0.5);
	EXPECT_NEAR(x(), 0, 0.1);
	for (double 位置 = 34; 战斗者 * 谁 : 目标) EXPECT_NEAR(谁->world_position().x, std::exchange(位置, 位置 + 20), 0.5);
}

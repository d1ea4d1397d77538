#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/vfx_spawner.h"
#include "code/特效/剪影.h"
#include "tests/skills.h"

class 守护特效 : public 效果战场 {
protected:
	// Shows this effect. A name means the effect with this name in data/.
	方块特效& 放出(const SkillVfxData& 表现, const SkillContext& context) {
		return dynamic_cast<方块特效&>(*生成器.spawn_vfx(表现, context));
	}
	方块特效& 放出(Id 表现, const SkillContext& context) {
		return 放出(*tree.resources().load<SkillVfxData>(Id("objects/技能/表现/" + 表现.str())), context);
	}
	方块特效& 放出类(const char* 类, const SkillContext& context, D 设置 = {}) {
		设置.set("类", 类);
		return 放出(*tree.define<SkillVfxData>({{"特效场景", 设置}, {"生命周期", 0}, {"旋转跟随朝向", false}}),
		            context);
	}
	SkillContext 闪身(Vec2 起点, Vec2 终点, Id 阶段) {
		auto context = 瞄准();
		context.effect_data.tactical_dodge = {.start_position = 起点, .end_position = 终点, .phase = 阶段};
		return context;
	}
	static Rect 范围(const 方块特效& 特效, Vec2 方块::*处 = &方块::起点) {
		std::vector<Vec2> 点;
		for (auto& 块 : 特效.方块列表) 点.push_back(特效.to_world(块.*处));
		return Rect::around(点);
	}
	VfxSpawner 生成器;
};

TEST_F(守护特效, end_by_themselves_and_leave_the_draws_of_the_fight_alone) {
	const std::pair<const char*, double> 各种[] = {
	    {"乘隙而击触发特效", 0.26}, {"坚甲训练补甲特效", 0.53}, {"坚甲训练震甲特效", 0.58}, {"恢复术特效", 0.7},
	    {"战吼特效", 0.75},         {"战术闪身反击特效", 0.36}, {"战术闪身轨迹特效", 0.4},  {"铁壁反击护盾特效", 0.36},
	};
	for (auto& [类, 秒] : 各种) {
		SCOPED_TRACE(类);
		Random 之前 = tree.random();
		Ref<方块特效> 特效 = 放出类(类, 闪身({0, 0}, {-80, 0}, "backstep"));
		EXPECT_EQ(tree.random().bits(), 之前.bits());
		tree.step(秒 - 0.03);
		EXPECT_TRUE(特效.alive());
		tree.step(0.06);
		EXPECT_FALSE(特效.alive());
	}
}

TEST_F(守护特效, stand_where_a_player_looks_for_them) {
	for (double 朝向 : {1, -1}) {
		SCOPED_TRACE(朝向);
		英雄.移动节点->设置朝向符号(int(朝向));
		auto context = 瞄准({&放(朝向 * 100)});
		// The shield stands between the hero and his attacker, from head to feet, and its sparks fly away from the
		// hero.
		auto& 护盾 = 放出("铁壁反击", context);
		const Rect 墙 = 范围(护盾), 飞到 = 范围(护盾, &方块::终点);
		EXPECT_GT(墙.position.x * 朝向, 25);
		EXPECT_LT(墙.end().x * 朝向, 75);
		EXPECT_LT(墙.position.y, -80);
		EXPECT_LT(墙.end().y, 0);
		EXPECT_GT((朝向 > 0 ? 飞到.end().x : -飞到.position.x), 80);
		// The cut appears on its target, and its sparks fly on.
		auto& 反击 = 放出("战术闪身反击", context);
		EXPECT_EQ(反击.world_position().x, 朝向 * 100);
		EXPECT_GT(范围(反击, &方块::终点).center().x * 朝向, 110);
		// The effect of 震甲 is as wide as the area in which this skill hits. It lies flat on the ground, beneath all
		// fighters.
		auto& 震甲 = 放出("震甲", context);
		const Rect 碎片 = 范围(震甲, &方块::终点);
		EXPECT_NEAR(碎片.size.x, 220, 60);
		EXPECT_LT(碎片.size.y, 80);
		EXPECT_LT(震甲.index(), 英雄.index());
	}
}

TEST_F(守护特效, a_dodge_is_traced_by_the_heros_own_figure) {
	auto& 后撤 = dynamic_cast<剪影&>(放出("战术闪身", 闪身({0, 0}, {-80, 0}, "backstep")));
	ASSERT_GE(后撤.残影列表.size(), 2);
	EXPECT_EQ(后撤.残影列表.front().位置, Vec2(0, 0));
	EXPECT_EQ(后撤.残影列表.back().位置, Vec2(-80, 0));
	EXPECT_LT(后撤.残影列表.front().颜色.a, 后撤.残影列表.back().颜色.a);
	EXPECT_LT(后撤.index(), 英雄.index());

	auto& 反击 = dynamic_cast<剪影&>(放出("战术闪身", 闪身({-80, 0}, {60, 0}, "counter")));
	EXPECT_EQ(反击.world_position().x, -80);
	EXPECT_NE(反击.残影列表.back().颜色, 后撤.残影列表.back().颜色);

	// If the cast contains no data about a dodge, the shadow runs from the caster to his target. If there is no target
	// either, the effect is freed immediately.
	EXPECT_EQ(dynamic_cast<剪影&>(放出("战术闪身", 瞄准({&放(50)}))).残影列表.back().位置.x, 50);
	EXPECT_TRUE(放出("战术闪身", 瞄准()).freeing());
}

TEST_F(守护特效, can_be_set_down_to_their_least) {
	auto context = 瞄准();
	// The effect of 恢复术 consists of a cross and points of light. Here only the cross is left.
	EXPECT_EQ(放出类("恢复术特效", context, {{"光点数量", 0}}).方块列表.size(), 1);
	EXPECT_EQ(放出类("战吼特效", context, {{"圈数", 1}}).方块列表.size(), 28);
	auto& 墙 = 放出类("铁壁反击护盾特效", context, {{"火花数量", 0}});
	EXPECT_EQ(墙.方块列表.size(), 9);
	EXPECT_LT(范围(墙).end().x, -15); // with the class's default values the wall stands behind the hero
	context.direction = {0, 1};
	EXPECT_LT(范围(放出类("铁壁反击护盾特效", context, {{"火花数量", 0}})).end().x, -15);

	context.effect_data.second_strike = true;
	const Color 二次 = 放出类("战术闪身反击特效", context).方块列表.back().颜色;
	EXPECT_LT(二次.r, 0.5);
}

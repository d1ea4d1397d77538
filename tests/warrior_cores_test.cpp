#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/核心/core_controller.h"
#include "engine/sound/player.h"
#include "tests/partners.h"
#include "tests/skills.h"

namespace {
// A warrior in a fight. He stands at x = 0 and deals 10 damage.
class 战士核心战场 : public 效果战场 {
protected:
	战士核心战场() {
		tree.add_scene("SoundManager");
		tree.root().add(英雄.detach()); // the hero finds the run only when he enters the tree, so he enters again
		进程.事件开始(战斗);
	}
	// Gives the hero a core with this effect. All fields of the effect have their default values.
	void 装上(const char* 类, D 参数 = {}, const char* 分支 = "x") {
		D 选项{{"来源核心标识", "c"}, {"分支标识", 分支}, {"结果等级配置", D{{"等级", 2}, {"参数", std::move(参数)}}}};
		auto 数据 = tree.define<CoreData>(
		    {{"标识", "c"}, {"等级配置", L{D{}}}, {"进阶选项", L{选项}}, {"运行时效果", D{{"类", 类}}}});
		ASSERT_TRUE(核心.调试配置核心(数据, 2, 100));
		tree.step(2 * Tree::fixed_step);
	}
	// Begins a storm and waits until its first gust, which comes after the hero's clip.
	void 起风(敌人& 目标, D 参数 = {}) {
		装上("StormCoreEffectData", std::move(参数));
		技能命中(目标, 甲);
		tree.step(0.45);
	}
	bool 进行中() { return !核心.核心效果状态.为空(); }
	敌人& 放靶子(double x) {
		auto& 谁 = 放(x);
		谁.属性节点->无敌帧时间 = 0;
		return 谁;
	}
	// Deals a normal attack, unless `改变` turns it into another hit. Returns the health that the enemy loses.
	double 攻击(敌人& 谁, const std::function<void(Record&)>& 改变 = {}) {
		double 之前 = 谁.属性节点->血量;
		打(谁, 10, [&](Record& 数据) {
			数据.set(攻击键::攻击者, 英雄);
			数据.set(攻击键::攻击者属性, 属性);
			数据.set(攻击键::攻击类型, "近战");
			if (改变) 改变(数据);
		});
		return 之前 - 谁.属性节点->血量;
	}
	double 技能命中(敌人& 谁, const Res<SkillData>& 技能) {
		return 攻击(谁, [&](Record& 数据) { 数据.set(攻击键::技能数据, 技能.get()); });
	}
	static bool 晕着(敌人& 谁) { return 谁.child<StatusController>("StatusController")->拥有状态("stunned"); }

	EncounterEventResource 战斗;
	交战进程& 进程 = tree.root().make_child<交战进程>("进程");
	CoreController& 核心 = *英雄.child<CoreController>("CoreController");
	Res<SkillData> 甲 = tree.define<SkillData>({{"标识", "a"}}), 乙 = tree.define<SkillData>({{"标识", "b"}}),
	               丙 = tree.define<SkillData>({{"标识", "c"}});
};
}

// --- Broken formation

TEST_F(战士核心战场, only_his_normal_attacks_stun_and_they_wait_as_long_as_it_takes) {
	auto &靶子 = 放靶子(50), &同伴 = 放靶子(-50);
	装上("BreakFormationCoreEffectData");
	tree.step(20);
	技能命中(靶子, 甲);
	攻击(靶子, [](Record& 数据) { 数据.set(攻击键::来源系统, 攻击来源::核心); });
	攻击(靶子, [&](Record& 数据) { 数据.set(攻击键::攻击者, 同伴); });
	靶子.属性节点->设置完全免伤来源("t");
	攻击(靶子);
	靶子.属性节点->移除完全免伤来源("t");
	EXPECT_TRUE(!晕着(靶子) && 进行中());
	攻击(靶子);
	EXPECT_TRUE(晕着(靶子) && !进行中());
	tree.step(1.1);
	攻击(靶子);
	EXPECT_FALSE(晕着(靶子));
}

TEST_F(战士核心战场, a_suppression_goes_where_he_strikes_and_ends_when_he_stops) {
	auto &一 = 放靶子(50), &二 = 放靶子(80);
	装上("BreakFormationCoreEffectData", {}, "suppression");
	EXPECT_EQ(攻击(一), 10);
	tree.step(1.5);
	EXPECT_EQ(攻击(一), 20);
	EXPECT_EQ(技能命中(一, 甲), 10);
	EXPECT_EQ(攻击(二), 10);
	EXPECT_EQ(攻击(二), 20);
	tree.step(1.9);
	EXPECT_TRUE(晕着(二) && 进行中());
	tree.step(0.2);
	EXPECT_TRUE(!晕着(二) && !进行中());

	装上("BreakFormationCoreEffectData", {}, "suppression");
	攻击(一);
	一.free_now();
	tree.step(0.1);
	EXPECT_FALSE(进行中());
}

// --- The storm

TEST_F(战士核心战场, a_storm_strikes_everybody_in_reach_and_draws_them_to_its_middle) {
	std::vector<敌人*> 群;
	// Enemy number 20 stands in the middle of the storm.
	for (int i = 0; i < 40; i++) 群.push_back(&放靶子(320 + 4 * i));
	auto& 外面 = 放靶子(400 + 121);
	起风(*群[20], {{"storm_radius", 110}, {"pulse_pull_distance", 2}});
	// Each gust deals 35 % of the hero's 10 damage, plus 3. Enemy 20 was also hit by the skill that began the storm.
	for (int i = 0; i < 40; i++) {
		EXPECT_EQ(失血(*群[i]), (i == 20 ? 10 : 0) + 10 * 0.35 + 3 + 0.5) << i; // 3.5 + 3 is rounded to 7
		EXPECT_NEAR(群[i]->position().x, 320 + 4 * i + (i < 20 ? 2 : i > 20 ? -2 : 0), 0.01);
	}
	EXPECT_EQ(失血(外面), 0);
}

TEST_F(战士核心战场, a_storm_ends_with_the_hero_even_inside_its_own_gust) {
	auto &一 = 放靶子(100), &二 = 放靶子(110);
	属性.设置致死保留(false);
	一.属性节点->血量变化.connect(一, [&] { 打(英雄, 1e6); });
	起风(二);
	tree.step(3);
	EXPECT_GT(失血(一), 0);
	EXPECT_EQ(失血(二), 10);
	EXPECT_EQ(tree.heard("SFX_CORE_STORM_PULSE"), 1);
}

TEST_F(战士核心战场, a_storm_howls_also_in_a_pause_and_dies_away_after_its_last_gust) {
	起风(放靶子(100));
	Ref<SoundNode2D> 风声 = 英雄.child<SoundNode2D>("SFX_CORE_STORM_LOOP");
	ASSERT_TRUE(风声 && 风声->looping);
	tree.pause();
	EXPECT_TRUE(风声->runs());
	tree.pause(false);
	tree.step(2.5);
	EXPECT_FALSE(进行中() || 风声->looping);
	EXPECT_EQ(tree.heard("SFX_CORE_STORM_PULSE"), 3);
}

TEST_F(战士核心战场, no_storm_comes_up_where_no_skill_has_hit_or_his_call_is_broken_off) {
	auto& 靶子 = 放靶子(100);
	auto 数据 =
	    tree.define<CoreData>({{"标识", "c"}, {"等级配置", L{D{}}}, {"运行时效果", D{{"类", "StormCoreEffectData"}}}});
	核心.调试配置核心(数据, 1, 100);
	tree.step(2);
	EXPECT_EQ(核心.当前能量, 100);
	技能命中(靶子, 甲);
	tree.step(0.2);
	EXPECT_TRUE(进行中());
	auto& 播放器 = *dynamic_cast<AnimationPlayer*>(英雄.first(释放器.通用近战技能动画节点名));
	EXPECT_EQ(播放器.current(), Id("风暴核心攻击"));
	播放器.stop();
	tree.step(1);
	EXPECT_FALSE(进行中());
	EXPECT_EQ(失血(靶子), 10);
}

// --- The shield

TEST_F(战士核心战场, what_is_left_of_a_shield_heals_him_but_not_when_the_fight_is_over) {
	属性.最大血量 = 500;
	属性.设置血量(100);
	属性.设置护甲获取倍率来源("t", 2); // must have no influence on the core's armour
	std::vector<double> 到期;
	属性.来源型护甲自然到期.connect(英雄, [&](Id, double 多少, const Record& 说明) {
		到期.push_back(多少);
		EXPECT_EQ(说明.get(攻击键::来源系统), 攻击来源::核心);
	});
	装上("UnyieldingCoreEffectData");
	EXPECT_TRUE(属性.护甲值 == 60 && 属性.最大护甲值 == 60);
	打(英雄, 20);
	tree.step(6);
	EXPECT_FALSE(进行中());
	EXPECT_NEAR(属性.血量, 100 + 40 * 0.35, 1e-9);
	ASSERT_EQ(到期.size(), 1u);
	EXPECT_NEAR(到期[0], 40, 1e-9);

	装上("UnyieldingCoreEffectData");
	进程.事件完成(战斗);
	EXPECT_TRUE(属性.护甲值 == 0 && 属性.最大护甲值 == 0 && 属性.血量 < 115);
	EXPECT_EQ(到期.size(), 1u);
}

TEST_F(战士核心战场, a_shield_goes_with_him) {
	装上("UnyieldingCoreEffectData");
	EXPECT_TRUE(进行中());
	英雄.free_now();
}

TEST_F(战士核心战场, behind_his_shield_one_hit_after_a_cast_does_not_stop_him) {
	放靶子(50);
	释放器.添加技能(甲);
	装上("UnyieldingCoreEffectData");
	auto 被打断 = [&] {
		打(英雄, 1);
		tree.step(0.1);
		bool 是否 = 动画(英雄) == "hurt";
		tree.step(1);
		return 是否;
	};
	EXPECT_TRUE(被打断());
	释放器.cast_skill(0);
	EXPECT_FALSE(被打断());
	释放器.cast_skill(0);
	EXPECT_TRUE(被打断());
}

TEST_F(战士核心战场, the_first_hit_with_another_skill_shakes_those_around_him) {
	auto &近 = 放(68), &远 = 放(80);
	装上("UnyieldingCoreEffectData");
	技能命中(远, 甲); // the first hit by a skill doesn't count, because there was no other skill before
	技能命中(远, 甲);
	EXPECT_EQ(失血(近), 0);
	double 之前 = 属性.护甲值;
	技能命中(近, 乙); // the shock hits this enemy, too, although he is invincible for a moment after the skill's hit
	EXPECT_EQ(失血(近), 10 + 3);
	EXPECT_EQ(失血(远), 20);
	EXPECT_EQ(属性.护甲值, 之前 * 0.75);
	EXPECT_TRUE(近.移动节点->是否正在受击击退());
	技能命中(近, 丙);
	EXPECT_EQ(失血(近), 20 + 3);
}

// An enemy who strikes back at a shock may break the very shield from which the shock comes.
TEST_F(战士核心战场, a_shield_that_breaks_in_its_own_shock_leaves_nothing_behind) {
	auto &靶子 = 放靶子(30), &另一个 = 放靶子(40);
	属性.最大血量 = 500;
	属性.设置最大护甲值来源("t", 1000);
	装上("UnyieldingCoreEffectData", {{"broken_shockwave_damage_ratio", 1}, {"shockwave_heal_ratio", 0.1}});
	技能命中(另一个, 甲);
	靶子.属性节点->血量变化.connect(靶子, [&] { 打(英雄, 属性.护甲值); });
	属性.设置血量(50);
	技能命中(另一个, 乙);
	EXPECT_FALSE(进行中());
	EXPECT_EQ(失血(靶子), 3 + 10);
	EXPECT_EQ(失血(另一个), 20 + 10);
	EXPECT_TRUE(属性.护甲值 == 0 && 属性.最大护甲值 == 1000);
	EXPECT_EQ(属性.血量, 50 + 50); // healed only by the second shock, because the first one was interrupted
	EXPECT_FALSE(属性.护甲吸收伤害.has_listeners());
}

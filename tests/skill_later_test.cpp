/*
 * Checks skill effects that strike after the cast or work through objects they create. 稍后效果 logs
 * each hit by its distance in steps from the cast, so a test applies an effect, changes the field,
 * lets time pass with 等待 and compares one string. 飞行效果 adds projectile data to that, and 测试生成物
 * keeps what an effect hands to the object it spawns. Since 施加 resets the log and its starting
 * step, an expected string holds just the hits since the latest cast.
 */
#include "code/技能系统/效果/技能生成物.h"
#include "tests/skills.h"

namespace {
class 测试生成物 : public Node2D, public 技能生成物 {
public:
	void setup(const SkillContext& context, const 配置& 新的) override {
		施法者 = context.caster;
		得到 = 新的;
	}
	Ref<战斗者> 施法者;
	配置 得到;
	// Makes the class known by name, so that the data {"类", "测试生成物"} further down can create it.
	FIELDS(测试生成物, Node2D)
};
DEFINE_FIELDS(测试生成物)

const D 前方{{"目标类型", "前方区域"}, {"范围", 200}};
}

// Skill effects that happen some time after the cast. `经过` lists each hit as "12:a": the number of steps since the
// cast, and the target's name.
class 稍后效果 : public 效果战场 {
protected:
	稍后效果() {
		释放器.拥有者攻击有效命中.connect(英雄, [this](战斗者& 谁, const Record& 攻击, const HitResult&) {
			经过 += (经过.empty() ? "" : " ") + std::to_string(tree.fixed_number() - 开始) + ":" + 谁.name().str();
			最近伤害 = 攻击.get(攻击键::基础伤害);
		});
	}
	战斗者& 放(Id 名称, double x) {
		auto& 新的 = 效果战场::放(x);
		新的.set_name(名称);
		return 新的;
	}
	SkillContext 施加(D 效果, std::vector<战斗者*> 目标 = {}) {
		// Both are reset before the effect is applied, because a hit within the cast itself is
		// logged at once as step 0 and would otherwise be lost.
		开始 = tree.fixed_number();
		经过.clear();
		return 效果战场::施加(std::move(效果), std::move(目标));
	}
	std::string 等待(double 秒数) {
		tree.step(秒数);
		return 经过;
	}

	// 忽略无敌 lets one target be hit twice in the same step, as a is in "24:a 24:b 24:a".
	const D 伤害 = 效果战场::伤害(10, {{"忽略无敌", true}});
	std::uint64_t 开始 = 0;
	std::string 经过;
	double 最近伤害 = 0;
};

TEST_F(稍后效果, a_delayed_strike_falls_where_the_cast_was_made) {
	放("a", 100), 放("b", -60), 放("c", 390);
	D 再击{{"类", "DelayedTargetEffectsData"},
	       {"延迟", 0.5},
	       {"目标规则", 前方},
	       {"效果列表", L{伤害}},
	       {"表现列表", L{D{}}}};
	施加(再击);
	// From x = 250 with the old facing he would hit c, and from x = 0 with the new facing b. Moved
	// and turned together he would still hit a, which is why 施法者x is compared with 0 below.
	英雄.set_world_position({250, -0.05});
	英雄.移动节点->设置朝向符号(-1);
	EXPECT_EQ(等待(0.4), "");
	释放器.设置事件暂停(true);
	EXPECT_EQ(等待(1), "");
	释放器.设置事件暂停(false);
	// 24 steps before the pause, 60 during it and 6 after it make 90. The delay of 0.5 s is 30
	// steps, and the paused ones don't count.
	EXPECT_EQ(等待(0.2), "90:a");
	ASSERT_EQ(特效.看见.size(), 1);
	EXPECT_EQ(特效.看见[0].施法者x, 0);
	EXPECT_TRUE(特效.看见[0].数据.second_strike);
	EXPECT_EQ(英雄.world_position().x, 250);
}

TEST_F(稍后效果, the_same_targets_are_struck_again_while_they_live) {
	auto &甲 = 放("a", 100), &乙 = 放("b", 150);
	D 再击{{"类", "BoundTargetDelayedEffectsData"}, {"延迟", 0.1}, {"效果列表", L{伤害}}};
	施加(再击, {&甲, &乙});
	甲.属性节点->设置血量(0);
	EXPECT_EQ(等待(0.2), "6:b");

	乙.属性节点->设置血量(0);
	放("c", 120);
	施加(再击, {&乙});
	EXPECT_EQ(等待(0.2), "");
	// With a rule of its own the effect looks for new targets when the bound one is dead, and
	// finds c.
	再击.set("目标规则", 前方);
	施加(再击, {&乙});
	EXPECT_EQ(等待(0.2), "6:c");

	施加(再击);
	英雄.属性节点->设置致死保留(false);
	英雄.属性节点->设置血量(0);
	EXPECT_EQ(等待(0.2), "");
}

TEST_F(稍后效果, a_lasting_strike_hits_whoever_comes_near) {
	auto& 甲 = 放("a", 100);
	放("b", 500);
	D 持续{{"类", "TimedTargetEffectsData"}, {"目标规则", 前方}, {"效果列表", L{伤害}}};
	施加(持续);
	EXPECT_EQ(等待(0.1), "0:a");
	tree.root().child<战斗者>("b")->set_world_position({150, -20.05});
	// b came near after step 6 and is noticed by the scan at step 9, while a isn't hit twice.
	EXPECT_EQ(等待(0.1), "0:a 9:b");
	甲.set_world_position({800, -20.05});
	等待(0.5);
	持续.set("每个目标只生效一次", false);
	持续.set("扫描间隔", 0.3);
	施加(持续);
	// 0.3 s are 18 steps. The effect is over before a scan at step 54, though the test waits 120
	// steps.
	EXPECT_EQ(等待(2), "0:b 18:b 36:b");
}

TEST_F(稍后效果, a_shockwave_shares_the_damage_around_the_main_target) {
	auto& 甲 = 放("a", 100);
	放("b", 180), 放("c", 181);
	D 命中 = 伤害, 震动 = 伤害;
	命中.set("基础伤害", 50);
	震动.set("上下文伤害键", "anchored_shockwave_damage");
	auto 余震 = tree.define<SkillEffectData>({{"类", "AnchoredShockwaveEffectData"}, {"效果列表", L{震动}}});
	auto context = 施加(命中, {&甲});
	余震->apply(context);
	// The shockwave stays where a was struck. From x = 100 it reaches 80 far, to b at 180 but not
	// to c at 181. Its 30 damage is 60% of the 50 dealt and replaces the 10 in 震动.
	甲.set_world_position({400, -20.05});
	EXPECT_EQ(等待(0.5), "0:a 21:b");
	EXPECT_EQ(最近伤害, 30);

	context = 施加(命中, {&甲});
	context.记录命中结果(甲, {.是否闪避 = true, .最终伤害 = 50});
	余震->apply(context);
	EXPECT_EQ(等待(0.5), "0:a");
}

TEST_F(稍后效果, a_wind_that_returns_hits_harder_whom_it_met_before) {
	auto& 甲 = 放("a", 100);
	D 强击 = 伤害;
	强击.set("基础伤害", 99);
	D 风{{"类", "ReturningWindEffectData"},
	     {"目标规则", 前方},
	     {"首击效果", L{伤害}},
	     {"回卷效果", L{伤害}},
	     {"双命中效果", L{强击}}};
	施加(风);
	放("b", 150);
	// b appeared after the first blow, so only a has been met twice and gets 双命中效果 as well. That
	// hit comes last, which leaves 99 in 最近伤害.
	EXPECT_EQ(等待(0.5), "0:a 24:a 24:b 24:a");
	EXPECT_EQ(最近伤害, 99);
	甲.free_now();
	施加(风);
	tree.root().child("b")->free_now();
	EXPECT_EQ(等待(0.5), "0:b");
}

// --- Flying effects

class 飞行效果 : public 稍后效果 {
protected:
	D 飞行(D 补充 = {}) {
		D 效果{{"类", "LinearProjectileEffectData"},
		       {"投射物场景", "objects/weapon_add_item/旋风斩剑气"},
		       {"命中效果列表", L{伤害}}};
		for (auto& [键, 值] : 补充) 效果.set(键, 值);
		return 效果;
	}
	Node2D* 投射物() {
		return dynamic_cast<Node2D*>(tree.root().first(
		    [](Node& 节点) { return 节点.scene_path() == Id("objects/weapon_add_item/旋风斩剑气"); }));
	}
};

TEST_F(飞行效果, a_wave_cuts_enemies_and_spares_friends) {
	auto& 游侠 = 放上英雄("ranger_1", 100);
	double 血量 = 游侠.属性节点->血量;
	放("a", 150), 放("b", 250), 放("c", 450);
	施加(飞行());
	ASSERT_TRUE(投射物());
	EXPECT_EQ(投射物()->world_position(), Vec2(20, -0.05));
	tree.step(0.4);
	EXPECT_NEAR(投射物()->world_position().x, 170, 0.01);
	tree.step(0.5);
	EXPECT_FALSE(投射物());
	EXPECT_EQ(std::ranges::count(经过, ':'), 2) << 经过;
	EXPECT_EQ(游侠.属性节点->血量, 血量);

	// Even a very fast projectile hits every enemy on its way.
	施加(飞行({{"飞行时间", 0.01}}));
	// 0.01 s is less than one step, so the whole flight happens in step 1.
	EXPECT_EQ(等待(0.1), "1:a 1:b");
}

TEST_F(飞行效果, a_wave_ends_with_its_caster) {
	auto 技能 = tree.define<SkillData>({{"启用直线投射物偏移覆写", true}, {"直线投射物局部偏移", L{0, -24}}});
	SkillContext context(&英雄, {}, 技能);
	context.cast_position = {100, 0};
	context.direction = {0, -1};
	tree.define<SkillEffectData>(飞行({{"使用施法者朝向", false}, {"前向偏移", 90}}))->apply(context);
	ASSERT_TRUE(投射物());
	// The skill's offset takes the place of 前向偏移, whose 90 alone would put the projectile at y =
	// -90.
	EXPECT_EQ(投射物()->world_position(), Vec2(100, -44));
	英雄.free_now();
	tree.step(0.1);
	EXPECT_FALSE(投射物());
}

TEST_F(飞行效果, what_acts_on_its_own_is_told_by_whom_it_was_made) {
	struct {
		const char *类, *场景键;
		Vec2 位置;
		double 角度, 伤害, 速度, 生命周期;
	} const 各种[] = {
	    {"SpawnHitboxEffectData", "判定区场景", {0, 18}, std::numbers::pi / 2, 20, 0, 0.12},
	    {"SpawnProjectileEffectData", "投射物场景", {0, 16}, std::numbers::pi / 2, 10, 260, 3},
	    {"SpawnSummonEffectData", "召唤物场景", {0, 24}, 0, 0, 0, 0.5},
	};
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(一种.类);
		SkillContext context(&英雄, {}, nullptr);
		context.cast_position = {};
		context.direction = {0, 1};
		D 效果{{"类", 一种.类}, {一种.场景键, D{{"类", "测试生成物"}}}, {"生命周期", 一种.生命周期}};
		tree.define<SkillEffectData>(效果)->apply(context);
		auto 生成 = tree.root().first<测试生成物>();
		ASSERT_TRUE(生成);
		EXPECT_EQ(生成->world_position(), 一种.位置);
		EXPECT_EQ(生成->rotation(), 一种.角度);
		EXPECT_EQ(生成->施法者.get(), &英雄);
		EXPECT_EQ(生成->得到.方向, Vec2(0, 1));
		EXPECT_EQ(生成->得到.伤害, 一种.伤害);
		EXPECT_EQ(生成->得到.速度, 一种.速度);
		EXPECT_EQ(生成->得到.生命周期, 一种.生命周期);
		tree.step(0.6);
		// The effect frees a summon when its time is over. The test has to free hit boxes and projectiles itself.
		if (一种.伤害 > 0) 生成->free_now();
		EXPECT_FALSE(tree.root().first<测试生成物>());

		效果.set(一种.场景键, D{{"类", "Node"}}); // refused, because a plain Node has no position
		auto 之前 = tree.root().children().size();
		tree.define<SkillEffectData>(效果)->apply(context);
		EXPECT_EQ(tree.root().children().size(), 之前);
	}
}

TEST_F(飞行效果, everything_comes_in_the_same_steps_at_every_game_speed) {
	放("a", 150), 放("b", 250);
	D 持续{{"类", "TimedTargetEffectsData"}, {"每个目标只生效一次", false}, {"目标规则", 前方}, {"效果列表", L{伤害}}};
	D 再击{{"类", "DelayedTargetEffectsData"}, {"延迟", 0.33}, {"目标规则", 前方}, {"效果列表", L{伤害}}};
	for (auto& 效果 : {飞行(), 持续, 再击}) {
		tree.set_speed(1);
		施加(效果);
		std::string 平时 = 等待(1);
		// Two empty logs would be equal as well and prove nothing.
		EXPECT_FALSE(平时.empty());
		tree.set_speed(1.5);
		施加(效果);
		EXPECT_EQ(等待(1), 平时);
	}
}

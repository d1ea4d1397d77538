#include "code/技能系统/core_data.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/skill_charge_profile_data.h"
#include "code/技能系统/核心/core_controller.h"
#include "tests/skills.h"

class 增益战场 : public 效果战场 {
protected:
	增益战场() {
		释放器.核心充能事实.connect(英雄, [this](auto& 事实) { 经过 += 事实.事实标识.str() + " "; });
		属性.最大血量 = 属性.血量 = 200;
	}
	Res<SkillData> 技能(const char* 标识, D 效果, D 补充 = {}) {
		补充.set("标识", 标识);
		补充.set("技能名称", 标识);
		补充.set("效果列表", L{std::move(效果)});
		return tree.define<SkillData>(std::move(补充));
	}
	std::string 经过; // all facts that the skills have reported
};

// --- Statuses

TEST_F(增益战场, a_status_reaches_those_whom_the_effect_says) {
	战斗者* const 目标[] = {&放(60), &放(100), &放(140)};
	auto 获得者 = [&](D 补充) {
		补充.set("类", "BuffEffectData");
		补充.set("状态数据", "objects/状态/晕眩");
		auto context = 瞄准({std::begin(目标), std::end(目标)});
		context.记录命中结果(*目标[1], {.最终伤害 = 5});
		context.记录命中结果(*目标[2], {.最终伤害 = 5});
		context.记录命中结果(*目标[0], {.是否闪避 = true});
		施加(context, {补充});
		std::string 结果;
		for (战斗者* 角色 : {static_cast<战斗者*>(&英雄), 目标[0], 目标[1], 目标[2]}) {
			auto 状态 = 角色->child<StatusController>("StatusController");
			结果 += 状态 && 状态->拥有状态("stunned") ? '1' : '0';
			if (状态) 状态->清除全部状态();
		}
		return 结果;
	};
	目标[2]->属性节点->设置血量(0);
	EXPECT_EQ(获得者({{"状态目标", "施法者"}, {"仅有效命中后", true}}), "1000");
	EXPECT_EQ(获得者({{"应用于全部目标", false}}), "0100");
	EXPECT_EQ(获得者({{"仅有效命中后", true}, {"要求命中后目标存活", true}}), "0010");
	EXPECT_EQ(经过, "buff_applied buff_applied buff_applied ");
}

// --- Guard

class 举盾 : public 增益战场 {
protected:
	举盾() {
		释放器.优先使用武器技能动画 = true;
		AnimationClip& 片段 = 英雄.child<AnimationPlayer>("通用近战技能动画")->edit("guard");
		片段.length = 1;
		片段.calls.push_back({0.1, "技能释放节点", "take_effect", {}});
		D 反击 = 伤害(10, {{"上下文追加伤害键", "guard_counter_accumulated_damage"}});
		D 效果{{"类", "GuardCounterWindowEffectData"},
		       {"结束目标规则", D{{"目标类型", "自身周围区域"}}},
		       {"结束效果列表", L{D{{"类", "GuardArmorRewardEffectData"}}, 反击}}};
		释放器.添加技能(技能("guard", 效果, {{"冷却时间", 0}}));
	}
	HitResult 挨打(double 伤害, Node* 攻击者) {
		return 打(英雄, 伤害, [&](Record& 攻击) { 攻击.set(攻击键::攻击者, 攻击者); });
	}
	敌人& 对手 = 放(60);
};

TEST_F(举盾, what_it_stops_comes_back_when_the_clip_ends) {
	ASSERT_TRUE(释放器.cast_skill(0));
	tree.step(0.2);
	挨打(30, &对手);
	挨打(20, &对手);
	挨打(50, nullptr); // without an attacker there is nobody to strike back at
	EXPECT_EQ(属性.血量, 200);
	EXPECT_EQ(释放器.获取防守反击累计伤害(), 50);
	EXPECT_EQ(失血(对手), 0);
	tree.step(0.9);
	EXPECT_EQ(失血(对手), 60);
	EXPECT_EQ(属性.护甲值, 30);
	EXPECT_EQ(属性.最大护甲值, 40);
	EXPECT_FALSE(属性.是否完全免伤());
	EXPECT_EQ(经过, "guard_started guard_intercepted active_valid_hit ");
}

TEST_F(举盾, what_breaks_it_off_leaves_neither_shield_nor_blow) {
	struct {
		const char* 经过;
		std::function<void()> 打断;
	} const 各种[] = {
	    {"a stun", [&] { 英雄.设置控制状态来源("stunned", true); }},
	    {"an event", [&] { 释放器.设置事件暂停(true); }},
	    {"an exchange", [&] { 释放器.替换技能(0, 技能("t", D{})); }},
	    {"going down", [&] { 属性.设置等待休息站复活(true); }},
	    {"death",
	     [&] {
		     属性.设置致死保留(false);
		     属性.设置血量(0);
	     }},
	};
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(一种.经过);
		auto 原有 = 释放器.获取技能实例(0)->data;
		ASSERT_TRUE(释放器.cast_skill(0));
		tree.step(0.2);
		挨打(30, &对手);
		ASSERT_TRUE(属性.是否完全免伤());
		一种.打断();
		EXPECT_FALSE(属性.是否完全免伤());
		tree.step(1);
		EXPECT_EQ(失血(对手), 0);
		英雄.设置控制状态来源("stunned", false);
		释放器.设置事件暂停(false);
		释放器.替换技能(0, 原有);
		英雄.尝试休息站复活();
		tree.step(0.5);
	}
}

TEST_F(举盾, without_a_clip_it_is_over_at_once) {
	释放器.优先使用武器技能动画 = false;
	ASSERT_TRUE(释放器.cast_skill(0));
	挨打(30, &对手);
	tree.step(1.0 / 60);
	EXPECT_EQ(失血(对手), 40);
	EXPECT_FALSE(释放器.是否处于防守反击窗口());
}

TEST_F(增益战场, a_defence_window_sets_its_time_and_gives_defence_back) {
	属性.开始无敌帧(0.5);
	施加(D{{"类", "DefenseWindowEffectData"}, {"防御恢复值", 9}});
	EXPECT_EQ(属性.获取无敌帧剩余时间(), 0.35);
	EXPECT_EQ(属性.防御, 9);
}

// --- Warcry

TEST_F(增益战场, a_guardian_warcry_heals_with_the_armour_that_is_left) {
	D 战吼{{"类", "GuardianWarcryEffectData"}};
	属性.设置血量(100);
	施加(战吼);
	EXPECT_EQ(属性.护甲值, 70);
	EXPECT_EQ(属性.获取攻击间隔倍率(), 0.8);
	EXPECT_EQ(英雄.节奏.获取有效连击冷却(), 英雄.连击冷却 - 0.4);
	tree.step(6);
	打(英雄, 50);
	EXPECT_EQ(属性.护甲值, 20);
	施加(战吼); // the new armour replaces the old one and isn't added to it
	EXPECT_EQ(属性.护甲值, 70);
	打(英雄, 58);
	tree.step(9.9);
	EXPECT_EQ(属性.血量, 100);
	tree.step(0.2);
	EXPECT_NEAR(属性.血量, 103.6, 1e-9);
	EXPECT_EQ(属性.最大护甲值, 0);
	EXPECT_EQ(属性.获取攻击间隔倍率() * 属性.获取最终伤害倍率(), 1);
	EXPECT_EQ(英雄.节奏.获取有效连击冷却(), 英雄.连击冷却);
	EXPECT_EQ(经过, "buff_applied buff_applied ");

	施加(战吼);
	属性.设置致死保留(false);
	属性.设置血量(0);
	tree.step(0.1);
	EXPECT_EQ(属性.护甲值, 0);
	EXPECT_EQ(属性.获取最终伤害倍率(), 1);
}

// --- The skill that is switched on and off

class 绝地反击 : public 增益战场 {
protected:
	void 学会(D 补充 = {}) {
		补充.set("类", "DesperateCounterEffectData");
		补充.set("状态数据", "objects/状态/绝地反击");
		释放器.添加技能(技能(
		    "rage", 补充, {{"开关型技能", true}, {"冷却时间", 5}, {"精力消耗表", L{3}}, {"禁用武器技能动画", true}}));
		属性.设置精力(10);
	}
	void 没有痕迹() {
		EXPECT_FALSE(释放器.是否开关技能开启中("rage"));
		EXPECT_FALSE(属性.是否完全免伤());
		EXPECT_EQ(属性.获取武器伤害加成(), 0);
		EXPECT_EQ(属性.获取暴击率倍率(), 1);
		EXPECT_EQ(英雄.节奏.获取有效连击数(), 英雄.连击数);
		EXPECT_FALSE(英雄.child<StatusController>("StatusController")->拥有状态("desperate_counter"));
	}
};

TEST_F(绝地反击, drains_health_and_grows_until_it_is_cast_again) {
	学会({{"结束恢复伤害比例", 0.5}});
	ASSERT_TRUE(释放器.cast_skill(0));
	EXPECT_EQ(属性.血量, 190);
	EXPECT_EQ(属性.获取暴击率倍率(), 2);
	EXPECT_EQ(英雄.节奏.获取有效连击数(), 英雄.连击数 + 1);
	EXPECT_EQ(释放器.获取技能实例(0)->cooldown_left, 0);
	tree.step(4.1);
	EXPECT_EQ(属性.血量, 182);
	EXPECT_EQ(属性.获取武器伤害加成(), 3);
	释放器.设置事件暂停(true);
	tree.step(5);
	释放器.设置事件暂停(false);
	EXPECT_EQ(属性.血量, 182);
	// The skill costs 1 % of his 200 health per second, and 2 % from the tenth second on. The next 7 s are the
	// skill's seconds 5 to 11.
	tree.step(7);
	EXPECT_EQ(属性.血量, 164);
	打(放上敌人(60), 40, [&](Record& 攻击) { 攻击.set(攻击键::攻击者, 英雄); });
	EXPECT_TRUE(释放器.cast_skill(0));
	EXPECT_EQ(属性.血量, 184);
	EXPECT_EQ(属性.精力, 7);
	EXPECT_EQ(释放器.获取技能实例(0)->cooldown_left, 5);
	没有痕迹();
}

TEST_F(绝地反击, with_too_little_health_nothing_is_paid) {
	学会();
	std::string 文本;
	game.消息提醒.connect(英雄, [&](auto& 新的) { 文本 = 新的; });
	属性.设置血量(10);
	EXPECT_FALSE(释放器.cast_skill(0));
	EXPECT_EQ(文本, "生命不足，无法开启绝地反击");
	EXPECT_EQ(属性.精力, 10);
	属性.设置血量(11);
	EXPECT_TRUE(释放器.cast_skill(0));
	EXPECT_EQ(属性.血量, 1);
}

TEST_F(绝地反击, leaves_nothing_however_it_ends) {
	struct {
		const char* 经过;
		std::function<void()> 结束;
	} const 各种[] = {
	    {"an exchange", [&] { 释放器.替换技能(0, 技能("t", D{})); }},
	    {"going down", [&] { 属性.设置等待休息站复活(true); }},
	    {"no node any more", [&] { 英雄.child("绝地反击控制器")->free_now(); }},
	    {"a deadly blow, though he is revived at once",
	     [&] {
		     属性.设置血量(0);
		     属性.设置血量(200);
	     }},
	    {"its own drain, in the step in which it grows",
	     [&] {
		     tree.step(1.5);
		     属性.设置血量(1);
		     tree.step(1);
	     }},
	    {"death",
	     [&] {
		     属性.设置致死保留(false);
		     属性.设置血量(0);
	     }},
	};
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(一种.经过);
		释放器.设置技能列表({});
		学会({{"泰山免伤", true}});
		ASSERT_TRUE(释放器.cast_skill(0));
		打(英雄, 50);
		EXPECT_EQ(属性.血量, 190);
		一种.结束();
		tree.step(0.1);
		没有痕迹();
		英雄.尝试休息站复活();
		属性.设置血量(200);
	}
}

TEST_F(绝地反击, a_second_one_ends_the_first) {
	学会();
	ASSERT_TRUE(释放器.cast_skill(0));
	释放器.提交外部技能效果(释放器.获取技能实例(0)->data);
	tree.step(0.1);
	EXPECT_TRUE(释放器.是否开关技能开启中("rage"));
	EXPECT_EQ(属性.获取暴击率倍率(), 2);
	EXPECT_EQ(属性.获取武器伤害加成(), 1);
	释放器.cast_skill(0);
	没有痕迹();
}

TEST_F(绝地反击, the_first_kill_starts_dashes) {
	学会({{"爆发启用", true},
	      {"爆发目标规则", D{}},
	      {"爆发突进效果", D{{"类", "DamageEffectData"}, {"基础伤害", 200}, {"忽略防御", true}}}});
	ASSERT_TRUE(释放器.cast_skill(0));
	auto &第一个 = 放上敌人(60), &第二个 = 放上敌人(80), &第三个 = 放上敌人(100);
	tree.step(0.5);
	EXPECT_TRUE(第二个.属性节点->是否存活());
	打(第一个, 200, [&](Record& 攻击) { 攻击.set(攻击键::攻击者, 英雄); });
	tree.step(0.3);
	EXPECT_FALSE(第二个.属性节点->是否存活());
	EXPECT_EQ(属性.血量, 196); // switching the skill on costs 5 %, and the kill gives back 3 %
	EXPECT_TRUE(第三个.属性节点->是否存活());
	tree.step(1.5);
	EXPECT_FALSE(第三个.属性节点->是否存活());
}

TEST_F(绝地反击, an_outburst_dashes_once_a_second) {
	tree.add_scene("SoundManager");
	释放器.添加技能(tree.resources().load<SkillData>("objects/技能/战士/进阶/绝地反击_爆发"), 3);
	属性.最大血量 = 属性.血量 = 10000;
	ASSERT_TRUE(释放器.cast_skill(0));
	打(放上敌人(60), 200, [&](Record& 攻击) { 攻击.set(攻击键::攻击者, 英雄); });
	tree.step(10);
	EXPECT_NEAR(tree.heard("SFX_SKILL_DUANSHOU_DASH"), 10, 1);
}

TEST_F(绝地反击, every_dash_fills_the_core) {
	auto& 核心 = *英雄.child<CoreController>("CoreController");
	核心.选择核心(tree.resources().load<CoreData>("objects/技能/核心/猎杀核心"));
	核心.是否处于敌人遭遇 = true;
	auto 爆发 = tree.resources().load<SkillData>("objects/技能/战士/进阶/绝地反击_爆发");
	释放器.添加技能(爆发, 3);
	ASSERT_TRUE(释放器.cast_skill(0));
	打(放上敌人(60), 200, [&](Record& 攻击) { 攻击.set(攻击键::攻击者, 英雄); });
	放(100);
	std::vector<double> 各次;
	for (double 之前 = 0; 各次.size() < 3 && tree.fixed_number() < 600; tree.step(Tree::fixed_step))
		if (核心.当前能量 > 之前) 各次.push_back(核心.当前能量 - std::exchange(之前, 核心.当前能量));
	EXPECT_EQ(各次, std::vector<double>(3, 爆发->核心充能配置->充能规则.front().能量值));
}

/*
 * Checks what passive skills do for a hero with round numbers. A test teaches a passive through
 * 学会, brings about its condition, such as low health, a kill, a dodge or some time, and compares
 * his attributes and the log 经过. 砍 and 杀死一个 act in the hero's name while 倒下一个 doesn't, which
 * separates rewards for his own kills from reactions to deaths he didn't cause. 取经过 empties the
 * log, so a comparison sees just what was reported since the last one.
 */
#include "code/技能系统/runtime/skill_instance.h"
#include "code/掉落/item_drop_entry.h"
#include "code/核心/global_data.h"
#include "code/物品/物品目录.h"
#include "code/状态系统/status_data.h"
#include "tests/skills.h"

// A hero of 100 health whose weapon deals 20. `经过` records what his passive skills report.
class 被动战场 : public 效果战场 {
protected:
	被动战场() {
		释放器.核心充能事实.connect(英雄, [this](auto& 事实) { 经过 += 事实.source_system.str() + " "; });
		释放器.被动技能视觉触发.connect(英雄, [this](auto&, Id 触发, auto) { 经过 += 触发.str() + " "; });
		英雄.first<::武器>()->基础伤害 = 20;
		成长(100);
		属性.设置血量(100);
	}
	void 成长(double 最大血量) {
		// Zero defence, agility, dodge and critical chance keep the results exact and free of
		// chance.
		const std::pair<Id, double> 属性表[] = {
		    {Id("最大血量"), 最大血量}, {"防御", 0}, {"敏捷", 0}, {"闪避值", 0}, {"暴击率", 0}};
		英雄.获取装备组件()->设置等级基础属性(属性表, false);
	}
	void 学会(L 被动列表, int 等级 = 1) {
		// The old passives go first, so the new skill gets index 0 and skills added after it get 1
		// and 2.
		释放器.设置技能列表({});
		auto 技能 =
		    tree.define<SkillData>({{"标识", "p"}, {"占用技能槽", false}, {"被动效果列表", std::move(被动列表)}});
		释放器.添加技能(技能, 等级);
	}
	void 得病(战斗者& 谁, std::initializer_list<const char*> 状态列表) {
		for (auto 状态 : 状态列表) 谁.属性节点->添加状态(tree.define<StatusData>({{"状态标识", 状态}}));
	}
	double 砍(战斗者& 对手, double 伤害 = 100, Id 类型 = "近战", Id 系统 = 攻击来源::普攻) {
		return 打(对手, 伤害,
		          [=, this](Record& 攻击) {
			          攻击.set(攻击键::攻击者, 英雄);
			          攻击.set(攻击键::攻击者属性, 属性);
			          攻击.set(攻击键::攻击类型, 类型);
			          攻击.set(攻击键::来源系统, 系统);
		          })
		    .最终伤害;
	}
	void 杀死一个() { 砍(放(300, 1)); }
	// Adds an enemy with these statuses and lets somebody else kill him.
	void 倒下一个(std::initializer_list<const char*> 状态列表 = {}) {
		auto& 死者 = 放(300, 1);
		得病(死者, 状态列表);
		打(死者, 5);
	}
	std::string 取经过() { return std::exchange(经过, {}); }

	std::string 经过;
};

TEST_F(被动战场, what_passives_give_goes_with_them) {
	// Each value here needs a passive in the list below that changes it, or EXPECT_NE fails and
	// prints its index. Once the passives are gone, the values must be back exactly.
	auto 现状 = [&] {
		return std::vector<double>{属性.最大血量,
		                           属性.护甲值,
		                           属性.最大护甲值,
		                           属性.获取攻击间隔倍率(),
		                           属性.获取敏捷倍率(),
		                           属性.获取护甲获取倍率(),
		                           属性.获取防御倍率(),
		                           属性.获取闪避值加成(),
		                           英雄.移动节点->获取移动速度倍率(),
		                           double(英雄.节奏.获取有效连击数()),
		                           英雄.节奏.获取有效连击冷却(),
		                           double(英雄.child<StatusController>("StatusController")->获取状态列表().size())};
	};
	auto 之前 = 现状();
	学会({D{{"类", "AgileBodyPassiveEffectData"}, {"敏捷倍率表", L{1.5}}}, D{{"类", "SteadyDodgePassiveEffectData"}},
	      D{{"类", "ArmorTrainingPassiveEffectData"}},
	      D{{"类", "BerserkerPassiveEffectData"},
	        {"连击数加成表", L{1}},
	        {"连击冷却缩减表", L{0.3}},
	        {"狂战状态表", L{"objects/状态/狂战"}}},
	      D{{"类", "BloodthirstPassiveEffectData"}, {"击杀提升血量上限概率", 1}},
	      D{{"类", "SurvivalWillPassiveEffectData"}, {"闪避获得护甲值", 20}},
	      D{{"类", "EvolutionBranchPassiveEffectData"}, {"死斗状态显示", "objects/状态/死斗"}},
	      D{{"类", "EvolutionBranchPassiveEffectData"}, {"分支类型", "先机"}},
	      D{{"类", "EvolutionBranchPassiveEffectData"}, {"分支类型", "震甲"}}},
	     3);
	属性.设置血量(10);
	杀死一个();
	属性.闪避成功();
	tree.step(0.1);
	auto 期间 = 现状();
	for (std::size_t i = 0; i < 之前.size(); i++) EXPECT_NE(期间[i], 之前[i]) << i;
	释放器.设置技能列表({});
	tree.step(0.1);
	EXPECT_EQ(现状(), 之前);
}

// --- Passive skills at low health

TEST_F(被动战场, rage_comes_below_its_threshold_and_goes_above_it) {
	auto 状态 = 英雄.child<StatusController>("StatusController");
	学会({D{{"类", "BerserkerPassiveEffectData"},
	        {"攻击间隔倍率表", L{0.8, 0.5}},
	        {"狂战状态表", L{"objects/状态/狂战", "objects/状态/死斗"}}}});
	属性.设置血量(30);
	倒下一个();
	tree.step(0.1);
	// 30 of 100 is not yet low health; rage starts strictly below it. The enemy who fell at 30
	// healed nobody, so the log compared below has no heal in it.
	EXPECT_EQ(属性.获取攻击间隔倍率(), 1);
	属性.设置血量(29);
	tree.step(0.1);
	EXPECT_EQ(属性.获取攻击间隔倍率(), 0.8);
	EXPECT_TRUE(状态->拥有状态("berserker"));
	EXPECT_EQ(取经过(), "低血激活 berserker_low_hp ");
	// 2.9 s after rage began nothing new has been reported, but 0.2 s later it has: the signal
	// repeats about every 3 s.
	tree.step(2.8);
	EXPECT_EQ(取经过(), "");
	tree.step(0.2);
	EXPECT_EQ(取经过(), "berserker_low_hp ");

	释放器.尝试升级技能("p");
	EXPECT_EQ(属性.获取攻击间隔倍率(), 0.5);
	EXPECT_TRUE(状态->拥有状态("dead_fight") && !状态->拥有状态("berserker"));
	倒下一个();
	// 29 and 3 make 32. That is above the threshold, so the heal itself ends the rage in the next
	// steps.
	EXPECT_EQ(属性.血量, 32);
	EXPECT_EQ(取经过(), "berserker_kill_heal 击杀恢复 ");
	tree.step(0.1);
	EXPECT_EQ(属性.获取攻击间隔倍率(), 1);
	EXPECT_TRUE(状态->获取状态列表().empty());
}

TEST_F(被动战场, the_more_he_has_lost_the_better_he_dodges) {
	学会({D{{"类", "SurvivalWillPassiveEffectData"}}}, 2);
	// At level 2 the bonus is 10, plus 4 for each full 10 health lost. At 65 he has lost 35, which
	// counts as 3, so 10 + 12 = 22. At 5 and at 1 it counts as 9, so 46 both times.
	for (auto [血量, 闪避] : {std::pair{100., 10.}, {80, 18}, {65, 22}, {5, 46}, {1, 46}}) {
		属性.设置血量(血量);
		EXPECT_EQ(属性.获取闪避值加成(), 闪避) << 血量;
	}
	属性.闪避成功();
	EXPECT_EQ(属性.血量, 4);
	EXPECT_EQ(取经过(), "survival_will survival_will 闪避恢复 ");
}

// --- Kills

TEST_F(被动战场, health_that_kills_have_won_outlasts_levels_and_equipment) {
	学会({D{{"类", "BloodthirstPassiveEffectData"}, {"击杀恢复生命比例表", L{0}}, {"击杀提升血量上限概率", 1}}});
	for (int i = 0; i < 5; i++) 杀死一个();
	倒下一个(); // this enemy was killed by somebody else, so he doesn't count
	EXPECT_EQ(属性.血量, 105);
	成长(110);
	EXPECT_EQ(属性.血量, 105);
	EXPECT_EQ(属性.最大血量, 115);
	属性.设置血量(115);
	auto& 装备 = *英雄.child<EquipNode>("Equip_node");
	// When this bonus goes again, the 5 points won must still belong to the maximum, or his health
	// would be cut from 115 to 110.
	装备.增加套装成长属性("s", "最大血量", 10);
	装备.移除套装成长属性来源("s");
	EXPECT_EQ(属性.血量, 115);
	EXPECT_EQ(属性.导出本局存档()["health"].as_real(), 115);
	释放器.设置技能列表({});
	EXPECT_EQ(属性.血量, 110);
}

TEST_F(被动战场, kills_pay) {
	auto& 本局 = tree.root().make_child<GlobalData>("GlobalData");
	struct {
		D 被动;
		int 等级;
		// Expected after three kills by the hero, who begins with 50 health, 1 energy and no gold.
		double 血量, 精力, 金币;
		const char* 最后;
	} const 各种[] = {
	    {{{"类", "BloodthirstPassiveEffectData"}}, 1, 56, 1, 0, "bloodthirst 击杀恢复 "},
	    {{{"类", "BloodthirstPassiveEffectData"}, {"击杀计数精力阈值", 2.5}}, 2, 59, 3, 0, "bloodthirst 精力恢复 "},
	    {{{"类", "ThiefHandPassiveEffectData"}, {"触发概率表", L{1}}, {"额外金币表", L{2.7}}, {"点金额外金币表", L{1}}},
	     1,
	     50,
	     1,
	     9,
	     "thief_hand thief_hand 额外金币 "},
	    {{{"类", "ThiefHandPassiveEffectData"}, {"触发概率表", L{0}}, {"击杀恢复概率", 1}, {"击杀恢复生命比例", 0.1}},
	     1,
	     80,
	     1,
	     0,
	     "thief_hand_blood 击杀恢复 "},
	};
	// In the first row each kill heals 2, in the second 3. There the threshold of 2.5 is first
	// passed by the third kill, and the energy ends at 3. The third row pays 3 coins a kill, and
	// the last one heals 0.1 of 100 each time.
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(一种.最后);
		学会({一种.被动}, 一种.等级);
		属性.设置血量(50);
		属性.设置精力(1);
		本局.set_coin(0);
		倒下一个();
		EXPECT_EQ(取经过(), "");
		for (int i = 0; i < 3; i++) {
			// Leaves only the last kill's report for the comparison after the loop.
			取经过();
			tree.step(0.1);
			杀死一个();
		}
		EXPECT_NEAR(属性.血量, 一种.血量, 1e-9);
		EXPECT_EQ(属性.精力, 一种.精力);
		EXPECT_EQ(本局.coin(), 一种.金币);
		EXPECT_EQ(取经过(), 一种.最后);
	}
}

TEST_F(被动战场, whoever_falls_ailing_heals_him) {
	学会({D{{"类", "OpportunityStrikePassiveEffectData"}}});
	属性.设置血量(50);
	倒下一个({"poisoned"});
	// Poison doesn't count but burning does, even though somebody else killed the enemy.
	EXPECT_EQ(属性.血量, 50);
	倒下一个({"burning"});
	EXPECT_EQ(属性.血量, 55);
	EXPECT_EQ(取经过(), "opportunity_kill_heal 击杀恢复 ");
}

TEST_F(被动战场, his_kills_drop_more) {
	auto& 目录 = tree.add_scene("ItemDic");
	auto 物品 = [&](Id 标识) { return dynamic_cast<物品目录&>(目录).获取物品(标识); };
	auto& 死者 = 放(60);
	ItemDropEntry 条目;
	学会({D{{"类", "ThiefHandPassiveEffectData"}, {"物品掉落概率倍率表", L{1.5}}},
	      D{{"类", "EvolutionBranchPassiveEffectData"}, {"分支类型", "寻宝"}}});
	EXPECT_EQ(释放器.获取物品掉落概率倍率(死者, 条目, {}), 1.5);
	tree.random().script({0.31, 0.29});
	// 木剑 gets nothing extra and draws no random number: 0.31 goes to the first 破损骨片 and fails,
	// 0.29 to the second and succeeds. So the chance lies between the two.
	EXPECT_EQ(释放器.获取物品掉落额外数量(死者, 条目, *物品("木剑"), {}), 0);
	EXPECT_EQ(释放器.获取物品掉落额外数量(死者, 条目, *物品("破损骨片"), {}), 0);
	EXPECT_EQ(释放器.获取物品掉落额外数量(死者, 条目, *物品("破损骨片"), {}), 1);
	EXPECT_EQ(取经过(), "treasure_double 额外掉落 ");
}

// --- Hits

TEST_F(被动战场, hits_are_stronger_when_their_condition_holds) {
	const char* const 乘隙 = "OpportunityStrikePassiveEffectData";
	const char* const 分支 = "EvolutionBranchPassiveEffectData";
	// A copied initializer_list still points to the elements of the first one, so these lists have
	// to live as long as the table that uses them.
	const std::initializer_list<const char*> 无, 晕眩{"stunned"}, 灼烧{"burning"}, 两样{"stunned", "burning"};
	struct {
		D 被动;
		int 等级;
		std::initializer_list<const char*> 状态;
		std::vector<double> 伤害; // expected damage of each hit
		Id 类型 = "近战", 系统 = 攻击来源::普攻;
	} const 各种[] = {
	    {{{"类", 乘隙}}, 1, 无, {100}},
	    {{{"类", 乘隙}}, 1, 晕眩, {115}},
	    {{{"类", 乘隙}}, 1, 晕眩, {100}, "燃烧"},
	    {{{"类", 乘隙}}, 2, 两样, {125}},
	    {{{"类", 乘隙}}, 3, 灼烧, {120}},
	    {{{"类", 乘隙}}, 3, 两样, {150}},
	    {{{"类", 乘隙}, {"锁定二级倍率", true}}, 3, 两样, {125}},
	    {{{"类", 乘隙}, {"灼烧状态标识", ""}}, 1, 灼烧, {100}},
	    {{{"类", 分支}, {"分支类型", "连乘"}}, 3, 灼烧, {125, 125}},
	    {{{"类", 分支}, {"分支类型", "连乘"}}, 3, 两样, {135}, "技能"},
	    {{{"类", 分支}, {"分支类型", "连乘"}}, 3, 两样, {100}, "技能", 攻击来源::核心},
	    {{{"类", 分支}, {"分支类型", "死斗"}}, 3, 无, {115, 115}},
	    {{{"类", 分支}, {"分支类型", "先机"}}, 3, 无, {125, 100}},
	    {{{"类", "SurvivalWillPassiveEffectData"}, {"反扑攻击伤害倍率", 1.5}}, 1, 无, {150, 100}},
	    {{{"类", "SurvivalWillPassiveEffectData"}, {"反扑攻击伤害倍率", 1.5}}, 1, 无, {100}, "技能"},
	};
	属性.设置血量(29);
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(std::to_string(&一种 - 各种));
		学会({一种.被动}, 一种.等级);
		auto& 对手 = 放(60);
		得病(对手, 一种.状态);
		// Done for each row, though only some passives ask for it. 先机 strengthens the first hit on
		// a newly engaged enemy, and 反扑攻击伤害倍率 the first melee hit after a dodge. That hit uses the
		// bonus up, hence 125 or 150 and then 100.
		英雄.节奏.重新接敌(*对手.属性节点);
		属性.闪避成功();
		std::vector<double> 伤害;
		for (auto _ : 一种.伤害) 伤害.push_back(砍(对手, 100, 一种.类型, 一种.系统));
		EXPECT_EQ(伤害, 一种.伤害);
	}
}

TEST_F(被动战场, whom_he_turns_to_starts_his_interval_anew) {
	学会({D{{"类", "EvolutionBranchPassiveEffectData"}, {"分支类型", "先机"}}}, 3);
	auto& 对手 = 放(60);
	对手.连击冷却 = 2;
	英雄.节奏.重新接敌(*对手.属性节点);
	砍(对手);
	// 2 is the enemy's whole cool-down, so the hit makes him wait it from the start.
	EXPECT_EQ(对手.节奏.获取攻击冷却剩余时间(), 2);
}

TEST_F(被动战场, who_is_ailing_is_struck_again) {
	学会({D{{"类", "EvolutionBranchPassiveEffectData"},
	        {"分支类型", "连乘"},
	        {"连乘单异常倍率", 1},
	        {"连乘双异常倍率", 1}}});
	auto &一样 = 放(60), &两样 = 放(100);
	得病(一样, {"stunned"});
	得病(两样, {"stunned", "burning"});
	// Measures the loss of health, not the returned damage, so that it includes what follows the
	// blow itself. The 0.3 s also let the invincibility end before the next hit.
	auto 失血 = [&](敌人& 对手) {
		double 之前 = 对手.属性节点->血量;
		打(对手, 100, [&](Record& 攻击) { // a normal hit, after which the enemy is invincible for a moment
			攻击.set(攻击键::忽略无敌, false);
			攻击.set(攻击键::攻击者, 英雄);
			攻击.set(攻击键::攻击类型, "近战");
		});
		tree.step(0.3);
		return 之前 - 对手.属性节点->血量;
	};
	EXPECT_EQ(失血(两样), 110);
	EXPECT_EQ(失血(两样), 110);
	EXPECT_EQ(失血(一样), 100);
	一样.child<StatusController>("StatusController")->清除全部状态();
	tree.step(0.1);
	得病(一样, {"stunned"});
	EXPECT_EQ(失血(一样), 100); // every second hit on a stunned enemy is stronger; a new stun restarts this count
	EXPECT_EQ(失血(一样), 110);
}

// --- Armour

TEST_F(被动战场, armour_that_holds_is_mended) {
	学会({D{{"类", "ArmorTrainingPassiveEffectData"}}}, 2);
	auto 挨打 = [&](double 伤害) {
		打(英雄, 伤害);
		tree.step(4.9);
	};
	属性.设置护甲值来源("x", 30);
	EXPECT_EQ(取经过(), "armor_training 护甲增幅 ");
	挨打(5);
	tree.step(0.2);
	EXPECT_EQ(属性.护甲值, 25);
	释放器.尝试升级技能("p");
	挨打(20);
	EXPECT_EQ(属性.护甲值, 5);
	挨打(1); // this hit restarts the wait until armour is mended
	EXPECT_EQ(属性.护甲值, 4);
	tree.step(0.2);
	// 4.9 s passed after the hit of 20 and again after the hit of 1. Only when 5 s have gone by
	// without a hit do 4 points come back.
	EXPECT_EQ(属性.护甲值, 8);
	挨打(3);
	挨打(20); // this hit breaks the armour, after which nothing mends it
	tree.step(0.2);
	EXPECT_EQ(属性.护甲值, 0);
}

TEST_F(被动战场, absorbed_damage_bursts_out_of_his_armour) {
	学会({D{{"类", "EvolutionBranchPassiveEffectData"}, {"分支类型", "震甲"}}});
	auto &近 = 放(60), &远 = 放(120);
	属性.设置护甲值来源("x", 99);
	打(英雄, 7);
	EXPECT_EQ(近.属性节点->血量, 1000);
	// 7 absorbed points were too few for a burst, 37 are enough. It deals 10 to the enemy at 60
	// and doesn't reach the one at 120.
	打(英雄, 30);
	EXPECT_EQ(近.属性节点->血量, 990);
	EXPECT_EQ(远.属性节点->血量, 1000);
	EXPECT_EQ(取经过(), "armor_shock 震甲爆发 ");
	tree.step(0.5);
	EXPECT_GT(近.position().x, 65);
	打(英雄, 10);
	EXPECT_EQ(取经过(), "");
	// The burst pushed him away, so he is put back into reach.
	近.set_position({60, -20.05});
	tree.step(4.6);
	// A hit of 1 is enough now, though 7 weren't before, because damage absorbed during the wait
	// still counts.
	打(英雄, 1);
	EXPECT_EQ(近.属性节点->血量, 980);
}

TEST_F(被动战场, a_dodge_gives_armour_for_a_while) {
	学会({D{{"类", "SurvivalWillPassiveEffectData"}, {"闪避获得护甲值", 20}}});
	属性.闪避成功();
	打(英雄, 12);
	tree.step(4);
	EXPECT_EQ(属性.护甲值, 8);
	属性.闪避成功();
	// The second dodge fills the armour up to 20 instead of adding 20 to the 8, and its 5 s start
	// anew.
	EXPECT_EQ(属性.护甲值, 20);
	tree.step(4.9);
	EXPECT_EQ(属性.护甲值, 20);
	tree.step(0.2);
	EXPECT_EQ(属性.护甲值, 0);
}

// --- Effects at intervals

TEST_F(被动战场, health_and_energy_come_back_from_time_to_time) {
	学会({D{{"类", "LifeSpringPassiveEffectData"}, {"精力触发间隔表", L{4}}, {"恢复精力表", L{1}}}});
	属性.设置血量(50);
	属性.设置精力(1);
	// Energy comes at 4 and 8 s. Health comes every 5 s, so its second point is due at 10 s and
	// arrives shortly after the pause, during which the timer stands still.
	tree.step(9.9);
	EXPECT_EQ(属性.血量, 51);
	EXPECT_EQ(属性.精力, 3);
	释放器.设置事件暂停(true);
	tree.step(10);
	EXPECT_EQ(属性.血量, 51);
	释放器.设置事件暂停(false);
	tree.step(0.2);
	EXPECT_EQ(属性.血量, 52);

	// Energy or health above his maximum becomes armour.
	学会({D{{"类", "EvolutionBranchPassiveEffectData"}, {"分支类型", "活泉"}}});
	属性.设置血量(99);
	取经过();
	tree.step(3.1);
	EXPECT_EQ(属性.血量, 100);
	EXPECT_EQ(属性.护甲值, 2);
	EXPECT_EQ(取经过(), "vital_spring 周期恢复 ");
	tree.step(6);
	EXPECT_EQ(属性.护甲值, 6);
	取经过();
	tree.step(3);
	// 6 is the most armour this passive builds up. When health and armour are both full, nothing
	// is reported either.
	EXPECT_EQ(属性.护甲值, 6);
	EXPECT_EQ(取经过(), "");
}

// --- Casts

TEST_F(被动战场, casts_that_hit_many_or_kill_give_back) {
	struct {
		D 被动;
		int 等级;
		std::vector<double> 对手血量;
		// Expected after a cast that costs 3 of 9 energy, has a cool-down of 10 s and deals 20 damage.
		double 精力, 冷却, 另一冷却;
		const char* 经过;
	} const 各种[] = {
	    {{{"类", "SpellwardenPassiveEffectData"}}, 1, {99}, 6, 10, 10, ""},
	    {{{"类", "SpellwardenPassiveEffectData"}}, 1, {9, 99, 99}, 7, 10, 10, "spellwarden 多目标回精 "},
	    {{{"类", "SpellwardenPassiveEffectData"}}, 2, {9}, 6, 5, 10, "击杀收益 "},
	    {{{"类", "SpellwardenPassiveEffectData"}}, 3, {9, 9}, 9, 4, 10, "击杀收益 spellwarden "},
	    {{{"类", "EvolutionBranchPassiveEffectData"}, {"分支类型", "共鸣"}},
	     3,
	     {99, 99},
	     7,
	     10,
	     10,
	     "resonance 共鸣收益 "},
	    {{{"类", "EvolutionBranchPassiveEffectData"}, {"分支类型", "共鸣"}},
	     3,
	     {99, 99, 99},
	     8,
	     10,
	     8.5,
	     "resonance 共鸣收益 "},
	    {{{"类", "EvolutionBranchPassiveEffectData"}, {"分支类型", "共鸣"}}, 3, {9}, 9, 10, 10, "击杀返还 "},
	};
	auto 技能 = [&](const char* 标识) {
		// Without a weapon animation the effects happen inside cast_skill, so the results can be
		// compared without a step.
		return tree.define<SkillData>({{"标识", 标识},
		                               {"冷却时间", 10},
		                               {"精力消耗表", L{3}},
		                               {"禁用武器技能动画", true},
		                               {"目标规则", D{{"目标类型", "自身周围区域"}, {"范围", 500}}},
		                               {"效果列表", L{D{{"类", "DamageEffectData"}, {"基础伤害", 20}}}}});
	};
	属性.最大精力 = 9;
	// The cast alone leaves 6 of 9 energy. SpellwardenPassiveEffectData gives 1 back for three
	// hits, and a kill halves the cool-down at level 2. 共鸣 gives 1 for two hits and 2 for three,
	// and then also takes 1.5 s off the other skill.
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(std::to_string(&一种 - 各种));
		学会({一种.被动}, 一种.等级);
		释放器.添加技能(技能("s"));
		释放器.添加技能(技能("t"));
		释放器.设置技能冷却(2, 10);
		std::vector<Ref<敌人>> 对手;
		for (double 血量 : 一种.对手血量) 对手.push_back(放(60 + 50 * double(对手.size()), 血量));
		属性.设置精力(9);
		取经过();
		EXPECT_TRUE(释放器.cast_skill(1));
		EXPECT_EQ(属性.精力, 一种.精力);
		EXPECT_EQ(释放器.获取技能实例(1)->cooldown_left, 一种.冷却);
		EXPECT_EQ(释放器.获取技能实例(2)->cooldown_left, 一种.另一冷却);
		std::string 被动经过;
		// Cuts the log at its spaces and drops the report of the direct hit, which doesn't come
		// from the passive. Going byte by byte is fine, because a space never occurs inside a
		// longer UTF-8 character.
		for (std::string 词; auto 字 : 取经过())
			if (词 += 字; 字 == ' ') {
				if (词 != "direct_skill_hit ") 被动经过 += 词;
				词.clear();
			}
		EXPECT_EQ(被动经过, 一种.经过);
		// An enemy killed by the cast may be gone already, which leaves his Ref empty.
		for (auto& 一个 : 对手)
			if (一个) 一个->free_now();
	}
}

TEST_F(被动战场, blows_that_belong_to_no_cast_are_counted_each_for_itself) {
	学会({D{{"类", "SpellwardenPassiveEffectData"}}});
	战斗者 &甲 = 放(60), &乙 = 放(100);
	auto 精力 = [&](std::vector<战斗者*> 目标) {
		属性.设置精力(1);
		auto context = 瞄准(目标);
		// 0 means that no cast is known. Two single blows with it must not add up to one that hit
		// two targets, and an earlier refund must not block the next one.
		context.effect_data.cast_uid = 0;
		施加(context, {伤害(10, {{"忽略无敌", true}})});
		释放器.通知技能效果命中(context);
		return 属性.精力;
	};
	EXPECT_EQ(精力({&甲}), 1);
	EXPECT_EQ(精力({&乙}), 1);
	EXPECT_EQ(精力({&甲, &乙}), 2);
	EXPECT_EQ(精力({&甲, &乙}), 2);
}

/*
 * Checks how miracle items change the hits that are dealt and taken, and how they save heroes or
 * pay for skills. 击中 fills an attack record and sends it to the target's hurt box, and the tests
 * compare the returned result, the reported effects and the items' texts. Heroes have 100 health
 * and targets 1000, which keeps expected values easy to follow. Many effects count per fight, per
 * swing or per run, so the order of fights, attack numbers and reloads is part of each test.
 */
#include "code/技能系统/runtime/skill_caster.h"
#include "code/核心/复活执行者.h"
#include "code/武器/武器组件.h"
#include "code/状态系统/status_controller.h"
#include "tests/miracles.h"

namespace {
// How miracle items change the hits that heroes deal and take. Each hero has 100 health.
class MiracleHits : public 奇迹战场 {
protected:
	// Both heroes exist before a test body runs, so effects on the party meet two members.
	主角色& 战士 = 英雄("warrior_1");
	主角色& 游侠 = 英雄("ranger_1");

	主角色& 英雄(Id 标识) {
		auto& 新的 = 放上英雄(标识, 0);
		新的.属性节点->最大血量 = 新的.属性节点->血量 = 100;
		return 新的;
	}
	敌人& 木桩() {
		return 放上敌人<敌人>(100, [](敌人& 新的) {
			新的.make_child<StatusController>("StatusController");
			auto& 属性 = *新的.child<Stats>("Stats");
			属性.最大血量 = 属性.血量 = 1000;
			属性.防御 = 10;
			// Rules out parries, which would change the results by chance. The test about parrying
			// raises this limit again.
			属性.招架概率上限 = 0;
		});
	}
	// Deals a hit that nothing can stop: a normal attack with this number, or a skill if the number is 0.
	HitResult 击中(战斗者& 谁, 战斗者& 目标, std::int64_t 编号, double 伤害 = 10, bool 暴击 = false) {
		// The number identifies a swing: hits by the same attacker with the same number count as
		// one. Critical hits are either forced or forbidden, so no result depends on luck.
		Record 攻击;
		攻击.set(攻击键::攻击者, 谁);
		攻击.set(攻击键::攻击者属性, 谁.属性节点);
		攻击.set(攻击键::攻击类型, 编号 ? Id("近战") : Id("技能"));
		攻击.set(攻击键::基础伤害, 伤害);
		攻击.set(攻击键::忽略无敌, true);
		攻击.set(暴击 ? 攻击键::强制暴击 : 攻击键::禁止暴击, true);
		if (编号) 攻击.set(攻击键::普通攻击编号, 编号);
		return 目标.受击框->受到武器伤害(攻击);
	}
	std::string 提示(std::string_view 名称) {
		// Asks with the catalogue's item, so it also works for one that does not lie in the bar.
		auto 全部 = 奇迹.获取当前积累提示(*目录.获取物品(Id(名称)).as<MiracleItemResource>());
		return 全部.empty() ? "" : 全部[0];
	}
	void 装上并开战(const std::vector<std::string>& 名称) {
		装上(名称);
		// Forgets what the items reported while they were laid in, so that counts start with the
		// fight.
		报告.clear();
		开战();
	}
};
}

// --- Hits that the party deals

TEST_F(MiracleHits, items_add_to_the_damage_in_their_order) {
	经济.set_coin(200);
	// 扑克牌 adds 0.5 for each item in the bar: with 金铸件 2 × 0.5 = 1, which the neighbour doubles. 象棋
	// adds 1 for each free slot of five: 4 when alone, 3 × 2 with 金铸件, nothing in a full bar.
	struct 情形 {
		std::vector<std::string> 栏;
		// Items act from left to right. The knife first gives 10 × 1.15 + 1 = 12.5, the card first
		// (10 + 1) × 1.15 = 12.65.
		double 普攻, 技能; // expected damage of a hero who normally deals 10
	} 各情形[] = {
	    {{"扑克牌"}, 10.5, 10},
	    {{"扑克牌", "金铸件"}, 10 + 1 * 2, 10},
	    {{"象棋"}, 14, 10},
	    {{"象棋", "金铸件"}, 10 + 2 * 3, 10},
	    {{"象棋", "复活图腾", "旧营旗", "替身人偶", "急救铜铃"}, 10, 10},
	    {{"铁皇冠"}, 14, 14},
	    {{"缺口小刀"}, 11.5, 11.5},
	    {{"缺口小刀", "扑克牌"}, 11.5 + 1, 11.5},
	    {{"扑克牌", "缺口小刀"}, 11 * 1.15, 11.5},
	};
	for (int 编号 = 0; auto& 情形 : 各情形) {
		SCOPED_TRACE(编号++);
		装上(情形.栏);
		// SCOPED_TRACE has already raised 编号, so it is at least 1 here; 0 would make this hit a
		// skill. Each hit gets a new target, because the knife needs one with full health.
		EXPECT_DOUBLE_EQ(击中(战士, 木桩(), 编号).基础物理伤害, 情形.普攻);
		EXPECT_DOUBLE_EQ(击中(战士, 木桩(), 0).基础物理伤害, 情形.技能);
	}
}

TEST_F(MiracleHits, only_heroes_hit_harder_and_the_knife_is_sharp_once) {
	经济.set_coin(200);
	auto &怪 = 木桩(), &帮手 = 木桩();
	装上({"扑克牌", "铁皇冠", "缺口小刀"});
	报告.clear();
	EXPECT_EQ(击中(怪, 战士, 1).基础物理伤害, 10);
	EXPECT_DOUBLE_EQ(击中(帮手, 怪, 1).基础物理伤害, 11.5) << "whoever strikes first";
	EXPECT_EQ(击中(帮手, 怪, 2).基础物理伤害, 10);
	EXPECT_EQ(报告, (std::map<std::string, 次数>{{"缺口小刀", {.触发 = 1}}}));
	// Full health is what the knife looks for, not a first meeting: after healing, the third hit
	// is stronger again.
	怪.属性节点->设置血量(1000);
	EXPECT_DOUBLE_EQ(击中(帮手, 怪, 3).基础物理伤害, 11.5);
}

TEST_F(MiracleHits, what_an_item_would_do_is_told_before_it_lies_in_the_bar) {
	装上({"旧营旗", "破甲锤"});
	// Outside the bar the text already counts the card itself, 2 + 1 = 3 items, so it stays the
	// same once the card is laid in.
	for (bool 在栏内 : {false, true}) {
		if (在栏内) 装上({"旧营旗", "破甲锤", "扑克牌"});
		EXPECT_EQ(提示("扑克牌"), "当前武器伤害加成：+1.5（奇迹物3件×每件+0.5）");
	}
	EXPECT_EQ(提示("象棋"), "当前武器伤害加成：+1（缺1件奇迹物×每件+1）");
	EXPECT_EQ(提示("替身人偶"), "人偶剩余血量：180/180");
}

// 泌银铸件 strengthens 铁质件 on its left, which strengthens 泌银铸件 in turn.
TEST_F(MiracleHits, who_strengthens_himself_is_not_seen_to_help) {
	装上({"金铸件", "铁质件", "泌银铸件"});
	报告.clear();
	击中(战士, 木桩(), 1);
	// Compares the whole map, so 金铸件 must not have reported anything either.
	EXPECT_EQ(报告, (std::map<std::string, 次数>{{"泌银铸件", {.触发 = 1}}, {"铁质件", {.相助 = 1}}}));
}

TEST_F(MiracleHits, a_swing_is_reported_once_and_spends_one_charge) {
	装上({"扑克牌", "破甲锤"});
	auto &一 = 木桩(), &二 = 木桩();
	for (auto 谁 : {&一, &二})
		for (auto 英雄 : {&战士, &游侠}) { // two heroes may swing at the same time with the same attack number
			auto 结果 = 击中(*英雄, *谁, 1);
			EXPECT_TRUE(结果.是否触发破甲);
			EXPECT_EQ(结果.基础物理伤害, 11);
		}
	// Four hits, but two swings: each hero strikes both targets with number 1. So two of the
	// hammer's 100 charges are gone.
	EXPECT_EQ(报告["扑克牌"].触发, 2);
	EXPECT_EQ(报告["破甲锤"].触发, 2);
	EXPECT_EQ(提示("破甲锤"), "剩余破甲次数：98/100");
	// Removes the hero's own chance, so that a broken armour could come from the hammer alone.
	战士.属性节点->破甲率 = 0;
	EXPECT_FALSE(击中(战士, 一, 0).是否触发破甲) << "a skill";

	// The hammer gets no new charges when it leaves the bar, nor when a saved run is continued.
	装上({});
	存档后继续();
	装上({"破甲锤"});
	EXPECT_EQ(奇迹.获取全体破甲率加成(), 1);
	// Numbers 2 to 99 are 98 swings, exactly the charges that are left. Number 99 on the other
	// target still belongs to the last of them.
	for (int 编号 = 2; 编号 < 100; 编号++) 击中(战士, 一, 编号, 1);
	EXPECT_EQ(提示("破甲锤"), "剩余破甲次数：0/100");
	EXPECT_TRUE(击中(战士, 二, 99).是否触发破甲) << "the last swing goes on";
	EXPECT_FALSE(击中(战士, 二, 100).是否触发破甲);
	EXPECT_EQ(奇迹.获取全体破甲率加成(), 0);
}

TEST_F(MiracleHits, the_mushroom_judges_the_party_when_a_fight_begins) {
	struct 情形 {
		double 战士血量, 游侠血量;
		bool 游侠倒下;
		std::vector<std::string> 栏;
		// The average health decides, and 50 % is enough: (60 + 40) / 2 passes, (60 + 39) / 2 =
		// 49.5 does not. A fallen hero is left out. 金铸件 doubles the gain to 1.2 but not the loss.
		double 倍率;
	} 各情形[] = {
	    {60, 40, false, {"胆小菇"}, 1.1},
	    {60, 39, false, {"胆小菇"}, 0.9},
	    {50, 1, true, {"胆小菇"}, 1.1},
	    {60, 40, false, {"胆小菇", "金铸件"}, 1.2},
	    {10, 10, false, {"胆小菇", "金铸件"}, 0.9},
	};
	auto& 怪 = 木桩();
	for (int 第几 = 0; auto& 情形 : 各情形) {
		SCOPED_TRACE(第几++);
		战士.属性节点->设置血量(情形.战士血量);
		游侠.属性节点->设置血量(情形.游侠血量);
		游侠.属性节点->设置等待休息站复活(情形.游侠倒下);
		装上并开战(情形.栏);
		// Moves the health to the other side of the limit, to show that the judgement from the
		// beginning of the fight holds.
		战士.属性节点->设置血量(情形.倍率 > 1 ? 1 : 100);
		EXPECT_DOUBLE_EQ(击中(战士, 怪, 0).基础物理伤害, 10 * 情形.倍率);
		EXPECT_DOUBLE_EQ(游侠.属性节点->获取造成伤害倍率(), 情形.倍率) << "who has fallen may get up again";
		EXPECT_EQ(报告["胆小菇"], (次数{.触发 = 情形.倍率 > 1, .负面 = 情形.倍率 < 1}));
		EXPECT_EQ(报告["金铸件"].相助, 情形.倍率 == 1.2);
		结束();
		EXPECT_EQ(击中(战士, 怪, 0).基础物理伤害, 10);
	}
}

TEST_F(MiracleHits, the_drum_strengthens_all_and_costs_the_warrior_health) {
	auto& 怪 = 木桩();
	装上({"旧战鼓"});
	EXPECT_EQ(击中(战士, 怪, 0).基础物理伤害, 12.5);
	EXPECT_EQ(击中(游侠, 怪, 0).基础物理伤害, 12.5);
	EXPECT_EQ(报告["旧战鼓"], (次数{.触发 = 1})) << "once in a second";
	tree.step(1.05);
	击中(游侠, 怪, 0);
	EXPECT_EQ(报告["旧战鼓"], (次数{.触发 = 2}));

	// The drum takes 6 health but leaves at least 1. If there is nothing to take, no bad effect is
	// reported.
	for (auto [之前, 之后] : {std::pair(100, 94), {4, 1}, {1, 1}}) {
		战士.属性节点->设置血量(之前);
		报告.clear();
		开战();
		EXPECT_EQ(战士.属性节点->血量, 之后);
		EXPECT_EQ(报告["旧战鼓"].负面, 之前 > 1);
		结束();
	}
	EXPECT_EQ(游侠.属性节点->血量, 100);

	装上({"旧战鼓", "金铸件"});
	EXPECT_EQ(战士.属性节点->获取造成伤害倍率(), 1.5);
	装上({});
	EXPECT_EQ(战士.属性节点->获取造成伤害倍率(), 1);
}

TEST_F(MiracleHits, things_to_sell_make_hits_critical) {
	auto& 怪 = 木桩();
	装上({"互文魔磁"});
	EXPECT_EQ(提示("互文魔磁"), "");
	击中(战士, 怪, 1, 10, true);
	EXPECT_EQ(报告["互文魔磁"].触发, 0);
	包.尝试添加物品(目录.获取物品("怪物牙齿"), 3);
	包.尝试添加物品(目录.获取物品("破损骨片"), 1);
	包.尝试添加物品(目录.获取物品("小血瓶"), 1);
	// Four of the five things count, at 1.5 each; the potion is not one of them.
	EXPECT_EQ(奇迹.获取全体暴击率加成(), 6);
	EXPECT_EQ(提示("互文魔磁"), "当前经济物：4 件，暴击率 +6.0%");

	Record 攻击;
	// Without a hero as attacker the given value of 1 comes back unchanged; with one it becomes 1
	// + 6.
	EXPECT_EQ(奇迹.修改暴击率加成(攻击, 怪, 1), 1);
	攻击.set(攻击键::攻击者, 战士);
	EXPECT_EQ(奇迹.修改暴击率加成(攻击, 怪, 1), 7);
	击中(战士, 怪, 1);
	击中(战士, 怪, 1, 10, true);
	EXPECT_EQ(报告["互文魔磁"].触发, 1);
}

TEST_F(MiracleHits, who_parries_a_hero_is_stunned) {
	auto& 怪 = 木桩();
	for (auto 谁 : std::initializer_list<战斗者*>{&怪, &战士}) {
		// Threshold 0 and a chance of 100 make both sides parry each hit, so the test does not
		// depend on luck.
		auto& 属性 = *谁->属性节点;
		属性.最大防御 = 属性.防御 = 10;
		属性.招架防御阈值 = {0};
		属性.招架概率表 = {100};
		属性.招架概率上限 = 100;
		属性.招架超出增量 = 0;
	}
	auto 晕眩 = [](战斗者& 谁) { return 谁.child<StatusController>("StatusController")->拥有状态(晕眩状态标识); };
	装上({"气锤棒"});
	EXPECT_TRUE(击中(怪, 战士, 1).是否招架);
	EXPECT_FALSE(晕眩(战士) || 晕眩(怪));
	EXPECT_TRUE(击中(战士, 怪, 1).是否招架);
	EXPECT_EQ(报告["气锤棒"].触发, 1);
	// The stun lasts about 3 s: it is still there after 2.9 s and gone after 3.1 s.
	tree.step(2.9);
	EXPECT_TRUE(晕眩(怪));
	tree.step(0.2);
	EXPECT_FALSE(晕眩(怪));
}

// --- Saving heroes from death

TEST_F(MiracleHits, the_totem_revives) {
	struct 试执行者 : Node, 复活执行者 {
		void 执行复活(Stats& 属性) override { 属性.设置血量(属性.最大血量); }
	};
	// The totem leaves the revival to the member of this group, which here restores full health.
	// The step of time below lets that happen.
	tree.root().make_child<试执行者>("执行者").join_group(复活执行者::组名);
	装上({"复活图腾"});
	战士.属性节点->设置血量(1);
	EXPECT_TRUE(奇迹.尝试拦截复活面板(*战士.属性节点));
	tree.step(0.1);
	EXPECT_EQ(战士.属性节点->血量, 100);
	EXPECT_FALSE(栏内("复活图腾"));
}

TEST_F(MiracleHits, the_doll_takes_so_much_in_a_whole_run) {
	auto& 怪 = 木桩();
	auto 伤害 = [&](战斗者& 谁, double 多少) { return 打(谁, 多少).最终伤害; };
	装上({"替身人偶"});
	EXPECT_EQ(伤害(战士, 130), 0);
	EXPECT_EQ(伤害(怪, 5), 5);
	装上({});
	存档后继续();
	EXPECT_EQ(伤害(战士, 5), 5);
	装上({"替身人偶"});
	EXPECT_EQ(提示("替身人偶"), "人偶剩余血量：50/180");
	// The doll has 180 - 130 = 50 left, so 20 of the 70 get through. It leaves the bar with the
	// next step, not within the hit.
	EXPECT_EQ(伤害(游侠, 70), 20);
	EXPECT_TRUE(栏内("替身人偶"));
	EXPECT_EQ(伤害(游侠, 5), 5);
	tree.step(0.1);
	EXPECT_FALSE(栏内("替身人偶"));
	EXPECT_EQ(报告["替身人偶"].触发, 2);

	// What the doll has taken belongs to the run, so a newly placed one brings no fresh health.
	装上({"替身人偶"});
	EXPECT_EQ(伤害(游侠, 5), 5) << "another one is as empty";
	EXPECT_TRUE(栏内("替身人偶"));
}

TEST_F(MiracleHits, health_pays_for_missing_energy) {
	auto& 属性 = *战士.属性节点;
	auto 支付 = [&](double 精力, double 需要) {
		属性.设置精力(精力);
		return 奇迹.尝试赊命支付(战士, 属性, 需要);
	};
	装上({"赊命羊皮卷"});
	EXPECT_FALSE(支付(3, 5)) << "there is no fight";
	开战();
	EXPECT_FALSE(支付(5, 5));
	auto 结果 = 支付(3, 5);
	EXPECT_TRUE(结果);
	EXPECT_EQ(结果.实际精力消耗, 3);
	// 2 energy are missing, at 6 health each. A price beyond the hero's health, as for the ranger
	// below, leaves him 1.
	EXPECT_EQ(结果.实际生命消耗, 12);
	EXPECT_EQ(结果.技能效果倍率, 1.4);
	EXPECT_EQ(属性.精力, 0);
	EXPECT_EQ(属性.血量, 88);
	EXPECT_FALSE(支付(3, 5)) << "once in a fight";
	EXPECT_EQ(属性.精力, 3);
	EXPECT_TRUE(奇迹.尝试赊命支付(游侠, *游侠.属性节点, 99)) << "each hero";
	EXPECT_EQ(游侠.属性节点->血量, 1);
	装上({});
	装上({"赊命羊皮卷", "金铸件"});
	// The neighbour doubles the bonus of 0.4 to 0.8. It also allows a second use in this fight, of
	// which the first was spent above.
	EXPECT_DOUBLE_EQ(支付(0, 5).技能效果倍率, 1.8) << "the neighbour grants another one";
	EXPECT_FALSE(支付(0, 5));
	结束();
	开战();
	EXPECT_TRUE(支付(0, 5));
}

TEST_F(MiracleHits, a_cast_that_comes_to_nothing_uses_up_no_item) {
	auto& 属性 = *战士.属性节点;
	auto& 释放器 = *战士.child<SkillCaster>("SkillCaster");
	释放器.优先使用武器技能动画 = false;
	释放器.添加技能(tree.define<SkillData>(
	    {{"标识", "s"}, {"冷却时间", 0}, {"目标规则", Value::Dict{}}, {"精力消耗表", Value::List{3}}}));
	装上({"赊命羊皮卷", "噬魔晶球"});
	开战();
	属性.设置精力(2);
	// Without a target the cast fails, and neither energy, health nor the credit of this fight may
	// be spent.
	for (int 次数 = 0; 次数 < 2; 次数++) EXPECT_FALSE(释放器.cast_skill(0)) << "nobody is there";
	EXPECT_EQ(属性.精力, 2);
	EXPECT_EQ(属性.血量, 100);
	EXPECT_EQ(提示("噬魔晶球"), "");
	木桩();
	EXPECT_TRUE(释放器.cast_skill(0));
	// The skill costs 3: the 2 energy at hand and 6 health for the missing one. The orb returns
	// 0.5 and counts just the 2 energy that were really spent.
	EXPECT_EQ(属性.精力, 0.5) << "which the orb gives back";
	EXPECT_EQ(属性.血量, 94);
	EXPECT_TRUE(提示("噬魔晶球").starts_with("已累积释放精力：2.0/15.0"));
}

TEST_F(MiracleHits, the_bell_rings_once_in_a_fight_for_each_hero) {
	auto &一 = *战士.属性节点, &二 = *游侠.属性节点;
	一.设置血量(30);
	二.设置血量(1);
	二.设置等待休息站复活(true);
	装上并开战({"急救铜铃"});
	EXPECT_EQ(一.护甲值, 60);
	EXPECT_EQ(二.护甲值, 0);
	tree.step(3.1);
	EXPECT_EQ(一.护甲值, 0);
	一.设置血量(80);
	一.设置血量(20);
	EXPECT_EQ(一.护甲值, 0);

	游侠.尝试休息站复活();
	// The limit is 35 % and must be undercut: 35 does nothing, 34 rings the bell.
	二.设置血量(35);
	EXPECT_EQ(二.护甲值, 0);
	二.设置血量(34);
	EXPECT_EQ(二.护甲值, 60);
	EXPECT_EQ(报告["急救铜铃"].触发, 2);
	装上({});
	EXPECT_EQ(二.护甲值, 0);

	装上({"急救铜铃"});
	结束();
	一.设置血量(10);
	EXPECT_EQ(一.护甲值, 0);
	// A hero who is already low gets the armour as the fight begins, without a further hit.
	开战();
	EXPECT_EQ(一.护甲值, 60);
}

TEST_F(MiracleHits, the_banner_gives_armour_to_who_stands) {
	游侠.属性节点->设置等待休息站复活(true);
	装上并开战({"旧营旗", "金铸件"});
	EXPECT_EQ(战士.属性节点->护甲值, 16);
	EXPECT_EQ(游侠.属性节点->护甲值, 0);
	EXPECT_EQ(报告["旧营旗"].触发, 1);
	// The armour of 16 lasts about 16 s; below, it also goes early when the banner is taken from
	// the bar.
	tree.step(15.9);
	EXPECT_EQ(战士.属性节点->护甲值, 16);
	tree.step(0.2);
	EXPECT_EQ(战士.属性节点->护甲值, 0);
	结束();
	开战();
	装上({});
	EXPECT_EQ(战士.属性节点->护甲值, 0);
}

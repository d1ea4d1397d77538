#include "code/技能系统/runtime/skill_context.h"
#include "code/核心/hitstop_manager.h"
#include "tests/skills.h"

// Skill effects that happen immediately at the cast.
class 技能命中 : public 效果战场 {};

TEST_F(技能命中, skill_damage_follows_the_weapon_and_the_target) {
	auto& 持有 = *英雄.first<::武器>();
	持有.基础伤害 = 12;
	持有.暴击伤害倍率 = 3;
	属性.设置武器伤害加成来源("x", 3);
	auto 伤害 = [&](D 效果, double 目标血量 = 100, const std::function<void(技能效果数据&)>& 补充 = {}) {
		auto& 对手 = 放(60);
		对手.属性节点->血量 = 目标血量 * 10;
		对手.属性节点->防御 = 10;
		效果.set("类", "DamageEffectData");
		效果.set("忽略防御", true);
		auto context = 瞄准({&对手});
		if (补充) 补充(context.effect_data);
		施加(context, {效果});
		double 结果 = context.获取命中结果(对手)->最终伤害;
		对手.free_now();
		return 结果;
	};
	EXPECT_EQ(伤害({}), 10);
	EXPECT_EQ(伤害({{"使用施法者普攻伤害", true}, {"施法者普攻伤害倍率", 2}}), 30);
	EXPECT_EQ(伤害({{"追加施法者普攻伤害", true}}), 25);
	EXPECT_EQ(伤害({{"使用施法者普攻伤害", true}, {"使用施法者普攻暴击倍率", true}, {"强制暴击", true}}), 45);
	EXPECT_EQ(伤害({{"使用目标生命比例倍率", true}, {"目标生命比例伤害倍率", 3}, {"目标防御伤害倍率", 2}}, 40), 50);
	EXPECT_EQ(伤害({{"使用目标生命比例倍率", true}, {"目标生命比例伤害倍率", 3}}, 50), 10);
	D 阶梯{{"使用目标生命比例倍率", true}, {"目标生命比例伤害倍率", 3}, {"使用追加次数阈值阶梯", true}};
	EXPECT_EQ(伤害(阶梯, 55), 10);
	EXPECT_EQ(伤害(阶梯, 55, [](auto& 数据) { 数据.followup_index = 5; }), 30);
	auto 留下 = [](auto& 数据) { 数据.数值.set_number("stored", 7); };
	EXPECT_EQ(伤害({{"上下文伤害键", "stored"}}, 100, 留下), 7);
	EXPECT_EQ(伤害({{"上下文追加伤害键", "stored"}}, 100, 留下), 17);
}

TEST_F(技能命中, knockback_and_hitstop_come_with_hits_alone) {
	tree.root().make_child<HitstopManager>("HitstopManager");
	auto &左 = 放上敌人(-60), &右 = 放上敌人(60), &闪开 = 放上敌人(200), &将死 = 放上敌人(300);
	auto context = 瞄准({&左, &右, &闪开, &将死});
	D 停顿{{"类", "HitstopEffectData"}, {"命中停顿时间", 1}};
	施加(context, {停顿});
	tree.step(0.1);
	EXPECT_NEAR(tree.game_time(), 0.1, 0.001); // no hit-stop, because nobody was hit yet

	for (战斗者* 目标 : {&左, &右}) context.记录命中结果(*目标, {.最终伤害 = 5});
	context.记录命中结果(闪开, {.是否闪避 = true});
	将死.属性节点->血量 = 1;
	context.记录命中结果(将死, 打(将死, 5));
	施加(context, {D{{"类", "KnockbackEffectData"}, {"使用距离范围", true}, {"最小距离", 30}, {"最大距离", 30}}});
	tree.step(1);
	EXPECT_NEAR(左.position().x, -90, 1);
	EXPECT_NEAR(右.position().x, 90, 1);
	EXPECT_NEAR(闪开.position().x, 200, 1);
	EXPECT_GT(将死.position().x, 310);
	施加(context, {停顿});
	double 之前 = tree.game_time();
	tree.step(0.5);
	EXPECT_LT(tree.game_time() - 之前, 0.06);
}

TEST_F(技能命中, the_dead_fly_as_far_as_the_skill_says) {
	auto 落点 = [&](L 效果列表) {
		auto& 靶子 = 放(60, 5);
		施加(效果列表, {&靶子});
		EXPECT_TRUE(靶子.已死亡());
		tree.step(1);
		return 靶子.position().x;
	};
	EXPECT_NEAR(落点({伤害(10)}), 60, 0.1);
	D 推{{"类", "KnockbackEffectData"}, {"使用距离范围", true}, {"最小距离", 40}, {"最大距离", 40}};
	EXPECT_NEAR(落点({伤害(10), 推}), 100, 1);
}

TEST_F(技能命中, companions_are_spared) {
	战斗者 &伙伴 = 放上英雄("ranger_1", -60), &随从 = 放(40), &敌方 = 放(60);
	随从.join_group("我方召唤单位");
	auto context = 施加(伤害(10), {&英雄, &伙伴, &随从, &敌方});
	for (auto* 自己人 : {&伙伴, &随从, static_cast<战斗者*>(&英雄)}) EXPECT_FALSE(context.获取命中结果(*自己人));
	EXPECT_EQ(context.获取命中结果(敌方)->最终伤害, 10);
}

// --- What the hero's skills make of a hit

TEST_F(技能命中, an_echo_is_weaker_once_and_charges_no_core) {
	auto& 靶子 = 放(60);
	auto 斩 = tree.define<SkillData>(
	    {{"标识", "s"}, {"冷却时间", 0}, {"目标规则", D{}}, {"效果列表", L{伤害(10), D{{"类", "HealEffectData"}}}}});
	释放器.添加技能(斩);
	属性.设置造成伤害倍率来源("x", 2);
	int 事实数 = 0;
	释放器.核心充能事实.connect(英雄, [&](auto&) { 事实数++; });
	std::vector<double> 各次伤害;
	释放器.拥有者攻击有效命中.connect(英雄, [&](auto&, auto& 攻击数据, auto& 结果) {
		各次伤害.push_back(结果.最终伤害);
		// An attack may be processed twice. The second time must not strengthen it again.
		Record 再次 = 攻击数据;
		释放器.处理造成伤害前(靶子, 再次);
		EXPECT_EQ(再次.get(攻击键::基础伤害), 攻击数据.get(攻击键::基础伤害));
	});
	释放器.cast_skill(0);
	EXPECT_EQ(事实数, 2);
	EXPECT_TRUE(释放器.请求圣遗物回声施法(0, 斩, 1, 0.4, 0.5));
	tree.step(0.5);
	EXPECT_EQ(各次伤害, (std::vector<double>{20, 10}));
	EXPECT_EQ(事实数, 2);

	释放器.请求圣遗物回声施法(0, 斩, 1);
	英雄.属性节点->设置等待休息站复活(true);
	tree.step(0.5);
	英雄.尝试休息站复活();
	tree.step(0.5);
	EXPECT_EQ(各次伤害.size(), 2);
}

// --- Healing

TEST_F(技能命中, heals_restore_what_they_say) {
	auto& 伙伴 = 放上英雄("ranger_1", -100);
	for (auto* 一人 : {&英雄, &伙伴}) 一人->属性节点->最大血量 = 200;
	struct {
		D 效果;
		double 英雄血量, 伙伴血量, 护甲;
	} const 各种[] = {
	    {{{"类", "HealEffectData"}, {"治疗量", 30}}, 80, 50, 0},
	    {{{"类", "HealEffectData"}, {"最大生命治疗比例", 0.1}, {"治疗目标", "选中目标"}}, 50, 70, 0},
	    {{{"类", "AdvancedHealEffectData"}, {"立即治疗比例", 0.25}}, 100, 50, 0},
	    {{{"类", "AdvancedHealEffectData"},
	      {"立即治疗量", 250},
	      {"溢出转护甲比例", 0.5},
	      {"护甲最大生命上限比例", 0.1}},
	     200,
	     50,
	     20},
	    {{{"类", "AdvancedHealEffectData"},
	      {"立即治疗量", 50},
	      {"已损失生命转护甲比例", 0.5},
	      {"已损失护甲持续时间", 1}},
	     100,
	     50,
	     75},
	};
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(&一种 - 各种);
		for (auto* 一人 : {&英雄, &伙伴}) 一人->属性节点->设置血量(50);
		施加(一种.效果, {&伙伴});
		EXPECT_EQ(属性.血量, 一种.英雄血量);
		EXPECT_EQ(伙伴.属性节点->血量, 一种.伙伴血量);
		EXPECT_EQ(属性.护甲值, 一种.护甲);
		属性.移除护甲值来源("advanced_heal:s");
	}
}

// Sums of fractions are a little wrong. Such an error must not count as healing beyond full health.
TEST_F(技能命中, a_heal_that_he_needed_completely_gives_no_armour) {
	属性.最大血量 = 196;
	for (double 血量 = 0.1; 血量 < 170; 血量 += 1.7) {
		属性.设置血量(血量);
		施加({{"类", "AdvancedHealEffectData"},
		      {"立即治疗比例", 0.1},
		      {"溢出转护甲比例", 0.5},
		      {"护甲最大生命上限比例", 0.08}});
		ASSERT_EQ(属性.最大护甲值, 0) << 血量;
	}
}

TEST_F(技能命中, armour_for_lost_health_is_renewed_and_runs_out) {
	double 到期 = 0;
	属性.来源型护甲自然到期.connect(英雄, [&](Id, double 剩余, const Record&) { 到期 += 剩余; });
	属性.最大血量 = 100;
	D 护甲{{"类", "AdvancedHealEffectData"}, {"立即治疗量", 0}, {"已损失生命转护甲比例", 1}, {"已损失护甲持续时间", 2}};
	属性.设置血量(60);
	施加(护甲);
	EXPECT_EQ(属性.护甲值, 40);
	tree.step(1.5);
	属性.设置血量(90);
	施加(护甲);
	EXPECT_EQ(属性.护甲值, 10);
	tree.step(1);
	释放器.设置事件暂停(true);
	tree.step(5);
	EXPECT_EQ(属性.护甲值, 10);
	释放器.设置事件暂停(false);
	tree.step(1.1);
	EXPECT_EQ(属性.护甲值, 0);
	EXPECT_EQ(属性.最大护甲值, 0);
	EXPECT_EQ(到期, 10);
}

TEST_F(技能命中, later_heals_come_at_their_times) {
	属性.最大血量 = 100;
	属性.设置血量(10);
	std::vector<Id> 事实;
	释放器.核心充能事实.connect(英雄, [&](const 技能事实& 一个) { 事实.push_back(一个.事实标识); });
	auto context = 瞄准();
	context.effect_data.healing_effect_multiplier = 0.5;
	施加(context, {D{{"类", "AdvancedHealEffectData"},
	                 {"立即治疗量", 0},
	                 {"持续治疗时间点", L{2, 0.5, 2}},
	                 {"每次持续治疗比例", 0.2}}});
	tree.step(1);
	EXPECT_EQ(属性.血量, 20);
	tree.step(1.1);
	EXPECT_EQ(属性.血量, 40);
	tree.step(5);
	EXPECT_EQ(属性.血量, 40);
	EXPECT_EQ(事实, (std::vector<Id>{"heal_no_effect", "periodic_heal", "periodic_heal", "periodic_heal"}));
}

// --- Kills

TEST_F(技能命中, only_kills_of_this_cast_heal) {
	属性.最大血量 = 100;
	属性.设置血量(10);
	auto context = 瞄准({&放(60, 5), &放(80, 5), &放(100)});
	context.effect_data.数值.set_number("guard_counter_accumulated_damage", 20);
	施加(context, {D{{"类", "HealCasterOnKillEffectData"}}});
	EXPECT_EQ(属性.血量, 10);
	施加(context, {伤害(10), D{{"类", "HealCasterOnKillEffectData"}}});
	EXPECT_EQ(属性.血量, 16);
	施加(context, {D{{"类", "HealCasterOnKillEffectData"}, {"每次击杀拦截伤害治疗比例", 0.5}}});
	EXPECT_EQ(属性.血量, 36);
}

TEST_F(技能命中, a_kill_infects_those_around_it) {
	auto &死者 = 放(60, 5), &近 = 放(90), &远 = 放(130), &更远 = 放(250);
	D 传染{{"类", "ChainInfectOnKillEffectData"}, {"状态数据", "objects/状态/破甲连锁"}, {"传递伤害比例", 2}};
	施加(L{伤害(10), 传染}, {&死者, &更远});
	tree.step(10);
	EXPECT_EQ(近.属性节点->血量, 980);
	EXPECT_EQ(远.属性节点->血量, 980);
	EXPECT_EQ(更远.属性节点->血量, 990);
}

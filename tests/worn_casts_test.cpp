#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/物品/relic_resource.h"
#include "tests/skills.h"

// Relics that change the skills of their wearer.
namespace {
class 施法圣遗物 : public 效果战场 {
protected:
	施法圣遗物() {
		装备.装备视觉触发.connect(装备, [this](Id, const EquipmentResource&, Id 类型) { 触发 += 类型.str() + " "; });
		释放器.添加技能(tree.define<SkillData>({{"标识", "s"}, {"冷却时间", 10}}));
	}
	void 戴上(const std::string& 名称, int 等级 = 1, Id 重铸 = {}, Id 槽位 = "圣遗物") {
		auto 定义 = tree.resources().load<RelicResource>(Id("objects/装备/item/圣遗物/" + 名称 + "_equip_item"));
		auto 圣遗物 = 定义->创建独立实例();
		ASSERT_TRUE(圣遗物.edit().设置当前等级(等级));
		ASSERT_TRUE(圣遗物.edit().设置当前重铸标识(重铸));
		ASSERT_TRUE(装备.设置装备资源(槽位, 圣遗物));
	}
	void 摘下() { 装备.设置装备资源("圣遗物", nullptr); }
	std::string 已触发() {
		tree.step(Tree::fixed_step); // several reports in the same step are shown only once
		return std::exchange(触发, {});
	}
	void 施放(int 次数 = 1) {
		for (int i = 0; i < 次数; i++) {
			释放器.设置技能冷却(0, 0);
			ASSERT_TRUE(释放器.cast_skill(0));
		}
	}
	// Returns the damage of a hit by the hero that normally deals 100. `补充` can change the attack.
	double 出手(const std::function<void(Record&)>& 补充) {
		return 打(靶子, 100,
		          [&](Record& 攻击) {
			          攻击.set(攻击键::攻击者, 英雄);
			          补充(攻击);
		          })
		    .最终伤害;
	}
	double 普攻(double 伤害 = 100) {
		return 出手([=](Record& 攻击) {
			攻击.set(攻击键::攻击类型, "近战");
			攻击.set(攻击键::普通攻击编号, 1);
			攻击.set(攻击键::基础伤害, 伤害);
		});
	}
	double 技能(const SkillData& 哪个) {
		return 出手([&](Record& 攻击) {
			攻击.set(攻击键::攻击类型, "技能");
			攻击.set(攻击键::技能数据, &哪个);
		});
	}

	EquipNode& 装备 = *英雄.child<EquipNode>("Equip_node");
	敌人& 靶子 = 放(2000, 100000);
	std::string 触发;
};

// --- 回响之石

TEST_F(施法圣遗物, the_echo_stone_gives_the_next_normal_attack_what_casts_have_stored) {
	struct {
		int 等级;
		Id 重铸;
		int 施放次数;
		double 伤害;
	} 表[] = {{1, {}, 0, 100},         {1, {}, 1, 130}, {1, {}, 3, 130}, {2, {}, 1, 140}, {2, "echo_double", 3, 180},
	          {2, "echo_deep", 2, 145}};
	for (auto& 行 : 表) {
		SCOPED_TRACE(行.重铸.str() + std::to_string(行.伤害));
		戴上("回响之石", 行.等级, 行.重铸);
		施放(行.施放次数);
		EXPECT_EQ(普攻(0), 0);
		EXPECT_EQ(技能(*释放器.获取技能实例(0)->data), 100);
		EXPECT_EQ(普攻(), 行.伤害);
		EXPECT_EQ(普攻(), 100);
		EXPECT_EQ(已触发(), 行.施放次数 ? "回响释放 " : "");
	}
	施放();
	摘下();
	施放();
	戴上("回响之石");
	EXPECT_EQ(普攻(), 100);
}

// --- 学徒徽记

TEST_F(施法圣遗物, the_badge_makes_active_skills_stronger_and_slower) {
	struct {
		int 等级;
		Id 重铸;
		double 伤害, 冷却;
	} 表[] = {{1, {}, 115, 12}, {2, {}, 117, 11.5}, {2, "badge_diligence", 118, 13}, {2, "badge_focus", 120, 11}};
	auto& 主动 = *释放器.获取技能实例(0);
	auto 被动 = tree.define<SkillData>({{"标识", "p"}, {"技能类型", "被动"}});
	for (auto& 行 : 表) {
		SCOPED_TRACE(行.重铸.str() + std::to_string(行.伤害));
		戴上("学徒徽记", 行.等级, 行.重铸);
		施放();
		EXPECT_NEAR(主动.cooldown_left, 行.冷却, 1e-9);
		EXPECT_EQ(已触发(), "主动技能施放 ");
		EXPECT_EQ(技能(*主动.data), 行.伤害);
		EXPECT_EQ(技能(*被动), 100);
		EXPECT_EQ(普攻(), 100);
	}

	Record 攻击;
	攻击.set(攻击键::技能数据, 主动.data.get());
	攻击.set(攻击键::基础伤害, 100);
	for (int i = 0; i < 2; i++) 装备.处理拥有者造成伤害前(靶子, 攻击);
	EXPECT_EQ(攻击.get(攻击键::基础伤害), 120);

	释放器.请求圣遗物回声施法(0, 主动.data, 1, 0);
	EXPECT_EQ(已触发(), "");
	摘下();
	施放();
	EXPECT_EQ(主动.cooldown_left, 10);
}

// --- 沸血指环, 破碎的黄金护章

TEST_F(施法圣遗物, skills_are_paid_with_health_or_luck) {
	struct 佩戴 {
		const char* 名称 = nullptr;
		int 等级 = 1;
		Id 重铸;
	};
	const 佩戴 指环{"沸血指环"}, 护章{"破碎的黄金护章"}, 赌徒{"破碎的黄金护章", 2, "charm_gambler"};
	constexpr double 不抽 = -1;
	struct {
		佩戴 一, 二;
		double 抽到, 现有精力;
		double 精力, 生命; // what the cast costs: energy (normally 3) and health (of 100); −1 if it is impossible
		std::string 触发;
	} 表[] = {
	    {指环, {}, 不抽, 0, 0, 9, "生命施法 "},
	    {{"沸血指环", 2}, {}, 不抽, 0, 0, 8, "生命施法 "},
	    {{"沸血指环", 2, "boiling_blood_thin"}, {}, 不抽, 0, 0, 6, "生命施法 "},
	    {{"沸血指环", 2, "boiling_blood_toll"}, {}, 不抽, 0, 0, 7.5, "生命施法 "},
	    {护章, {}, 0.07, 3, 0, 0, "技能免耗 "},
	    {护章, {}, 0.09, 3, 3, 0, ""},
	    {护章, {}, 不抽, 2, -1, 0, ""},
	    {{"破碎的黄金护章", 2}, {}, 0.11, 3, 0, 0, "技能免耗 "},
	    {{"破碎的黄金护章", 2, "charm_frugal"}, {}, 0.14, 3, 0, 0, "技能免耗 "},
	    {赌徒, {}, 0.24, 3, 0, 0, "技能免耗 "},
	    {赌徒, {}, 0.26, 5, 4.5, 0, "技能加耗 "},
	    {赌徒, {}, 0.26, 4, -1, 0, ""},
	    {指环, 护章, 0.07, 3, 0, 9, "生命施法 技能免耗 "},
	    {护章, 指环, 0.07, 3, 0, 9, "技能免耗 生命施法 "},
	    {指环, 护章, 不抽, 2, 0, 9, "生命施法 "},
	    {护章, 指环, 0.09, 3, 0, 9, "生命施法 "},
	    {指环, 赌徒, 0.26, 5, 4.5, 9, "生命施法 技能加耗 "},
	    {指环, 赌徒, 0.26, 4, 0, 9, "生命施法 "},
	    {赌徒, 指环, 0.26, 4, 0, 9, "生命施法 "},
	};
	for (int 行号 = 0; auto& 行 : 表) {
		SCOPED_TRACE(行号++);
		for (Id 槽位 : {Id("圣遗物"), Id("圣遗物2")}) 装备.设置装备资源(槽位, nullptr);
		戴上(行.一.名称, 行.一.等级, 行.一.重铸);
		if (行.二.名称) 戴上(行.二.名称, 行.二.等级, 行.二.重铸, "圣遗物2");
		属性.最大血量 = 100;
		属性.血量 = 50;
		属性.精力 = 行.现有精力;
		if (行.抽到 != 不抽) tree.random().script({行.抽到});
		EXPECT_EQ(装备.询问主动技能消耗(3, 0).需要精力, 行.生命 > 0 ? 0 : 3) << "it leaves the draw to the payment";
		auto 结果 = 装备.尝试支付主动技能消耗(3, 0);
		EXPECT_EQ(bool(结果), 行.精力 >= 0);
		EXPECT_NEAR(属性.精力, 行.现有精力 - std::max(行.精力, 0.0), 1e-9);
		EXPECT_NEAR(属性.血量, 50 - 行.生命, 1e-9);
		EXPECT_EQ(tree.random().scripted(), 0u);
		EXPECT_EQ(已触发(), 行.触发);
	}
}

TEST_F(施法圣遗物, luck_is_drawn_once_for_each_cast) {
	std::string 提醒;
	game.消息提醒.connect(game, [&](const std::string& 文本) { 提醒 = 文本; });
	释放器.添加技能(
	    tree.define<SkillData>({{"标识", "贵"}, {"技能名称", "贵"}, {"冷却时间", 0}, {"精力消耗表", L{3}}}));
	戴上("破碎的黄金护章", 2, "charm_gambler");
	struct {
		double 抽到, 精力;
		std::string 需要; // energy needed for the cast; empty if the hero can already cast
	} const 各种[] = {{0.26, 3, "4.5"}, {0.1, 3, ""}, {0.9, 1, "4.5"}, {0.1, 2, "3"}};
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(std::to_string(一种.抽到) + " " + std::to_string(一种.精力));
		属性.设置精力(一种.精力);
		tree.random().script({一种.抽到});
		for (int 次数 = 0; 次数 < 50 && !一种.需要.empty(); 次数++) {
			ASSERT_FALSE(释放器.cast_skill(1));
			ASSERT_EQ(提醒, "贵精力不足：需要" + 一种.需要 + "，当前" + std::to_string(int(一种.精力)));
		}
		// This is exactly the energy that the cast needs.
		if (!一种.需要.empty()) 属性.设置精力(std::stod(一种.需要));
		EXPECT_TRUE(释放器.cast_skill(1));
		EXPECT_EQ(属性.精力, 一种.抽到 < 0.25 ? std::max(一种.精力, 3.0) : 0);
	}
}

TEST_F(施法圣遗物, the_ring_never_takes_the_last_health_and_nothing_for_what_is_free) {
	std::string 提醒;
	game.消息提醒.connect(game, [&](const std::string& 文本) { 提醒 = 文本; });
	释放器.添加技能(tree.define<SkillData>({{"标识", "贵"}, {"精力消耗表", L{3}}}));
	戴上("沸血指环");
	属性.最大血量 = 100;
	属性.血量 = 9;
	EXPECT_FALSE(释放器.cast_skill(1));
	EXPECT_EQ(提醒, "沸血指环无法生效");
	施放();
	EXPECT_EQ(属性.血量, 9);
	EXPECT_EQ(已触发(), "");
}

TEST_F(施法圣遗物, the_ring_takes_nothing_for_a_rage_that_cannot_begin) {
	std::string 提醒;
	game.消息提醒.connect(game, [&](const std::string& 文本) { 提醒 = 文本; });
	释放器.添加技能(tree.resources().load<SkillData>("objects/技能/战士/绝地反击"));
	戴上("沸血指环");
	属性.最大血量 = 100;
	// The ring takes 9 health, then the rage itself takes 3.
	for (auto& [血量, 原因] : {std::pair(9, "沸血指环无法生效"), {12, "生命不足，无法开启绝地反击"}, {13, ""}}) {
		提醒.clear();
		属性.血量 = 血量;
		EXPECT_EQ(释放器.cast_skill(1), 血量 == 13);
		EXPECT_EQ(提醒, 原因);
		EXPECT_EQ(属性.血量, 血量 == 13 ? 1 : 血量);
	}
}

// --- 回锋符文

struct 挨打 {
	double 伤害 = 5;
	bool 来自敌人 = true, 能闪避 = false;
};

class 回锋 : public 施法圣遗物 {
protected:
	void 挨(挨打 怎样 = {}) {
		打(英雄, 怎样.伤害, [&](Record& 攻击) {
			攻击.set(攻击键::攻击者, 怎样.来自敌人 ? static_cast<Node&>(远的) : 英雄);
			攻击.set(攻击键::是否真实伤害, !怎样.能闪避);
			攻击.set(攻击键::击退值, 400);
			攻击.set(攻击键::击退方向, -1);
		});
	}
	敌人 &近的 = 放(150), &远的 = 放(250);
};

TEST_F(回锋, who_is_hurt_twice_in_a_short_time_rushes_at_the_nearest_enemy) {
	戴上("回锋符文");
	挨();
	tree.step(1);
	EXPECT_EQ(已触发(), "");
	const double 之前 = 英雄.world_position().x;
	挨();
	EXPECT_EQ(失血(近的), 0);
	tree.step(0.15);
	const double 之后 = 英雄.world_position().x;
	EXPECT_GT(之后, 之前 + 50);
	EXPECT_EQ(失血(近的), 40);
	EXPECT_EQ(失血(远的), 0);
	EXPECT_EQ(已触发(), "回锋 ");
	tree.step(1);
	EXPECT_NEAR(英雄.world_position().x, 之后, 5); // the last hit doesn't throw the hero back
	挨();                                          // a rush needs two hits, and this is only the first
	tree.step(0.3);
	EXPECT_EQ(失血(近的), 40);
}

TEST_F(回锋, only_two_wounds_by_enemies_within_the_time_set_it_off) {
	struct {
		int 等级;
		Id 重铸;
		挨打 第一下;
		double 间隔;
		bool 出手;
	} 表[] = {{1, {}, {}, 1.3, true},
	          {1, {}, {}, 1.5, false},
	          {2, {}, {}, 1.6, true},
	          {2, {}, {}, 1.8, false},
	          {2, "rune_wide", {}, 1.9, true},
	          {1, {}, {.伤害 = 0}, 0.5, false},
	          {1, {}, {.来自敌人 = false}, 0.5, false},
	          {1, {}, {.能闪避 = true}, 0.5, false}};
	for (int 行号 = 0; auto& 行 : 表) {
		SCOPED_TRACE(行号++);
		摘下();
		戴上("回锋符文", 行.等级, 行.重铸);
		属性.血量 = 属性.最大血量;
		属性.闪避值 = 100;
		挨(行.第一下);
		tree.step(行.间隔);
		挨();
		EXPECT_EQ(已触发(), 行.出手 ? "回锋 " : "");
		if (!行.出手) {
			tree.step(0.5);
			挨(); // the last hit came too late and counted as a first one, so this is the second
			EXPECT_EQ(已触发(), "回锋 ");
		}
		tree.step(1);
	}
}

TEST_F(回锋, the_second_attacker_pays_extra) {
	戴上("回锋符文", 2, "rune_threat");
	挨();
	挨();
	tree.step(0.3);
	EXPECT_EQ(失血(近的), 40);
	EXPECT_EQ(失血(远的), 3);
}

TEST_F(回锋, nobody_strikes_back_who_is_dead_or_alone) {
	戴上("回锋符文");
	for (敌人* 谁 : {&近的, &远的}) 谁->set_position({800, -20.05});
	挨();
	挨();
	EXPECT_EQ(已触发(), "");
	近的.set_position({100, -20.05});
	tree.step(0.5);
	挨();
	属性.设置致死保留(false);
	挨({.伤害 = 100000});
	EXPECT_EQ(已触发(), "");
	tree.step(0.5);
	EXPECT_EQ(失血(近的), 0);
}

TEST_F(回锋, casts_come_after_the_strike) {
	int 次数 = 0;
	释放器.skill_cast.connect(释放器, [&] { 次数++; });
	for (bool 中途摘下 : {false, true}) {
		戴上("回锋符文");
		挨();
		挨();
		tree.step(Tree::fixed_step);
		释放器.设置技能冷却(0, 0);
		EXPECT_TRUE(释放器.cast_skill(0, true));
		EXPECT_EQ(std::exchange(次数, 0), 0);
		中途摘下 ? 摘下() : tree.step(0.3);
		EXPECT_EQ(次数, 1);
		次数 = 0;
		tree.step(1);
	}
}
}

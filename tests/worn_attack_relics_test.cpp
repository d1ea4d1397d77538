#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/物品/relic_resource.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/status_instance.h"
#include "tests/skills.h"

// A hero with 100 health and 10 energy, who wears the game's relics. The test records which relics have acted.
class 攻击圣遗物 : public 效果战场 {
protected:
	攻击圣遗物() {
		const std::pair<Id, double> 属性表[] = {{Id("最大血量"), 100}, {"最大精力", 10}, {"防御", 8},
		                                        {"闪避值", 0},         {"暴击率", 0},    {"破甲率", 0}};
		装备.设置等级基础属性(属性表, true);
		装备.装备视觉触发.connect(英雄, [this](Id, auto&, Id 类型) { 触发 += 类型.str() + " "; });
	}
	Res<RelicResource> 戴上(const std::string& 名称, int 等级 = 1, const std::string& 重铸 = "") {
		auto 定义 = tree.resources().load<RelicResource>(Id("objects/装备/item/圣遗物/" + 名称 + "_equip_item"));
		auto 圣遗物 = 定义->创建独立实例();
		锻造(圣遗物, 等级, 重铸);
		return 圣遗物;
	}
	void 锻造(const Res<RelicResource>& 圣遗物, int 等级, const std::string& 重铸 = "") {
		圣遗物.edit().设置当前等级(等级);
		EXPECT_TRUE(圣遗物.edit().设置当前重铸标识(Id(重铸)));
		EXPECT_TRUE(装备.设置装备资源("圣遗物", 圣遗物));
		触发.clear();
	}
	void 换主武器(const char* 路径) {
		auto 武器 =
		    路径 ? tree.resources().load<物品定义>(Id("objects/装备/item/主武器/" + std::string(路径))) : nullptr;
		EXPECT_TRUE(装备.设置装备资源("主武器", 武器));
	}

	// Returns the attack data of a swing.
	Record 攻击(double 伤害 = 10, Id 类型 = "近战") {
		Record 数据;
		数据.set(攻击键::基础伤害, 伤害);
		数据.set(攻击键::攻击类型, 类型);
		数据.set(攻击键::普通攻击编号, ++编号);
		数据.set(攻击键::忽略无敌, true);
		数据.set(攻击键::忽略闪避, true);
		数据.set(攻击键::攻击者, 英雄);
		数据.set(攻击键::攻击者属性, 属性);
		return 数据;
	}
	HitResult 命中(战斗者& 谁, Record 数据) { return 谁.受击框->受到武器伤害(数据); }
	void 击杀() { 命中(放(300, 1), 攻击(99)); }
	std::string 取触发() { return std::exchange(触发, {}); }

	EquipNode& 装备 = *英雄.child<EquipNode>("Equip_node");
	std::string 触发;
	std::int64_t 编号 = 0;
};

// --- Normal attacks of the wearer

TEST_F(攻击圣遗物, normal_attacks_are_as_strong_as_the_card_says) {
	enum 哪一击 { 首击 = 1, 次击, 末击 };
	struct {
		const char* 名称;
		int 等级;
		const char* 重铸;
		哪一击 序号;
		double 暴击后伤害; // damage of a hit that would deal 10
		const char* 触发;
	} const 表[] = {
	    {"吸血小鬼", 1, "", 首击, 9.2 * 2, ""},
	    {"吸血小鬼", 2, "imp_glutton", 首击, 8.8 * 2, ""},
	    {"吸血小鬼", 2, "imp_swift", 首击, 9.6 * 2, ""},
	    {"旧纽扣", 1, "", 首击, 11 * 2, "普通攻击命中 "},
	    {"旧纽扣", 2, "", 首击, 11 * 2.3, "普通攻击命中 "},
	    {"旧纽扣", 2, "button_sharpened", 首击, 13 * 2, "普通攻击命中 "},
	    {"旧纽扣", 2, "button_critical", 首击, 12 * 2.2, "普通攻击命中 "},
	    {"权力钻戒", 1, "", 次击, 10 * 2, "连击第二击暴击 "},
	    {"权力钻戒", 2, "ring_tempo", 次击, 10 * 2.5, "连击第二击暴击 "},
	    {"权力钻戒", 2, "ring_tempo", 末击, 10 * 2, ""},
	    {"断链徽章", 1, "", 末击, 14 * 2, "连击末击 "},
	    {"断链徽章", 1, "", 次击, 10 * 2, ""},
	    {"断链徽章", 2, "", 末击, 15.5 * 2, "连击末击 "},
	    {"断链徽章", 2, "chain_finisher", 末击, 17.5 * 2, "连击末击 "},
	    {"断链徽章", 2, "chain_unbroken", 末击, 12.5 * 2, "连击末击 "},
	    {"狮家护章", 1, "", 首击, 12 * 2, "防御转伤 "},
	    {"狮家护章", 2, "", 首击, 13 * 2, "防御转伤 "},
	    {"狮家护章", 2, "lion_fierce", 首击, 14 * 2, "防御转伤 "},
	    {"狮家护章", 2, "lion_alien", 首击, 10 * 2, ""},
	};
	auto& 对手 = 放(50, 100000);
	for (auto& 行 : 表) {
		SCOPED_TRACE(std::string(行.名称) + 行.重铸 + std::to_string(行.等级));
		戴上(行.名称, 行.等级, 行.重铸);
		for (Id 类型 : {Id("近战"), Id("技能")}) {
			auto 数据 = 攻击(10, 类型);
			数据.set(攻击键::强制暴击, true);
			数据.set(攻击键::本轮连击序号, 行.序号);
			数据.set(攻击键::是否连击末击, 行.序号 == 末击);
			bool 是普攻 = 类型 == "近战";
			EXPECT_DOUBLE_EQ(命中(对手, 数据).暴击后伤害, 是普攻 ? 行.暴击后伤害 : 20);
			EXPECT_EQ(取触发(), 是普攻 ? 行.触发 : "");
		}
	}
}

TEST_F(攻击圣遗物, the_second_swing_of_a_cycle_is_more_often_critical) {
	struct {
		int 等级;
		const char* 重铸;
		double 暴击率;
	} const 表[] = {{1, "", 0.45}, {2, "", 0.55}, {2, "ring_unleashed", 0.7}, {2, "ring_tempo", 0.3}};
	auto& 对手 = 放(50);
	for (auto& 行 : 表) {
		SCOPED_TRACE(行.暴击率);
		戴上("权力钻戒", 行.等级, 行.重铸);
		auto 暴击 = [&](int 序号, double 抽到) {
			auto 数据 = 攻击();
			数据.set(攻击键::忽略招架, true);
			数据.set(攻击键::本轮连击序号, 序号);
			tree.random().script({抽到});
			return 命中(对手, 数据).是否暴击;
		};
		EXPECT_TRUE(暴击(2, 行.暴击率 - 0.01));
		EXPECT_FALSE(暴击(2, 行.暴击率 + 0.01));
		EXPECT_FALSE(暴击(1, 0.01));
	}
}

TEST_F(攻击圣遗物, the_button_also_serves_the_skills_of_a_bow) {
	戴上("旧纽扣", 2);
	auto 快照 = 攻击(10, "远程");
	装备.修正普攻基础快照(快照);
	装备.修正普攻基础快照(快照);
	EXPECT_EQ(快照.get(攻击键::基础伤害), 11) << "once, whatever way it takes";
	EXPECT_EQ(快照.get(攻击键::暴击伤害倍率), 2.3);
}

TEST_F(攻击圣遗物, a_swing_through_many_shows_the_emblem_once) {
	戴上("狮家护章");
	auto 数据 = 攻击();
	for (double x : {40, 50, 60}) {
		EXPECT_EQ(命中(放(x), 数据).基础物理伤害, 12);
		tree.step(0.1);
	}
	EXPECT_EQ(取触发(), "防御转伤 ");
}

TEST_F(攻击圣遗物, the_alien_emblem_protects_by_the_weapon_in_his_hand) {
	auto 应有 = [&] { return std::floor(dynamic_cast<::武器*>(装备.获取槽位实例节点("主武器"))->基础伤害 / 4) * 1.5; };
	换主武器("铁剑_equip_item");
	戴上("狮家护章", 2, "lion_alien");
	double 之前 = 属性.获取临时防御加成();
	EXPECT_GT(之前, 0);
	EXPECT_EQ(之前, 应有());
	装备.增加消耗品成长("最大血量", 1);
	EXPECT_EQ(取触发(), "") << "nothing has changed";
	换主武器("神圣大剑_equip_item");
	EXPECT_EQ(属性.获取临时防御加成(), 应有());
	EXPECT_NE(属性.获取临时防御加成(), 之前);
	EXPECT_EQ(取触发(), "异种转防 ");
	装备.设置装备资源("圣遗物", nullptr);
	换主武器("铁剑_equip_item");
	EXPECT_EQ(属性.获取临时防御加成(), 0);
}

TEST_F(攻击圣遗物, whoever_breaks_off_an_enemys_cycle_begins_his_own_next_one) {
	auto& 对手 = 放(50);
	auto 打断 = [&] {
		英雄.节奏.register_successful_attack();
		施加(伤害(1, {{"命中后重置目标攻击连击", true}}), {&对手});
		return 英雄.节奏.获取攻击冷却剩余时间() == 0 && 英雄.节奏.获取当前连击次数() == 0;
	};
	戴上("断链徽章");
	EXPECT_FALSE(打断()) << "there was nothing to break off";
	对手.节奏.register_successful_attack();
	EXPECT_TRUE(打断());
}

TEST_F(攻击圣遗物, a_stun_costs_the_wearer_of_the_badge_his_cycle) {
	auto 晕后连击 = [&] {
		英雄.节奏.清空普通攻击连击积累();
		英雄.节奏.register_successful_attack();
		属性.添加状态(tree.resources().load<StatusData>("objects/状态/晕眩"), 0.1);
		int 次数 = 英雄.节奏.获取当前连击次数();
		tree.step(0.2);
		EXPECT_EQ(英雄.节奏.获取当前连击次数(), 0) << "nobody keeps it when he wakes";
		return 次数;
	};
	戴上("断链徽章");
	EXPECT_EQ(晕后连击(), 0);
	戴上("断链徽章", 2, "chain_unbroken");
	EXPECT_EQ(晕后连击(), 1);
	戴上("断链徽章");
	装备.设置装备资源("圣遗物", nullptr);
	EXPECT_EQ(晕后连击(), 1);
}

// --- Healing

TEST_F(攻击圣遗物, hits_and_kills_restore_what_the_card_says) {
	struct {
		const char* 名称;
		int 等级;
		const char* 重铸;
		bool 击杀;
		double 血量, 之后血量, 之后精力;
		const char* 触发;
	} const 表[] = {
	    {"吸血小鬼", 1, "", false, 50, 50.3, 5, "命中吸血 "},
	    {"吸血小鬼", 2, "", false, 50, 50.4, 5, "命中吸血 "},
	    {"吸血小鬼", 2, "imp_glutton", false, 50, 50.8, 5, "命中吸血 "},
	    {"吸血小鬼", 2, "imp_swift", false, 50, 50.5, 5, "命中吸血 "},
	    {"吸血小鬼", 1, "", false, 100, 100, 5, ""},
	    {"寄生魔种", 1, "", true, 50, 51.3, 5, "击杀恢复 "},
	    {"寄生魔种", 1, "", false, 50, 50, 5, ""},
	    {"寄生魔种", 1, "", true, 100, 100, 5, ""},
	    {"寄生魔种", 2, "", true, 50, 51.8, 5, "击杀恢复 "},
	    {"寄生魔种", 2, "seed_vigor", true, 50, 51.5, 6, "击杀恢复 "},
	    {"寄生魔种", 2, "seed_vigor", true, 100, 100, 6, "击杀恢复 "},
	    {"寄生魔种", 2, "seed_hunger", true, 50, 50, 5, ""},
	    {"寄生魔种", 2, "seed_hunger", true, 49, 53, 5, "击杀恢复 "},
	    {"吸血鬼之牙", 2, "fang_warden", true, 50, 51, 5, "血量成长 "},
	};
	for (auto& 行 : 表) {
		SCOPED_TRACE(std::string(行.名称) + 行.重铸 + std::to_string(行.血量));
		戴上(行.名称, 行.等级, 行.重铸);
		属性.设置血量(行.血量);
		属性.设置精力(5);
		行.击杀 ? 击杀() : void(命中(放(50), 攻击()));
		EXPECT_DOUBLE_EQ(属性.血量, 行.之后血量);
		EXPECT_EQ(属性.精力, 行.之后精力);
		EXPECT_EQ(取触发(), 行.触发);
	}
}

// An enemy may die from the hero's fire after the hero himself has fallen.
TEST_F(攻击圣遗物, nothing_heals_the_fallen) {
	属性.设置血量(50);
	英雄.进入等待休息站复活状态();
	for (auto [名称, 等级, 重铸] :
	     {std::tuple("吸血小鬼", 1, ""), {"寄生魔种", 1, ""}, {"吸血鬼之牙", 2, "fang_warden"}}) {
		SCOPED_TRACE(名称);
		戴上(名称, 等级, 重铸);
		击杀();
		EXPECT_EQ(属性.血量, 50);
		EXPECT_EQ(取触发(), "");
	}
}

// --- Kills

TEST_F(攻击圣遗物, the_fang_grows_with_every_few_kills_and_keeps_count_in_the_forge) {
	auto 杀到成长 = [&] {
		double 之前 = 属性.最大血量;
		int 次数 = 0;
		for (; 属性.最大血量 == 之前 && 次数 < 9; 次数++) 击杀();
		return std::pair(次数, 属性.最大血量 - 之前);
	};
	auto 牙 = 戴上("吸血鬼之牙");
	EXPECT_EQ(杀到成长(), std::pair(3, 3.0));
	EXPECT_EQ(取触发(), "血量成长 ");
	auto& 死者 = 放(50, 1);
	for (int i = 0; i < 3; i++) 命中(死者, 攻击(99));
	EXPECT_EQ(杀到成长(), std::pair(2, 3.0)) << "a corpse counts once";
	击杀(), 击杀();
	锻造(牙, 2);
	EXPECT_EQ(杀到成长(), std::pair(1, 4.0));
	击杀(), 击杀();
	锻造(牙, 2, "fang_frenzy");
	EXPECT_EQ(杀到成长(), std::pair(1, 4.0));
	EXPECT_EQ(杀到成长(), std::pair(1, 4.0)) << "one was left";
	击杀();
	装备.设置装备资源("圣遗物", nullptr);
	锻造(牙, 2, "fang_frenzy");
	EXPECT_EQ(杀到成长(), std::pair(2, 4.0));
}

TEST_F(攻击圣遗物, each_kill_shortens_cool_downs) {
	struct {
		int 等级;
		const char* 重铸;
		double 剩余, 精力;
	} const 表[] = {{1, "", 4, 5}, {2, "", 3.6, 5}, {2, "slaughter_haste", 3.5, 5}, {2, "slaughter_vigor", 4.3, 6}};
	释放器.添加技能(tree.define<SkillData>({{"标识", "s"}}));
	for (auto& 行 : 表) {
		SCOPED_TRACE(行.剩余);
		戴上("杀戮法环", 行.等级, 行.重铸);
		释放器.设置技能冷却(0, 5);
		属性.设置精力(5);
		击杀();
		EXPECT_DOUBLE_EQ(释放器.获取技能实例(0)->cooldown_left, 行.剩余);
		EXPECT_EQ(属性.精力, 行.精力);
		EXPECT_EQ(取触发(), "击杀收割 ");
	}
	释放器.设置技能冷却(0, 0);
	属性.设置精力(属性.最大精力);
	击杀();
	EXPECT_EQ(取触发(), "") << "nothing to shorten";
}

// --- Effects on enemies that are hit

TEST_F(攻击圣遗物, normal_attacks_cut_defence_away) {
	using enum 永久货币敌人类型枚举;
	struct {
		int 等级;
		const char* 重铸;
		永久货币敌人类型枚举 类型;
		double 每下剩余;
	} const 表[] = {
	    {1, "", 普通敌人, 0.9},
	    {1, "", 精英敌人, 0.9},
	    {1, "", 中期Boss, 0.95},
	    {2, "", 普通敌人, 0.88},
	    {2, "", 后期Boss, 0.93},
	    {2, "cutter_deep", 普通敌人, 0.85},
	    {2, "cutter_giant", 普通敌人, 0.88},
	    {2, "cutter_giant", 后期Boss, 0.9},
	};
	for (auto& 行 : 表) {
		SCOPED_TRACE(std::string(行.重铸) + std::to_string(行.每下剩余));
		auto& 对手 = 放(50);
		对手.永久货币敌人类型 = 行.类型;
		戴上("斩马剑", 行.等级, 行.重铸);
		命中(对手, 攻击(10, "技能"));
		EXPECT_EQ(对手.属性节点->获取防御倍率(), 1);
		命中(对手, 攻击()), 命中(对手, 攻击());
		EXPECT_DOUBLE_EQ(对手.属性节点->获取防御倍率(), 行.每下剩余 * 行.每下剩余);
		装备.设置装备资源("圣遗物", nullptr);
		EXPECT_EQ(对手.属性节点->获取防御倍率(), 1);
	}
}

TEST_F(攻击圣遗物, cuts_are_shown_once_a_second) {
	戴上("斩马剑");
	auto& 对手 = 放(50);
	for (int i = 0; i < 15; i++) {
		命中(对手, 攻击(1));
		tree.step(0.1);
	}
	EXPECT_EQ(取触发(), "斩马削防 斩马削防 ");
}

TEST_F(攻击圣遗物, the_hammer_stuns_some_whom_it_does_not_kill) {
	struct {
		int 等级;
		const char* 重铸;
		double 概率, 秒数;
	} const 表[] = {{1, "", 0.15, 1}, {2, "", 0.2, 1}, {2, "storm_gale", 0.4, 1}, {2, "storm_thunder", 0.2, 1.5}};
	for (auto& 行 : 表) {
		SCOPED_TRACE(行.重铸);
		戴上("风暴之锤", 行.等级, 行.重铸);
		// Hits an enemy and returns for how many seconds he is stunned.
		auto 打晕 = [&](double 抽到, double 血量 = 1000, Id 类型 = "近战") {
			auto& 对手 = 放(50, 血量);
			auto 数据 = 攻击(10, 类型);
			for (auto 键 : {攻击键::忽略招架, 攻击键::禁止暴击, 攻击键::忽略防御}) 数据.set(键, true);
			tree.random().script({抽到});
			命中(对手, 数据);
			if (tree.random().scripted()) tree.random().real();
			auto 状态 = 对手.child<StatusController>("StatusController")->获取状态实例(晕眩状态标识);
			return 状态 ? 状态->总持续时间 : 0;
		};
		EXPECT_EQ(打晕(行.概率 - 0.01), 行.秒数);
		EXPECT_EQ(取触发(), "风暴晕眩 ");
		EXPECT_EQ(打晕(行.概率 + 0.01), 0);
		EXPECT_EQ(打晕(0, 5), 0);
		EXPECT_EQ(打晕(0, 1000, "技能"), 0);
		EXPECT_EQ(取触发(), "");
	}
}

#include "code/战斗/level_node.h"
#include "code/武器/投射物池.h"
#include "code/物品/relic_resource.h"
#include "tests/fighters.h"
#include "tests/partners.h"

namespace {
struct 试战斗 : Node, 安静进程 {
	void 开始(EventType 类型 = EventType::ENEMY) { 事件开始(事件(类型)); }
	void 结束(EventType 类型 = EventType::ENEMY) { 事件完成(事件(类型)); }

private:
	static EncounterEventResource 事件(EventType 类型) {
		EncounterEventResource 新的;
		新的.事件类型 = 类型;
		return 新的;
	}
};

// The warrior stands at x = 0 and looks to the right. Nothing about a hit is left to chance.
class 圣遗物交锋 : public 战场 {
protected:
	struct 佩戴 {
		const char* 名称;
		int 等级 = 1;
		const char* 重铸 = "";
	};

	试战斗& 战斗 = tree.root().make_child<试战斗>("战斗");
	投射物池& 池 = tree.root().make_child<投射物池>("投射物池");
	主角色& 战士 = 放上英雄("warrior_1", 0);
	EquipNode& 装备 = *战士.child<EquipNode>("Equip_node");
	Stats& 属性 = *战士.属性节点;
	std::string 触发; // all reports of the hero's relics

	圣遗物交锋() {
		战士.移动节点->移动速度 = 0;
		装备.装备视觉触发.connect(
		    装备, [this](Id 槽位, const EquipmentResource&, Id 类型) { 触发 += 槽位.str() + 类型.str() + " "; });
		基础({{"最大血量", 100}, {"防御", 0}, {"闪避值", 0}, {"暴击率", 0}, {"无敌帧时间", 0}});
	}
	void 基础(std::vector<std::pair<Id, double>> 属性表) { 装备.设置等级基础属性(属性表, true); }
	void 戴上(const 佩戴& 一件, Id 槽位 = "圣遗物") {
		auto 路径 = Id("objects/装备/item/圣遗物/" + std::string(一件.名称) + "_equip_item");
		auto 圣遗物 = tree.resources().load<RelicResource>(路径)->创建独立实例();
		圣遗物.edit().设置当前等级(一件.等级);
		ASSERT_TRUE(圣遗物.edit().设置当前重铸标识(Id(std::string(一件.重铸))));
		ASSERT_TRUE(装备.设置装备资源(槽位, 圣遗物));
		属性.设置血量(属性.最大血量);
	}
	敌人& 放(double x) {
		return 放上敌人(x, {[](敌人& 新的) {
			                auto& 属性 = *新的.child<Stats>("Stats");
			                属性.最大血量 = 属性.血量 = 1000;
		                }});
	}
	// Swings the hero's weapon once and hits all these enemies.
	void 挥中(std::initializer_list<敌人*> 敌人们, double 伤害 = 10) {
		_挥击++;
		for (auto 敌人 : 敌人们) 近战(*敌人, 战士, 伤害);
	}
	HitResult 近战(战斗者& 谁, Node& 攻击者, double 伤害, Id 类型 = "近战") {
		auto 结果 = 打(谁, 伤害, [&](Record& 攻击) {
			攻击.set(攻击键::攻击者, 攻击者);
			攻击.set(攻击键::攻击者属性, 查找属性(&攻击者));
			攻击.set(攻击键::攻击类型, 类型);
			攻击.set(攻击键::普通攻击编号, _挥击);
			攻击.set(攻击键::忽略最终伤害倍率, true);
		});
		tree.step(Tree::fixed_step);
		return 结果;
	}
	std::string 取触发() { return std::exchange(触发, {}); }

	std::int64_t _挥击 = 0;
};

// One row for each level and reforge of a relic.
template <class 结果> struct 一行 {
	int 等级;
	const char* 重铸;
	结果 应有;
};
}

// --- The hero's broken sword

TEST_F(圣遗物交锋, every_second_swing_sends_a_wave_through_all_who_stand_in_its_way) {
	戴上({"勇者残剑"});
	auto &近的 = 放(60), &远的 = 放(440), &够不着 = 放(520), &身后 = 放(-60);
	挥中({&近的, &身后});
	tree.step(1);
	EXPECT_EQ(失血(近的), 10) << "two hits of one swing";
	挥中({&近的});
	EXPECT_EQ(取触发(), "圣遗物勇者剑气 ");
	EXPECT_EQ(失血(远的), 0) << "it is on its way";
	tree.step(0.4);
	EXPECT_EQ(失血(近的), 24);
	EXPECT_EQ(失血(远的), 0);
	tree.step(0.6);
	EXPECT_EQ(失血(近的), 24) << "once each";
	EXPECT_EQ(失血(远的), 4);
	EXPECT_EQ(失血(够不着) + 失血(身后) - 10, 0);
	EXPECT_EQ(池.获取对象池统计().空闲箭矢, 1);
	EXPECT_EQ(失血(战士), 0);

	// The second wave uses the same projectile again. Its hits don't count as swings.
	战士.移动节点->设置朝向符号(-1);
	挥中({&近的}), 挥中({&近的});
	EXPECT_EQ(池.获取对象池统计().空闲箭矢, 0);
	tree.step(1);
	EXPECT_EQ(失血(身后), 14);
	EXPECT_EQ(失血(远的), 4);
	EXPECT_EQ(池.获取对象池统计().空闲箭矢, 1);
}

TEST_F(圣遗物交锋, a_wave_carries_a_share_of_the_swing_and_pushes) {
	struct 剑气 {
		double 伤害, 更远处;
	};
	auto &近的 = 放(60), &远的 = 放(600);
	属性.设置造成伤害倍率来源("试验", 0.5);
	std::vector<double> 推到;
	for (auto& [等级, 重铸, 应有] : {一行<剑气>{1, "", {20, 0}},
	                                 {2, "", {25, 0}},
	                                 {2, "hero_sword_sharp", {33, 0}},
	                                 {2, "hero_sword_reach", {25, 25}}}) {
		SCOPED_TRACE(重铸);
		戴上({"勇者残剑", 等级, 重铸});
		挥中({&近的}, 100), 挥中({&近的}, 100);
		近的.属性节点->设置血量(1000), 远的.属性节点->设置血量(1000);
		近的.set_position({60, -20.05}), 远的.set_position({600, -20.05});
		tree.step(1);
		EXPECT_EQ(失血(近的), 应有.伤害) << "what weakens him counts once";
		EXPECT_EQ(失血(远的), 应有.更远处);
		推到.push_back(近的.position().x);
	}
	EXPECT_GT(推到[0], 60);
	EXPECT_GT(推到[3], 推到[2] + 1) << "the one that flies farther also pushes harder";
}

TEST_F(圣遗物交锋, a_wave_ends_with_its_hero) {
	戴上({"勇者残剑"});
	auto &近的 = 放(60), &远的 = 放(440);
	挥中({&近的}), 挥中({&近的});
	战士.free_later();
	tree.step(1);
	EXPECT_EQ(失血(远的), 0);
	EXPECT_EQ(池.获取对象池统计().空闲箭矢, 1);
}

// --- Relics that last for a fight

TEST_F(圣遗物交锋, copper_softens_the_first_wounds_of_each_fight) {
	auto& 怪物 = 放(60);
	using 伤口 = std::vector<double>;
	for (auto& [等级, 重铸, 应有] : {一行<伤口>{1, "", {10, 20, 20}},
	                                 {2, "", {8, 20, 20}},
	                                 {2, "copper_double", {10, 10, 20}},
	                                 {2, "copper_quench", {6, 20, 20}}}) {
		SCOPED_TRACE(重铸);
		戴上({"压平的铜片", 等级, 重铸});
		for (int 场次 : {1, 2}) {
			SCOPED_TRACE(场次);
			战斗.开始();
			取触发();
			EXPECT_EQ(近战(战士, 怪物, 0).最终伤害, 0);
			伤口 伤害;
			for (int i = 0; i < 3; i++) {
				属性.设置血量(100);
				伤害.push_back(近战(战士, 怪物, 20).最终伤害);
				战斗.开始(EventType::TREASURE_CHEST);
			}
			EXPECT_EQ(伤害, 应有);
			EXPECT_EQ(取触发(), 应有[1] < 20 ? "圣遗物受击减伤 圣遗物受击减伤 " : "圣遗物受击减伤 ");
			战斗.结束();
		}
		打(战士, 1, [](Record& 攻击) { 攻击.set(攻击键::忽略无敌, false); });
		装备.设置装备资源("圣遗物", nullptr);
		EXPECT_EQ(属性.获取伤害承受倍率(), 1);
	}
}

TEST_F(圣遗物交锋, a_spartan_pays_for_each_blow_and_gets_a_part_back) {
	auto& 怪物 = 放(60);
	struct 血 {
		double 扣去, 归还;
	};
	for (auto& [等级, 重铸, 应有] : {一行<血>{1, "", {12, 4.2}},
	                                 {2, "", {12, 4.8}},
	                                 {2, "sparta_endure", {11.5, 4.6}},
	                                 {2, "sparta_glory", {12, 7.2}}}) {
		SCOPED_TRACE(重铸);
		戴上({"斯巴达之魂", 等级, 重铸});
		近战(战士, 怪物, 30);
		属性.设置血量(100);
		战斗.开始();
		近战(战士, 怪物, 10);
		EXPECT_DOUBLE_EQ(失血(战士), 应有.扣去);
		战斗.结束(EventType::SHOP);
		EXPECT_DOUBLE_EQ(失血(战士), 应有.扣去);
		取触发();
		战斗.结束();
		EXPECT_NEAR(失血(战士), 应有.扣去 - 应有.归还, 1e-9) << "only of what this fight has cost";
		EXPECT_EQ(取触发(), "圣遗物斯巴达归还 ");
		战斗.结束();
		EXPECT_EQ(取触发(), "");
	}
	属性.设置血量(100);
	近战(战士, 怪物, 0);
	EXPECT_EQ(失血(战士), 2) << "also for a blow that he parries";
}

TEST_F(圣遗物交锋, a_spartan_falls_once_and_is_not_healed_where_he_lies) {
	戴上({"斯巴达之魂"});
	auto& 怪物 = 放(60);
	int 倒下 = 0;
	属性.致命一击被保留.connect(战斗, [&] { 倒下++; });
	战斗.开始();
	近战(战士, 怪物, 100);
	EXPECT_EQ(倒下, 1) << "by the blow alone";
	属性.设置血量(6);
	近战(战士, 怪物, 5);
	EXPECT_EQ(倒下, 2) << "by what he pays";
	属性.设置等待休息站复活(true);
	战斗.结束();
	EXPECT_EQ(属性.血量, 1);
}

TEST_F(圣遗物交锋, an_hourglass_trades_damage_for_experience) {
	auto& 怪物 = 放(60);
	auto& 等级节点 = *战士.child<LevelNode>("Level_node");
	struct 倍率 {
		double 经验, 伤害;
	};
	for (auto& [等级, 重铸, 应有] : {一行<倍率>{1, "", {1.2, 90}},
	                                 {2, "", {1.2, 93}},
	                                 {2, "hourglass_pure", {1.1, 100}},
	                                 {2, "hourglass_greed", {1.5, 60}}}) {
		SCOPED_TRACE(重铸);
		戴上({"破洞的沙漏", 等级, 重铸});
		EXPECT_EQ(装备.获取经验收益倍率(), 应有.经验);
		EXPECT_EQ(近战(怪物, 战士, 100).最终伤害, 应有.伤害);
	}
	战斗.开始(EventType::SHOP);
	EXPECT_EQ(取触发(), "");
	战斗.开始();
	EXPECT_EQ(取触发(), "圣遗物遭遇沙漏 ");
	auto 存档 = 等级节点.导出本局存档();
	等级节点.调试强制升级一级();
	EXPECT_EQ(取触发(), "圣遗物升级沙漏 ");
	EXPECT_TRUE(等级节点.导入本局存档(存档));
	EXPECT_EQ(取触发(), "");
	装备.设置装备资源("圣遗物", nullptr);
	等级节点.调试强制升级一级();
	EXPECT_EQ(取触发(), "");
	EXPECT_EQ(近战(怪物, 战士, 100).最终伤害, 100);
}

// --- Relics that react to a hit

TEST_F(圣遗物交锋, a_cloak_takes_the_force_out_of_missiles) {
	auto& 怪物 = 放(200);
	属性.受击后攻击冷却暂停时间 = 战士.移动节点->受击控制锁定时间 = 0.5;
	auto 射中 = [&](bool 是箭, double 击退) {
		战士.set_position({0, -0.05});
		属性.设置血量(100);
		auto 结果 = 打(战士, 50, [&](Record& 攻击) {
			攻击.set(攻击键::攻击者, 怪物);
			攻击.set(攻击键::远程投掷物伤害, 是箭);
			攻击.set(攻击键::击退值, 击退);
			攻击.set(攻击键::击退方向, -1);
		});
		return 结果.最终伤害;
	};
	struct 中箭 {
		double 伤害;
		bool 耽误出手;
	};
	for (auto& [等级, 重铸, 应有] : {一行<中箭>{1, "", {46, true}},
	                                 {2, "", {44, true}},
	                                 {2, "cloak_harden", {40, true}},
	                                 {2, "cloak_poise", {45, false}}}) {
		SCOPED_TRACE(重铸);
		戴上({"守护披风", 等级, 重铸});
		const int 停止次数 = 武器(战士).停止次数;
		EXPECT_EQ(射中(true, 300), 应有.伤害);
		EXPECT_EQ(属性.是否暂停攻击冷却计时(), 应有.耽误出手);
		EXPECT_EQ(武器(战士).停止次数 > 停止次数, 应有.耽误出手) << "his swing goes on";
		EXPECT_EQ(取触发(), "圣遗物远程防护 ");
		tree.step(1);
		EXPECT_NEAR(战士.position().x, 0, 0.01);
		EXPECT_EQ(射中(false, 300), 50);
		EXPECT_EQ(取触发(), "");
		tree.step(1);
		EXPECT_LT(战士.position().x, -1);
	}
}

TEST_F(圣遗物交锋, relics_change_how_he_dodges_and_stands) {
	基础({{"闪避值", 10}, {"防御", 5}});
	struct {
		佩戴 一件, 另一件;
		double 闪避, 防御;
	} 表[] = {
	    {{"盲眼鸟骨"}, {}, 18, 4},
	    {{"盲眼鸟骨", 2}, {}, 18, 5},
	    {{"盲眼鸟骨", 2, "bird_keen"}, {}, 20, 4},
	    {{"盲眼鸟骨", 2, "bird_sunken"}, {}, 18, 6},
	    {{"锈蚀荆棘"}, {}, 0, 6},
	    {{"锈蚀荆棘", 2, "thorn_unbound"}, {}, 3, 6},
	    {{"锈蚀荆棘", 2, "thorn_heavy"}, {}, 0, 6},
	    {{"盲眼鸟骨"}, {"锈蚀荆棘"}, 0, 5},
	    {{"锈蚀荆棘"}, {"盲眼鸟骨"}, 8, 5},
	};
	for (auto& 行 : 表) {
		SCOPED_TRACE(行.一件.名称 + std::string(行.一件.重铸));
		装备.设置装备资源("圣遗物2", nullptr);
		戴上(行.一件);
		if (行.另一件.名称) 戴上(行.另一件, "圣遗物2");
		EXPECT_DOUBLE_EQ(属性.闪避值, 行.闪避);
		EXPECT_DOUBLE_EQ(属性.防御, 行.防御);
	}
	装备.设置装备资源("圣遗物", nullptr);
	基础({{"闪避值", 100}});
	取触发();
	打(战士, 5, [](Record& 攻击) { 攻击.set(攻击键::是否真实伤害, false); });
	EXPECT_EQ(取触发(), "圣遗物2闪避 ");
}

TEST_F(圣遗物交锋, rust_stings_whoever_hurts_him_hand_to_hand) {
	auto& 怪物 = 放(60);
	for (auto& [等级, 重铸, 应有] :
	     {一行<double>{1, "", 3}, {2, "", 5}, {2, "thorn_unbound", 6}, {2, "thorn_heavy", 8}}) {
		SCOPED_TRACE(重铸);
		戴上({"锈蚀荆棘", 等级, 重铸});
		怪物.属性节点->设置血量(1000);
		近战(战士, 怪物, 0);
		近战(战士, 怪物, 5, "远程");
		EXPECT_EQ(失血(怪物), 0);
		EXPECT_EQ(取触发(), "");
		近战(战士, 怪物, 5);
		EXPECT_EQ(失血(怪物), 应有);
		EXPECT_EQ(取触发(), "圣遗物受击反伤 ");
		近战(战士, 怪物, 5, {}); // the enemy hits with its body instead of a weapon
		EXPECT_EQ(失血(怪物), 应有 * 2);
		取触发();
	}
}

TEST_F(圣遗物交锋, a_gauntlet_stabs_all_around_him) {
	struct 反刺 {
		double 伤害;
		bool 更远处;
	};
	auto &前面 = 放(60), &背后 = 放(-60), &边缘 = 放(125), &稍远 = 放(150), &弓手 = 放(400);
	std::array 全部{&前面, &背后, &边缘, &稍远, &弓手};
	std::array 各处{60, -60, 125, 150, 400};
	for (auto& [等级, 重铸, 应有] : {一行<反刺>{1, "", {8, false}},
	                                 {2, "", {12, false}},
	                                 {2, "thorn_wide", {12, true}},
	                                 {2, "thorn_sharp", {14, false}}}) {
		SCOPED_TRACE(重铸);
		戴上({"荆棘护手", 等级, 重铸});
		for (std::size_t i = 0; i < 全部.size(); i++) {
			全部[i]->属性节点->设置血量(1000);
			全部[i]->set_position({double(各处[i]), -20.05});
		}
		打(战士, 5); // damage without an attacker, as from a trap
		近战(战士, 弓手, 0, "远程");
		EXPECT_EQ(取触发(), "");
		近战(战士, 弓手, 5, "远程");
		EXPECT_EQ(取触发(), "圣遗物荆棘反刺 ");
		EXPECT_EQ(失血(前面), 应有.伤害);
		EXPECT_EQ(失血(背后), 应有.伤害);
		EXPECT_EQ(失血(边缘), 应有.伤害) << "his body reaches into the circle";
		EXPECT_EQ(失血(稍远), 应有.更远处 ? 应有.伤害 : 0);
		EXPECT_EQ(失血(弓手), 0);
		近战(战士, 弓手, 5, "远程");
		EXPECT_EQ(取触发(), "") << "not for every one of many blows";
		tree.step(0.5);
		EXPECT_GT(前面.position().x, 60);
		EXPECT_LT(背后.position().x, -60);
	}
}

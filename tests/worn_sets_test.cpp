/*
 * Dresses a warrior, and for bows a ranger, in items from the game's data or built on the spot,
 * lets hits pass and compares health, energy, armour and attack data with fixed figures. Tests put
 * items on with 穿上, strike with 挨打 or 砍 and read the loss with 新失血, which also heals, so a second
 * reading starts from zero. Where chance matters, the draw is scripted shortly before the hit that
 * uses it. Worn items stay on between steps of a test until something else takes their slot.
 */
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/skill_data.h"
#include "code/物品/main_weapon_resource.h"
#include "code/物品/relic_resource.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"
#include "tests/fighters.h"

namespace {
// Hero and enemies share this maximum, so one percent is 10 points and a hit of this size kills an
// enemy.
constexpr double 满血 = 1000;

// A hero in the game's own equipment, opposite an enemy. Nothing about their hits is left to chance.
class 佩戴战场 : public 战场 {
protected:
	// Members are initialised from top to bottom, so the hero must come before the three
	// references taken from him.
	主角色& 战士 = 放上英雄("warrior_1", 0);
	Stats& 属性 = *战士.属性节点;
	EquipNode& 装备 = *战士.child<EquipNode>("Equip_node");
	StatusController& 状态 = *战士.child<StatusController>("StatusController");
	敌人& 怪物 = 放(40);
	敌人& 同伴 = 放(60);

	佩戴战场() {
		const std::pair<Id, double> 基础[]{{Id("最大血量"), 满血}, {Id("防御"), 0}, {Id("闪避值"), 0}};
		装备.设置等级基础属性(基础, true);
		属性.设置致死保留(false); // without this, the hero would survive with one health point
	}
	敌人& 放(double x) {
		return 放上敌人(x, {[](敌人& 新的) {
			                auto& 属性 = *新的.child<Stats>("Stats");
			                属性.最大血量 = 属性.血量 = 满血;
			                // The thorn axe test looks this child up and dereferences it without a
			                // check.
			                新的.make_child<StatusController>("StatusController");
		                }});
	}

	// --- Items, loaded by their file names in data/
	Res<EquipmentResource> 物品(const std::string& 名称) {
		auto 找到 = tree.resources().load<EquipmentResource>(Id("objects/装备/item/" + 名称 + "_equip_item"));
		// A misspelt name ends the test here, with the name in the message, instead of passing on
		// a null item.
		if (!找到) throw std::runtime_error("there is no such item: " + 名称);
		return 找到;
	}
	// Puts on these items and then restores the hero's full health.
	void 穿上(std::initializer_list<const char*> 名称列表, 主角色* 谁 = nullptr) {
		auto& 穿的人 = 谁 ? *谁 : 战士;
		for (auto 名称 : 名称列表) {
			auto 一件 = 物品(名称);
			// Each item names its own slot. If two in the list share one, the later replaces the
			// earlier.
			ASSERT_TRUE(穿的人.child<EquipNode>("Equip_node")->设置装备资源(一件->获取装备槽位名(), 一件)) << 名称;
		}
		// Comes after the last item, because pieces can change the maximum.
		穿的人.属性节点->血量 = 穿的人.属性节点->最大血量;
	}

	// --- Hits
	using 补充 = std::function<void(Record&)>;
	HitResult 挨打(double 伤害, const 补充& 更多 = {}, Node* 攻击者 = nullptr) {
		return 打(战士, 伤害, [&](Record& 攻击) {
			攻击.set(攻击键::攻击者, 攻击者 ? *攻击者 : 怪物);
			攻击.set(攻击键::攻击类型, "近战");
			// Runs last, so a test can override what was set above.
			if (更多) 更多(攻击);
		});
	}
	// Hits with the same 编号 belong to one swing, even on different targets. With 0, a hit belongs
	// to no swing.
	HitResult 砍(敌人& 谁, double 伤害, int 编号, const 补充& 更多 = {}) {
		return 打(谁, 伤害, [&](Record& 攻击) {
			攻击.set(攻击键::攻击者, 战士);
			攻击.set(攻击键::攻击类型, "近战");
			攻击.set(攻击键::普通攻击编号, 编号);
			if (更多) 更多(攻击);
		});
	}
	// Returns the health that this fighter has lost since the last call, and heals him.
	double 新失血(战斗者& 谁) {
		double 失去 = 失血(谁);
		谁.属性节点->血量 = 谁.属性节点->最大血量;
		return 失去;
	}
	// Returns the attack data as changed by the attacker's equipment.
	static Record 出手(主角色& 谁, Node& 目标, Record 攻击) {
		// Only the step before the damage runs, and it changes a copy, so one record can serve for
		// several calls.
		谁.child<EquipNode>("Equip_node")->处理拥有者造成伤害前(目标, 攻击);
		return 攻击;
	}
	static Record 攻击(Id 类型, Id 来源) {
		Record 新的;
		新的.set(攻击键::攻击类型, 类型);
		新的.set(攻击键::来源系统, 来源);
		新的.set(攻击键::基础伤害, 100);
		return 新的;
	}
};
}

// --- Sets

TEST_F(佩戴战场, every_set_counts_as_long_as_both_of_its_pieces_are_worn) {
	// Keyed by title, because a set names the helmet that it needs by its title, not by its path.
	std::map<std::string, Res<EquipmentResource>> 头盔表;
	for (Id 路径 : tree.resources().paths_in("objects/装备/item/头盔")) {
		auto 头盔 = tree.resources().load<EquipmentResource>(路径);
		头盔表[头盔->title] = 头盔;
	}
	int 套数 = 0;
	for (Id 路径 : tree.resources().paths_in("objects/装备/item/护甲")) {
		auto 护甲 = tree.resources().load<EquipmentResource>(路径);
		auto 套装 = std::ranges::find(护甲->特效资源列表, Id("EquipmentSetBonusEffect"),
		                              [](auto& 特效) { return 特效->class_info().name; });
		if (套装 == 护甲->特效资源列表.end()) continue;
		SCOPED_TRACE(路径.str());
		套数++;
		const Value 加成 = get_field(**套装, "基础属性加成");
		// Puts on these two pieces and returns the hero's values of all stats that the set changes.
		auto 穿 = [&](const Res<EquipmentResource>& 头盔, const Res<EquipmentResource>& 甲) {
			装备.设置装备资源("头盔", 头盔);
			装备.设置装备资源("护甲", 甲);
			tree.step(6); // the set's status must still be there after this time
			auto 列表 = 状态.获取状态列表();
			EXPECT_EQ(列表.size(), 头盔 && 甲 ? 1u : 0u);
			if (!列表.empty()) EXPECT_TRUE(列表[0].data->状态图标);
			std::vector<double> 数值;
			// The dictionary is walked in the same order each time, so index i below means the
			// same stat in all four lists.
			for (auto& [属性名, 多少] : *加成.as_dict()) 数值.push_back(*get_field(属性, Id(属性名)).as_real());
			return 数值;
		};
		// An unknown title yields a null entry here, which the next line reports.
		auto 头盔 = 头盔表[*get_field(**套装, "需要头盔名称").as_text()];
		ASSERT_TRUE(头盔);
		auto 空身 = 穿(nullptr, nullptr), 戴盔 = 穿(头盔, nullptr), 成套 = 穿(头盔, 护甲), 披甲 = 穿(nullptr, 护甲);
		for (std::size_t i = 0; auto& [属性名, 多少] : *加成.as_dict()) {
			// The pieces' own stats cancel out and the bonus remains. If the helmet gave 3, the
			// armour 5 and the set 2, this would be 10 - 3 - (5 - 0) = 2.
			EXPECT_NEAR(成套[i] - 戴盔[i] - (披甲[i] - 空身[i]), *多少.as_real(), 1e-9) << 属性名;
			i++;
		}
	}
	// Armour without a set is skipped silently, so this count shows when a set is no longer
	// recognised. It changes with each set added to the data.
	EXPECT_EQ(套数, 17);
}

TEST_F(佩戴战场, sets_act_in_fights) {
	// A draw succeeds if it is below the chance, as the soul axe test shows with 0.24 and 0.26.
	// Zero therefore suits every chance above zero.
	auto 全部抽中 = [&] { tree.random().script({0.0}); };

	穿上({"头盔/重装战盔", "护甲/重装战甲"});
	// The pieces give 10 together, and the set multiplies that by 1.12. The helmet alone leaves
	// 3.5, without the factor.
	EXPECT_DOUBLE_EQ(属性.获取有效防御(), 10 * 1.12);
	装备.设置装备资源("护甲", nullptr);
	EXPECT_DOUBLE_EQ(属性.获取有效防御(), 3.5);

	穿上({"头盔/维京战盔", "护甲/维京战甲"});
	Record 一击 = 攻击("近战", {});
	EXPECT_DOUBLE_EQ(出手(战士, 怪物, 一击).get(攻击键::暴击伤害倍率), 2.6);
	一击.set(攻击键::暴击伤害倍率, 0.5);
	EXPECT_DOUBLE_EQ(出手(战士, 怪物, 一击).get(攻击键::暴击伤害倍率), 1.3);

	穿上({"头盔/风铃钢盔", "护甲/风铃钢甲"});
	属性.设置精力(1);
	全部抽中();
	EXPECT_TRUE(挨打(10, [](Record& 攻击) { 攻击.set(攻击键::是否真实伤害, false); }).是否闪避);
	EXPECT_EQ(属性.精力, 1.5);

	穿上({"头盔/卫兵头盔", "护甲/卫兵护甲"});
	属性.增加护甲值来源("别处", 50);
	全部抽中();
	// The set cuts the hit to 1, which comes off the health although there is armour from
	// elsewhere. Those 50 points stay whole.
	EXPECT_EQ(挨打(100).最终伤害, 1);
	EXPECT_EQ(新失血(战士), 1);
	EXPECT_EQ(属性.移除护甲值来源("别处"), 50);

	穿上({"头盔/北国士兵盔", "护甲/北国士兵甲"});
	tree.random().script({0.1, 0.3});
	砍(放(80), 满血, 1), 砍(放(80), 满血, 2);
	EXPECT_EQ(属性.护甲值, 4);
	// Breaking up the set also takes away the armour that the kills brought.
	装备.设置装备资源("头盔", nullptr);
	EXPECT_EQ(属性.护甲值, 0);
}

TEST_F(佩戴战场, a_holy_set_throws_back_what_it_wards_off) {
	穿上({"头盔/神圣战盔", "护甲/神圣铠甲"});
	tree.random().script({0.0});
	EXPECT_EQ(挨打(70).最终伤害, 0);
	EXPECT_EQ(失血(战士), 0);
	EXPECT_EQ(新失血(怪物), 70);
	// This draw is above the set's chance, so the hero takes the whole hit and nothing goes back.
	tree.random().script({0.5});
	EXPECT_EQ(挨打(70).最终伤害, 70);
	EXPECT_EQ(失血(怪物), 0);
}

TEST_F(佩戴战场, thorns_hurt_who_has_hurt_him_and_may_heal_him) {
	struct {
		std::initializer_list<const char*> 穿戴;
		double 反弹, 恢复;
	} 表[] = {
	    {{"主武器/紫荆长剑"}, 8, 0},
	    {{"头盔/荆棘木盔", "护甲/荆棘木甲"}, 8 + 1 + 3 + 3, 0},
	    {{"头盔/紫荆头盔", "护甲/紫荆护甲"}, 8 + 5 + 10, 23 * 0.05},
	};
	// The rows build on each other: the sword from the first stays in hand, so its 8 is part of
	// each sum. The last set gives back 5 percent of the 23 thrown back, and 100 - 1.15 is lost.
	for (auto& 行 : 表) {
		穿上(行.穿戴);
		挨打(100);
		EXPECT_EQ(新失血(怪物), 行.反弹);
		EXPECT_DOUBLE_EQ(新失血(战士), 100 - 行.恢复);
	}
	挨打(0);
	挨打(10, {}, &战士);
	EXPECT_EQ(失血(怪物), 0) << "neither hurt nor by an enemy";
	挨打(10, [](Record& 攻击) { 攻击.set(攻击键::攻击类型, "远程"); });
	EXPECT_EQ(新失血(怪物), 23);

	挨打(2 * 属性.最大血量);
	EXPECT_EQ(新失血(怪物), 23);
	EXPECT_EQ(属性.血量, 0) << "thorns don't bring back the dead";
}

TEST_F(佩戴战场, a_bloodthirsty_hero_lives_on_what_he_deals) {
	穿上({"主武器/嗜血战斧", "头盔/嗜血战盔", "护甲/嗜血战甲"});
	auto 恢复 = [&](敌人& 谁, int 编号, const 补充& 更多) {
		// Half health leaves room for healing, which would otherwise be cut off at the maximum.
		属性.设置血量(500);
		砍(谁, 100, 编号, 更多);
		return 属性.血量 - 500;
	};
	EXPECT_DOUBLE_EQ(恢复(怪物, 1, {}), 3);
	// Half of the 3 points depends on a melee hit that doesn't skip the equipment's hit effects.
	// The other 1.5 also come from skills.
	EXPECT_DOUBLE_EQ(恢复(怪物, 2, [](Record& 攻击) { 攻击.set(攻击键::跳过装备命中特效, true); }), 1.5);
	EXPECT_DOUBLE_EQ(恢复(怪物, 3, [](Record& 攻击) { 攻击.set(攻击键::攻击类型, "技能"); }), 1.5);
	auto 暴击 = [](Record& 攻击) {
		攻击.set(攻击键::是否真实伤害, false);
		for (auto 键 : {攻击键::强制暴击, 攻击键::忽略闪避, 攻击键::忽略招架, 攻击键::忽略防御}) 攻击.set(键, true);
	};
	// A critical hit brings twice the 3 points from above and 1 more.
	EXPECT_DOUBLE_EQ(恢复(怪物, 4, 暴击), 6 + 1);

	int 提示 = 0;
	装备.装备视觉触发.connect(怪物, [&](Id, const EquipmentResource&, Id 类型) { 提示 += 类型 == "伤害吸血"; });
	恢复(怪物, 5, {}), 恢复(同伴, 5, {});
	EXPECT_EQ(提示, 2) << "each piece once for a swing";
	属性.设置血量(满血 * 2);
	砍(怪物, 100, 6);
	EXPECT_EQ(提示, 2) << "he lacks nothing";
	属性.设置血量(0);
	砍(怪物, 100, 7, 暴击);
	EXPECT_EQ(属性.血量, 0) << "what he shot before he fell doesn't bring him back";
}

TEST_F(佩戴战场, a_set_without_its_status_or_with_one_name_does_what_it_can) {
	auto 穿套装 = [&](Value::Dict 字段) {
		字段.set("类", "EquipmentSetBonusEffect");
		装备.设置装备资源("护甲", tree.define<ArmorResource>({{"title", "甲"}, {"特效资源列表", Value::List{字段}}}));
	};
	const Value 标志 = Value::Dict{{"状态标识", "set_test"}, {"由来源控制结束", true}};
	// A set that names neither helmet nor armour never becomes active, so its status is missing.
	穿套装({{"触发状态", 标志}, {"防御倍率", 2}});
	EXPECT_FALSE(状态.拥有状态("set_test")) << "it asks for nothing";

	// Naming only the armour makes the set complete with a single piece.
	穿套装({{"触发状态", 标志},
	        {"需要护甲名称", "甲"},
	        {"触发类型", "承伤概率增加最大生命"},
	        {"触发概率", 1},
	        {"触发数值", 5}});
	EXPECT_TRUE(状态.拥有状态("set_test"));
	挨打(10), 挨打(10);
	// Both hits raise the maximum by 5, but the current health doesn't grow with it: 1000 - 20
	// remain.
	EXPECT_EQ(属性.最大血量, 满血 + 10);
	EXPECT_EQ(属性.血量, 满血 - 20);

	穿套装({{"触发状态", 标志},
	        {"需要护甲名称", "甲"},
	        {"触发类型", "击杀概率增加防御"},
	        {"触发概率", 1},
	        {"触发数值", 2}});
	// Replacing the armour takes back the health that its predecessor had gathered.
	EXPECT_EQ(属性.最大血量, 满血);
	砍(放(80), 满血, 1), 砍(放(80), 满血, 2);
	EXPECT_EQ(属性.获取有效防御(), 4);
	状态.清除全部状态("checkpoint_restore");
	// Clearing removes the status although the set is still worn. This call puts it back.
	装备.重新挂载来源型状态();
	EXPECT_TRUE(状态.拥有状态("set_test"));

	穿套装({{"需要护甲名称", "甲"}, {"基础属性加成", Value::Dict{{"最大血量", 7}}}, {"防御倍率", 2}});
	// Base defence is 0, so doubling it changes nothing, and the 4 points from the kills went with
	// the previous piece. The flat 7 health needs no status.
	EXPECT_EQ(属性.获取有效防御(), 0);
	EXPECT_EQ(属性.最大血量, 满血 + 7);
}

// --- Weapons

TEST_F(佩戴战场, every_second_swing_of_the_thorn_axe_breaks_the_armour_of_the_first_whom_it_hurts) {
	穿上({"主武器/紫荆战斧"});
	auto 破甲 = [](敌人& 谁) {
		auto& 他的 = *谁.child<StatusController>("StatusController");
		// Removing tells whether the status was there, so each check also clears it for the next.
		return 他的.移除状态("armor_break_vulnerable");
	};
	// Two victims of swing 1 count as one swing. Neither the hit without damage nor the one
	// numbered 0 counts, so swing 3 is the second.
	砍(怪物, 10, 1), 砍(同伴, 10, 1);
	砍(怪物, 0, 2);
	砍(怪物, 10, 0);
	EXPECT_FALSE(破甲(怪物) || 破甲(同伴)) << "one swing so far";
	砍(同伴, 10, 3), 砍(怪物, 10, 3);
	EXPECT_TRUE(破甲(同伴));
	EXPECT_FALSE(破甲(怪物));
	砍(怪物, 10, 4);
	// Swing 4 counts as one, and 5 is the second, whose first victim dies. The break isn't passed
	// on to 同伴, and 6 starts the next pair.
	砍(怪物, 满血, 5), 砍(同伴, 10, 5), 砍(同伴, 10, 6);
	EXPECT_FALSE(破甲(同伴)) << "whoever dies of it takes it with him";
	// Without this change of weapon, swing 7 would complete the pair that 6 began.
	穿上({"主武器/木剑", "主武器/紫荆战斧"});
	砍(同伴, 10, 7);
	EXPECT_FALSE(破甲(同伴)) << "it counts anew";
}

TEST_F(佩戴战场, the_guards_spear_also_takes_a_share_of_its_targets_whole_health) {
	穿上({"主武器/卫兵长枪"});
	砍(怪物, 10, 1);
	EXPECT_EQ(新失血(怪物), 10 + 2);
	砍(怪物, 10, 2, [](Record& 攻击) { 攻击.set(攻击键::攻击类型, "技能"); });
	EXPECT_EQ(新失血(怪物), 10);
	// The hit itself leaves 1 health. The share of 2, which is 0.2 percent of 1000, kills.
	砍(怪物, 满血 - 1, 3);
	EXPECT_TRUE(怪物.已死亡());
	砍(同伴, 满血, 4);
	EXPECT_TRUE(同伴.已死亡());
}

TEST_F(佩戴战场, a_kill_may_fill_the_soul_axe) {
	穿上({"主武器/灵魂噬斧"});
	int 提示 = 0;
	装备.装备视觉触发.connect(怪物, [&](Id, const EquipmentResource&, Id 类型) { 提示 += 类型 == "击杀回精"; });
	auto 击杀后精力 = [&](double 之前, double 抽到) {
		属性.设置精力(之前);
		auto& 猎物 = 放(80);
		// Scripted only once the prey stands there, directly before the kill that uses the draw.
		tree.random().script({抽到});
		砍(猎物, 满血, 1);
		return 属性.精力;
	};
	EXPECT_EQ(击杀后精力(3, 0.26), 3);
	EXPECT_EQ(提示, 0);
	EXPECT_EQ(击杀后精力(3, 0.24), 4);
	EXPECT_EQ(提示, 1);
	EXPECT_EQ(击杀后精力(属性.最大精力, 0.24), 属性.最大精力);
	EXPECT_EQ(提示, 1);
}

TEST_F(佩戴战场, swift_weapons_shorten_the_wait_as_long_as_they_are_held) {
	auto& 游侠 = 放上英雄("ranger_1", 0);
	穿上({"远程武器/轻羽弓"}, &游侠);
	EXPECT_EQ(游侠.属性节点->获取攻击间隔倍率(), 0.85);
	穿上({"主武器/疾风之剑"});
	EXPECT_EQ(属性.获取攻击间隔倍率(), 0.88);
	穿上({"主武器/铁剑"});
	EXPECT_EQ(属性.获取攻击间隔倍率(), 1);
}

TEST_F(佩戴战场, bows_and_the_quiver_strengthen_the_shots_that_they_are_for) {
	auto& 游侠 = 放上英雄("ranger_1", 0);
	Record 箭 = 攻击("远程", 攻击来源::普攻), 技能箭 = 攻击("技能", 攻击来源::游侠技能),
	       核心箭 = 攻击("技能", 攻击来源::核心);
	for (auto 一支 : {&技能箭, &核心箭}) 一支->set(攻击键::游侠技能箭, true);
	Record 附带箭 = 技能箭;
	附带箭.set(攻击键::阻断被动触发, true);
	auto 伤害 = [&](敌人& 目标, const Record& 一支) { return 出手(游侠, 目标, 一支).get(攻击键::基础伤害); };
	auto 破甲 = [&](const Record& 一支) { return 出手(游侠, 怪物, 一支).get(攻击键::破甲率加成); };

	穿上({"远程武器/穿甲长弓"}, &游侠);
	EXPECT_DOUBLE_EQ(破甲(箭), 0.3);
	EXPECT_DOUBLE_EQ(破甲(技能箭), 0.3);
	EXPECT_EQ(破甲(核心箭) + 破甲(攻击("装备特技", {})), 0);

	穿上({"副武器/精制箭袋"}, &游侠);
	EXPECT_DOUBLE_EQ(伤害(怪物, 箭), 115);
	EXPECT_EQ(伤害(怪物, 技能箭), 100);
	// The quiver's 15 percent would otherwise mix with those of the next bow.
	游侠.child<EquipNode>("Equip_node")->设置装备资源("副武器", nullptr);

	穿上({"远程武器/猎魂长弓"}, &游侠);
	EXPECT_EQ(伤害(怪物, 箭), 100);
	RangerCombatController::查找(游侠)->施加猎物标记(怪物);
	EXPECT_DOUBLE_EQ(伤害(怪物, 箭), 115);
	EXPECT_DOUBLE_EQ(伤害(怪物, 技能箭), 115);
	// Three unchanged hits of 100: a core arrow and a passive-blocking one on the marked enemy,
	// and a plain one on an unmarked enemy.
	EXPECT_EQ(伤害(怪物, 核心箭) + 伤害(怪物, 附带箭) + 伤害(同伴, 箭), 300);

	auto 支付 = [&](double 精力) { return 游侠.尝试支付主动技能消耗(精力).实际精力消耗; };
	// Half a point is saved, but the price doesn't fall below 1: 1.2 costs 1, not 0.7. What costs
	// less than 1 anyway keeps its price.
	EXPECT_EQ(支付(4), 3.5);
	EXPECT_EQ(支付(1.2), 1);
	EXPECT_EQ(支付(0.5), 0.5);
}

// --- The necklace

TEST_F(佩戴战场, the_necklace_gives_back_what_a_deadly_skill_costs) {
	auto 技能 = tree.define<SkillData>({{"标识", "s"}, {"精力消耗表", Value::List{4}}});
	属性.最大精力 = 10;
	auto 击杀后精力 = [&](int 施法, double 之前 = 0) {
		属性.设置精力(之前);
		砍(放(80), 满血, 0, [&](Record& 攻击) {
			攻击.set(攻击键::技能数据, 技能.get());
			攻击.set(攻击键::施法编号, 施法);
		});
		return 属性.精力;
	};
	struct {
		int 等级;
		Id 重铸;
		double 返还;
	} 表[] = {{1, {}, 3.2}, {2, {}, 4}, {2, "necklace_surge", 6}, {2, "necklace_march", 7}};
	for (auto& 行 : 表) {
		// An own instance keeps the level and the reforging out of the shared resource that the
		// next row loads.
		auto 项链 = 物品("圣遗物/奇迹项链").as<RelicResource>()->创建独立实例();
		项链.edit().设置当前等级(行.等级);
		if (!行.重铸.empty()) ASSERT_TRUE(项链.edit().设置当前重铸标识(行.重铸));
		ASSERT_TRUE(装备.设置装备资源("圣遗物", 项链));
		// At full energy nothing can be given back, and that doesn't use up cast 1, so the next
		// kill with the same number still pays.
		EXPECT_EQ(击杀后精力(1, 10), 10);
		EXPECT_DOUBLE_EQ(击杀后精力(1), 行.返还) << "a cast that could give nothing yet";
		EXPECT_EQ(击杀后精力(1), 0) << "once for each cast";
		EXPECT_DOUBLE_EQ(击杀后精力(2), 行.返还);
		EXPECT_EQ(击杀后精力(0), 0);
	}
}

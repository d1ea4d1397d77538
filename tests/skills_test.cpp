/*
 * Exercises skills from their definition to their effect: how levels and branches are read, who is
 * hit, how a caster gains, saves and casts skills, and which offers follow at a new level. Most
 * cases define a small skill or load one of the warrior's own, give it to the hero's caster, and
 * then read reasons, levels and cool-downs back from the caster or its instances. Signals count
 * the casts that really took effect. The fixtures build on one another: one adds the skill
 * catalogue, and two more add the draft controller or an animation clip. Time passes only through
 * explicit steps.
 */
#include "code/技能系统/passive_skill_effect_data.h"
#include "code/技能系统/runtime/skill_draft_controller.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/skill_release_node.h"
#include "code/技能系统/runtime/被动运行时.h"
#include "code/技能系统/skill_charge_profile_data.h"
#include "code/技能系统/skill_dic.h"
#include "code/技能系统/target_rule_data.h"
#include "code/核心/hitstop_manager.h"
#include "tests/skills.h"

// --- Definitions

TEST(Skills, a_level_takes_what_it_does_not_change_from_the_skill) {
	TestTree tree;
	// The level entries are deliberately out of order. Level 2 has no entry and costs 3, as level
	// 1 does, rather than the 8 in second place of the cost table. Level 3 has an entry without a
	// cost, so it takes the last value of the table, 8.
	auto 技能 = tree.define<SkillData>(
	    {{"标识", "s"},
	     {"面向玩家描述", "基础"},
	     {"冷却时间", 6},
	     {"精力消耗表", L{5, 8}},
	     {"效果列表", L{D{}, D{}}},
	     {"默认最大等级", 5},
	     {"最大等级上限", 4},
	     {"等级配置",
	      L{D{{"等级", 3}, {"面向玩家描述覆盖", "第三级"}, {"冷却时间", 0}, {"效果列表", L{D{}}}, {"升级摘要", "更快"}},
	        D{{"等级", 1}, {"精力消耗", 3}}}}});
	// The upper limit wins over the default: of 5 and 4, the result is 4.
	EXPECT_EQ(技能->获取最大等级(), 4);
	struct {
		int 等级;
		double 冷却, 精力;
		std::size_t 效果数;
		const char* 描述;
	} const 各级[] = {{1, 6, 3, 2, "基础"}, {2, 6, 3, 2, "基础"}, {3, 0, 8, 1, "第三级"}, {9, 0, 8, 1, "第三级"}};
	// Level 3 shows that a cool-down of 0 counts as a real value and doesn't fall back to 6. Level
	// 9 is above the maximum and still gets the values of the highest entry.
	for (auto& 级 : 各级) {
		SCOPED_TRACE(级.等级);
		EXPECT_EQ(技能->获取冷却时间(级.等级), 级.冷却);
		EXPECT_EQ(技能->获取精力消耗(级.等级), 级.精力);
		EXPECT_EQ(技能->获取有效效果列表(级.等级).size(), 级.效果数);
		EXPECT_EQ(技能->获取面向玩家描述(级.等级), 级.描述);
	}
	// A level without a summary of its own shows its description instead. Level 4 therefore gives
	// the description that began at level 3, not that level's summary.
	EXPECT_EQ(技能->获取升级摘要(3), "更快");
	EXPECT_EQ(技能->获取升级摘要(2), "基础");
	EXPECT_EQ(技能->获取升级摘要(4), "第三级");
}

TEST(Skills, only_sound_branches_can_be_taken) {
	TestTree tree;
	auto 分支 = [](const char* 标识, const char* 结果, D 补充 = {}) {
		D 选项{{"来源技能标识", "s"}, {"分支标识", 标识}, {"结果技能", D{{"标识", 结果}, {"技能名称", 结果}}}};
		// The additions are set last, so they override the defaults above, for example the source
		// skill in branch f.
		for (auto& [键, 值] : 补充) 选项.set(键, 值);
		return Value(选项);
	};
	// Only a and h are valid. The second a repeats a branch, c repeats a result, d leads back to
	// the skill itself, e doesn't replace its source, f belongs to another skill and g asks for
	// level 4.
	auto 技能 = tree.define<SkillData>(
	    {{"标识", "s"},
	     {"进阶选项", L{分支("a", "s_a"), 分支("a", "s_b"), 分支("c", "s_a"), 分支("d", "s"),
	                    分支("e", "s_e", {{"替换来源技能", false}}), 分支("f", "s_f", {{"来源技能标识", "t"}}),
	                    分支("g", "s_g", {{"要求等级", 4}}), 分支("h", "裂地斩·回震")}}});
	auto 合法 = 技能->获取合法进阶选项();
	ASSERT_EQ(合法.size(), 2);
	EXPECT_EQ(合法[0]->分支标识, Id("a"));
	// The subtitle is the part of the name after the dot. The title checked below has no dot and
	// stays whole.
	EXPECT_EQ(合法[1]->获取分支副标题(), "回震");
	EXPECT_TRUE(技能->需要选择分支(2));
	EXPECT_FALSE(技能->需要选择分支(1));
	EXPECT_EQ(SkillOfferData::创建技能分支(合法[0]).显示标题, "s_a");
}

// --- The game's own skills

TEST(Skills, the_catalogue_knows_each_by_several_names) {
	TestTree tree;
	auto& 目录 = tree.add_scene<SkillDic>("SkillDic");
	auto 裂地斩 = 目录.获取技能("warrior_lie_di_zhan");
	ASSERT_TRUE(裂地斩);
	EXPECT_EQ(目录.获取技能("裂地斩"), 裂地斩);
	EXPECT_EQ(目录.获取技能("ground_slash"), 裂地斩);
	EXPECT_FALSE(目录.获取技能("没有"));
	EXPECT_FALSE(目录.获取技能("裂地斩_回震"));

	auto 回震 = 目录.获取可拥有技能("warrior_lie_di_zhan_aftershock");
	ASSERT_TRUE(回震);
	EXPECT_EQ(目录.获取技能进阶来源(*回震).source_skill, 裂地斩);
	// The three texts come from different places: the first from the source skill, the last from
	// the evolved one. Without an upgrade, as at level 1 below, the middle text is empty.
	auto 描述 = 目录.获取技能玩家描述阶段(回震, 3);
	EXPECT_EQ(描述.initial_description, 裂地斩->面向玩家描述);
	EXPECT_EQ(描述.upgrade_description, "伤害提高到6.5倍。");
	EXPECT_EQ(描述.evolution_description, 回震->面向玩家描述);
	EXPECT_EQ(目录.获取技能玩家描述阶段(裂地斩, 1).upgrade_description, "");
}

TEST(Skills, all_can_be_owned_charge_cores_and_evolve) {
	TestTree tree;
	auto& 目录 = tree.add_scene<SkillDic>("SkillDic");
	for (Id 路径 : tree.resources().paths_in("objects/技能")) {
		// The load gives null for a resource that isn't a skill, and the loop passes over it.
		auto 技能 = tree.resources().load<SkillData>(路径);
		// Nobody can learn the skills of relics.
		if (!技能 || 路径.text().starts_with("objects/技能/圣遗物/")) continue;
		SCOPED_TRACE(路径.str());
		EXPECT_TRUE(技能->图标 && !技能->标识.empty());
		EXPECT_EQ(目录.获取可拥有技能(技能->标识), 技能); // fails if the skill is missing in data/SkillDic.yaml
		if (技能->核心充能配置)
			EXPECT_EQ(技能->核心充能配置->校验配置(技能->是否主动技能()), std::vector<std::string>());
		// If the kind, slot or level of an evolution is wrong, the player can never choose it.
		EXPECT_EQ(技能->进阶选项.size(), 技能->获取合法进阶选项().size());
		for (auto& 选项 : 技能->进阶选项) {
			EXPECT_EQ(选项->结果技能->技能类型, 技能->技能类型);
			EXPECT_EQ(选项->结果技能->占用技能槽, 技能->占用技能槽);
			// An evolved skill starts at level 3, so its maximum must not be lower.
			EXPECT_GE(选项->结果技能->获取最大等级(), 3);
		}
	}
}

// --- Targets

class 技能战场 : public 效果战场 {
protected:
	技能战场() { tree.add_scene("SkillDic"); }
	Res<SkillData> 技能(const char* 标识, D 补充 = {}) {
		补充.set("标识", 标识);
		补充.set("技能名称", 标识);
		return tree.define<SkillData>(std::move(补充));
	}
	Res<SkillData> 数据(const char* 名称) {
		return tree.resources().load<SkillData>(Id("objects/技能/战士/" + std::string(名称)));
	}
};

// The hero stands at 0 and looks to the right, so only the enemy at -50 is behind him. The default
// range takes in x = 100 but not 130, which is why some rows set 200.
TEST_F(技能战场, a_rule_finds_whom_it_says) {
	auto 放 = [&](double x, double 血量) {
		return &放上敌人<敌人>(x, [=](auto& 新的) { 新的.template child<Stats>("Stats")->血量 = 血量; });
	};
	auto 后 = 放(-50, 90), 近 = 放(60, 20), 中 = 放(100, 100), 远 = 放(130, 5);
	// A preferred group outranks the other conditions: this enemy is chosen with 100 health
	// although another has 5, and it passes the limit of half health.
	中->join_group("boss");
	struct {
		D 规则;
		std::vector<战斗者*> 目标;
	} const 各条[] = {
	    {{{"目标类型", "最近敌人"}}, {后}},
	    {{{"目标类型", "前方最近敌人"}}, {近}},
	    {{{"目标类型", "前方区域"}}, {近, 中}},
	    {{{"目标类型", "前方区域"}, {"范围", 200}, {"最大目标数", 2}}, {近, 中}},
	    {{{"目标类型", "自身周围区域"}, {"最高生命比例", 0.5}}, {近}},
	    {{{"目标类型", "自身周围区域"}, {"最高生命比例", 0.5}, {"优先目标组列表", L{"boss"}}}, {近, 中}},
	    {{{"目标类型", "最低生命敌人"}, {"范围", 200}}, {远}},
	    {{{"目标类型", "最低生命敌人"}, {"范围", 200}, {"优先目标组列表", L{"boss"}}}, {中}},
	    {{{"目标类型", "自身"}}, {&英雄}},
	};
	for (auto& 条 : 各条) {
		// The rows have no names, so a failure is reported with the index of its row.
		SCOPED_TRACE(std::to_string(&条 - 各条));
		EXPECT_EQ(tree.define<TargetRuleData>(条.规则)->find_targets(英雄), 条.目标);
	}
	// With no health left, the enemy at 60 is passed over and the next one in front, at 100, is
	// found.
	近->属性节点->设置血量(0);
	EXPECT_EQ(tree.define<TargetRuleData>({{"目标类型", "前方最近敌人"}})->find_target(英雄), 中);
}

// --- Owning skills

TEST_F(技能战场, skills_are_learnt_raised_and_evolved) {
	auto 裂地斩 = 数据("裂地斩");
	EXPECT_EQ(释放器.尝试获得技能(裂地斩).reason, Id("added"));
	EXPECT_EQ(释放器.尝试获得技能(裂地斩).reason, Id("duplicate"));
	EXPECT_TRUE(释放器.尝试获得技能(数据("战吼")));
	// The two active skills fill both slots. A third is not simply refused: the result also asks
	// for an exchange.
	auto 满了 = 释放器.尝试应用技能选择(SkillOfferData::创建新技能(数据("旋风斩")));
	EXPECT_EQ(满了.reason, Id("full"));
	EXPECT_TRUE(满了.requires_exchange);
	EXPECT_TRUE(释放器.尝试获得技能(数据("嗜血术"))); // accepted, because a passive skill takes no slot

	auto 分支 = 裂地斩->获取合法进阶选项()[0];
	// The branch needs level 2. Once the skill is there, a plain upgrade is refused, because the
	// only way on is to evolve.
	EXPECT_EQ(释放器.尝试应用技能进阶(裂地斩->标识, 分支).reason, Id("invalid_source_level"));
	EXPECT_EQ(释放器.尝试升级技能(裂地斩->标识).new_level, 2);
	EXPECT_EQ(释放器.尝试升级技能(裂地斩->标识).reason, Id("requires_evolution"));
	// Set before the evolution to show that the cool-down carries over. Otherwise evolving would
	// be a way to make a skill ready at once.
	释放器.设置技能冷却(0, 5);
	auto 进阶 = 释放器.尝试应用技能进阶(裂地斩->标识, 分支);
	EXPECT_EQ(进阶.reason, Id("evolved"));
	EXPECT_EQ(进阶.slot_index, 0);
	EXPECT_EQ(释放器.获取技能等级(分支->结果技能->标识), 3);
	// Level 0 means that the skill isn't owned.
	EXPECT_EQ(释放器.获取技能等级(裂地斩->标识), 0);
	EXPECT_EQ(释放器.获取技能实例(0)->cooldown_left, 5);

	EXPECT_FALSE(释放器.替换技能(2, 数据("旋风斩"))); // slot 2 is a passive skill, which an active one can't replace
	EXPECT_TRUE(释放器.替换技能(0, 数据("旋风斩")));
	// An exchanged skill starts again at level 1, whatever was in the slot before.
	EXPECT_EQ(释放器.获取技能等级("warrior_xuan_feng_zhan"), 1);
}

TEST_F(技能战场, a_checkpoint_puts_skills_back_and_refuses_damaged_ones) {
	释放器.添加技能(数据("裂地斩"), 2);
	释放器.添加技能(数据("嗜血术"));
	释放器.设置技能冷却(0, 3);
	Value 快照 = 释放器.导出本局存档();
	// The list is emptied first, so that the skills found afterwards can only come from the
	// snapshot.
	释放器.设置技能列表({});
	ASSERT_TRUE(释放器.导入本局存档(快照));
	EXPECT_EQ(释放器.获取技能等级("warrior_lie_di_zhan"), 2);
	EXPECT_EQ(释放器.获取技能实例(0)->cooldown_left, 3);

	EXPECT_TRUE(释放器.验证本局存档({})); // a save from an old version that had no skills
	// The level is a Value, not an int, so that a row can also hold text in its place.
	auto 槽 = [](const char* 标识, Value 等级 = 1) { return Value(D{{"skill_id", 标识}, {"level", 等级}}); };
	struct {
		Value 槽列表;
		Id 原因;
	} const 坏的[] = {
	    {"裂地斩", "invalid_skill_slots"},
	    {L{5}, "invalid_skill_entry"},
	    {L{槽("没有")}, "missing_skill_resource"},
	    {L{槽("objects/技能/战士/裂地斩")}, "missing_skill_resource"},
	    {L{槽("warrior_zhan_hou"), 槽("warrior_zhan_hou")}, "duplicate_skill"},
	    {L{槽("warrior_zhan_hou", 4)}, "invalid_skill_level"},
	    {L{槽("warrior_zhan_hou", "二")}, "invalid_skill_level"},
	    {L{槽("warrior_zhan_hou"), 槽("warrior_lie_di_zhan"), 槽("warrior_hui_fu_shu")}, "too_many_occupied_skills"},
	};
	for (auto& 项 : 坏的) {
		EXPECT_EQ(释放器.导入本局存档(D{{"slots", 项.槽列表}}).reason, 项.原因);
		// A refused import must leave the present skills alone, so the two restored above are
		// still there after each row.
		EXPECT_EQ(释放器.skill_instances().size(), 2);
	}
}

// --- Casting

TEST_F(技能战场, a_cast_costs_energy_and_time) {
	释放器.添加技能(技能("s", {{"精力消耗表", L{4}}, {"冷却时间", 2}}));
	Id 拒绝;
	释放器.skill_failed.connect(英雄, [&](auto&, Id 原因) { 拒绝 = 原因; });
	int 次数 = 0;
	释放器.skill_cast.connect(英雄, [&](auto&, auto& context) {
		次数++;
		EXPECT_EQ(context.effect_data.actual_energy_cost, 4);
	});
	属性.设置精力(5);
	EXPECT_TRUE(释放器.cast_skill(0));
	EXPECT_EQ(属性.精力, 1);
	// Both reasons apply here, with 1 energy left of the 4 needed, but the cool-down is reported
	// first. After 2.1 seconds only the lack of energy remains.
	EXPECT_FALSE(释放器.cast_skill(0));
	EXPECT_EQ(拒绝, Id("cooldown"));
	tree.step(2.1);
	EXPECT_FALSE(释放器.cast_skill(0));
	EXPECT_EQ(拒绝, Id("not_enough_energy"));
	属性.设置精力(5);
	英雄.设置控制状态来源("stunned", true);
	EXPECT_FALSE(释放器.cast_skill(0));
	EXPECT_EQ(拒绝, Id("controlled"));
	// Refused casts don't send the signal, so only the first one is counted.
	EXPECT_EQ(次数, 1);
}

// The last kill of a cast may bring a new level. The player may then choose a new skill before the cast has ended.
TEST_F(技能战场, a_cast_may_end_with_another_skill_in_its_slot) {
	auto 新的 = 技能("t");
	释放器.添加技能(技能("s"));
	释放器.skill_cast.connect_once(英雄, [&](auto&, auto&) { 释放器.替换技能(0, 新的); });
	EXPECT_TRUE(释放器.cast_skill(0));
	// The cast began with the old skill, so its cool-down must not fall on the new one.
	EXPECT_TRUE(释放器.获取技能实例(0)->can_cast());
	// Now the slot itself disappears during the cast, so the caster must not rely on finding the
	// instance there afterwards.
	释放器.skill_cast.connect_once(英雄, [&](auto&, auto&) { 释放器.设置技能列表({}); });
	EXPECT_TRUE(释放器.cast_skill(0));
	EXPECT_TRUE(释放器.缩短施法冷却(2, 0.5));
}

namespace {
// Records its calls.
class NotingPassiveEffectData : public PassiveSkillEffectData {
public:
	// Static because the caster creates the runtime objects and the test has no access to them. A
	// test must clear it before use.
	static inline std::string 经过;
	std::unique_ptr<被动运行时> 创建运行时() const override;
	FIELDS(NotingPassiveEffectData, PassiveSkillEffectData)
};
DEFINE_FIELDS(NotingPassiveEffectData)

class 记录被动 : public 被动<NotingPassiveEffectData> {
	void on_attach() override { NotingPassiveEffectData::经过 += "+"; }
	void on_detach() override { NotingPassiveEffectData::经过 += "-"; }
	void on_skill_cast(const SkillData&, const SkillContext&) override { NotingPassiveEffectData::经过 += "c"; }
	void modify_outgoing_attack_data(战斗者&, Record& 攻击数据) override {
		// Makes the level visible in the damage: a blow of 10 stays 10 at level 1 and becomes 20
		// at level 2.
		攻击数据.set(攻击键::基础伤害, 攻击数据.get(攻击键::基础伤害) * 技能等级());
	}
	void on_direct_hit(战斗者&, const Record&, const HitResult&) override {
		NotingPassiveEffectData::经过 += std::to_string(++_命中次数);
	}
	// Belongs to the runtime object, so it would start again at 1 if an upgrade created a new
	// object.
	int _命中次数 = 0;
};
std::unique_ptr<被动运行时> NotingPassiveEffectData::创建运行时() const { return std::make_unique<记录被动>(); }
}

TEST_F(技能战场, a_passive_works_as_long_as_its_skill_is_owned) {
	auto& 经过 = NotingPassiveEffectData::经过 = "";
	释放器.添加技能(技能("p", {{"占用技能槽", false}, {"被动效果列表", L{D{{"类", "NotingPassiveEffectData"}}}}}));
	auto& 对手 = 放上敌人(60);
	auto 打一下 = [&] {
		return 打(对手, 10,
		          [&](Record& 攻击) {
			          // The blow must name the hero as its attacker, or his passive skill would
			          // have no part in it.
			          攻击.set(攻击键::攻击者, 英雄);
			          攻击.set(攻击键::攻击者属性, 英雄.属性节点);
		          })
		    .最终伤害;
	};
	EXPECT_EQ(打一下(), 10);
	释放器.尝试升级技能("p"); // a skill's new level keeps the counter of its effect
	EXPECT_EQ(打一下(), 20);
	释放器.cast_skill(0);
	释放器.设置事件暂停(true);
	// During the pause the passive neither doubles the damage nor notes the hit, so no 3 appears
	// in the record below.
	EXPECT_EQ(打一下(), 10);
	释放器.设置事件暂停(false);
	释放器.设置技能列表({});
	// Reads as attached, first hit, second hit, cast, detached. A runtime replaced by the upgrade
	// would have added another minus and plus in between.
	EXPECT_EQ(经过, "+12c-");
}

// --- Offers at a new level

class 抽技能 : public 技能战场 {
protected:
	抽技能() : 抽取(*英雄.child<SkillDraftController>("SkillDraftController")) {
		抽取.技能池 = tree.resources().load<SkillPoolData>("objects/技能/技能池/战士");
	}
	SkillDraftController& 抽取;
};

TEST_F(抽技能, offers_follow_from_what_he_owns) {
	auto 第一次 = 抽取.生成升级候选();
	ASSERT_EQ(第一次.size(), 3);
	EXPECT_FALSE(第一次[0].技能数据->是否被动类() || 第一次[1].技能数据->是否被动类());
	EXPECT_TRUE(第一次[2].技能数据->是否被动类());
	// Offers passed in are excluded from the new draw, so a redraw shows none of them again.
	for (auto& 换过 : 抽取.生成升级候选(第一次)) EXPECT_EQ(std::ranges::count(第一次, 换过), 0);

	for (const char* 名称 : {"裂地斩", "战吼", "嗜血术", "狂战术", "御法者"}) 释放器.添加技能(数据(名称));
	// The draw is random, so it is repeated to make a wrong offer likely to show up.
	for (int i = 0; i < 20; i++)
		for (auto& 选项 : 抽取.生成升级候选()) EXPECT_EQ(选项.选项类型, OfferType::技能升级);

	// At level 2, the next choice is a branch of the skill. A skill that has evolved isn't offered as a new skill.
	释放器.设置技能列表(std::vector{数据("裂地斩")});
	释放器.尝试升级技能("warrior_lie_di_zhan");
	// Choosing the entry doesn't evolve the skill yet. It returns the branches, and applying one
	// of those completes the choice.
	auto 进阶 = 抽取.应用选择(SkillOfferData::创建技能进阶入口(数据("裂地斩"), 2));
	EXPECT_EQ(进阶.reason, Id("requires_branch_selection"));
	ASSERT_EQ(进阶.branch_offers.size(), 2);
	EXPECT_EQ(进阶.branch_offers[0].显示标题, "回震");
	EXPECT_TRUE(抽取.应用选择(进阶.branch_offers[0]));
	for (int i = 0; i < 50; i++)
		for (auto& 选项 : 抽取.生成升级候选()) EXPECT_NE(选项.目标技能标识, Id("warrior_lie_di_zhan"));
}

TEST_F(抽技能, a_full_slot_is_exchanged) {
	// Level 2 makes it visible that the newcomer doesn't inherit the level of the skill it
	// replaces.
	for (const char* 名称 : {"裂地斩", "战吼"}) 释放器.添加技能(数据(名称), 2);
	auto 选项 = SkillOfferData::创建新技能(数据("旋风斩"));
	EXPECT_TRUE(抽取.应用选择(选项).requires_exchange);
	EXPECT_FALSE(抽取.应用替换选择(选项, 7));
	EXPECT_TRUE(抽取.应用替换选择(选项, 1));
	EXPECT_EQ(释放器.获取技能实例(1)->data, 数据("旋风斩"));
	EXPECT_EQ(释放器.获取技能实例(1)->技能等级, 1);
}

TEST_F(抽技能, rules_change_the_weights_in_their_order) {
	// Returns the titles seen in five draws. The first entry has a base weight of 0, so it appears
	// only if a rule raises its weight.
	auto 抽到 = [&](L 规则) {
		抽取.技能池 =
		    tree.define<SkillPoolData>({{"抽取数量", 3},
		                                {"条目列表", L{D{{"技能数据", "objects/技能/战士/裂地斩"}, {"基础权重", 0}},
		                                               D{{"技能数据", "objects/技能/战士/嗜血术"}}}},
		                                {"权重规则", std::move(规则)}});
		std::set<std::string> 名称;
		for (int i = 0; i < 5; i++)
			for (auto& 选项 : 抽取.生成升级候选()) 名称.insert(选项.显示标题);
		return 名称;
	};
	using 名称表 = std::set<std::string>;
	EXPECT_EQ(抽到({}), 名称表({"嗜血术"}));
	// The first change makes the weight negative, but only the final weight counts.
	EXPECT_EQ(抽到({D{{"额外权重", -5}}, D{{"额外权重", 10}}}), 名称表({"嗜血术", "裂地斩"}));
	EXPECT_EQ(抽到({D{{"权重倍率", 0}}}), 名称表());
	// Both entries would be new skills, so a rule for upgrades leaves their weights as they were.
	EXPECT_EQ(抽到({D{{"目标选项类型", "技能升级"}, {"权重倍率", 0}}}), 名称表({"嗜血术"}));
}

// --- Cool-downs

TEST(SkillCooldown, can_be_changed_by_its_own_cast_alone) {
	TestTree tree;
	SkillInstance 实例(tree.define<SkillData>({{"标识", "s"}, {"冷却时间", 8}}));
	// Cast 7 starts with half of 8 seconds, so the total is 4. After 3 seconds, 1 is left.
	实例.start_cooldown(7, 0.5);
	// This function can only make the cool-down shorter. The factor is already 0.5, so 0.75 is refused.
	EXPECT_FALSE(实例.应用本次冷却总时长倍率(7, 0.75));
	实例.update(3);
	EXPECT_FALSE(实例.设置本次冷却总时长倍率(6, 0.75));
	// The new total is 0.75 * 8 = 6. The 3 seconds already passed still count, which leaves 3. The
	// call before it names cast 6 and is refused.
	EXPECT_TRUE(实例.设置本次冷却总时长倍率(7, 0.75));
	EXPECT_EQ(实例.cooldown_left, 3);
	实例.update(99);
	EXPECT_TRUE(实例.can_cast());
	// The elapsed time stops at the total of 6, although 99 seconds were passed in.
	EXPECT_EQ(实例.本次冷却已过去, 6);
	实例.设置当前冷却(5);
	// Setting a cool-down directly separates it from cast 7, which can no longer change it.
	EXPECT_FALSE(实例.设置本次冷却总时长倍率(7, 2));
}

// --- Hit-stop

TEST(Hitstop, lasts_its_real_time_and_leaves_the_speed_alone) {
	TestTree tree;
	auto& 停顿 = tree.root().make_child<HitstopManager>("HitstopManager");
	auto 经过 = [&](double 秒数) {
		double 之前 = tree.game_time();
		tree.step(秒数);
		return tree.game_time() - 之前;
	};
	tree.set_speed(1.5);
	停顿.start_hitstop(0.2);
	// A shorter hit-stop must not cut a longer one short. If it did, about 0.05 seconds at speed
	// 1.5 would pass below, 0.075 of game time, which is over the limit.
	停顿.start_hitstop(0.1);
	EXPECT_LT(经过(0.15), 0.06); // a little game time still passes, because the hit-stop begins a moment after the blow
	tree.set_speed(2);           // the player changes the speed during the hit-stop
	tree.step(0.1);
	// Half a second at the new speed gives 1 second of game time. Restoring the speed from before
	// the hit-stop would give only 0.75.
	EXPECT_NEAR(经过(0.5), 1, 0.02);

	// Hit-stop doesn't hold up timers of the interface, such as that of a window which the last blow has opened.
	auto& 窗口 = tree.root().make_child<Timer>("窗口");
	窗口.once = true;
	窗口.set_pause_mode(PauseMode::AlwaysRuns);
	停顿.start_hitstop(0.1);
	tree.step(0.05);
	tree.hold_pause(窗口);
	窗口.start(1);
	// At speed 2 this is up to 1.4 seconds for the timer, enough for its 1 second even though the
	// tree is paused.
	tree.step(0.7);
	EXPECT_FALSE(窗口.running());
}

// --- Clips

class 技能动画 : public 技能战场 {
protected:
	技能动画() {
		释放器.优先使用武器技能动画 = true;
		播放器 = 英雄.child<AnimationPlayer>("通用近战技能动画");
		AnimationClip& 片段 = 播放器->edit("s");
		片段.length = 0.5;
		// The cast takes effect through this call, 0.3 seconds into a clip of 0.5. The clip bears
		// the identifier of the skill.
		片段.calls.push_back({0.3, "技能释放节点", "take_effect", {}});
		// Without a cool-down, only the running clip can be the reason for refusing a second cast.
		释放器.添加技能(技能("s", {{"冷却时间", 0}}));
		释放器.skill_cast.connect(英雄, [this](auto&, auto&) { 次数++; });
	}
	AnimationPlayer* 播放器;
	int 次数 = 0;
};

TEST_F(技能动画, a_cast_strikes_at_its_moment) {
	EXPECT_TRUE(释放器.cast_skill(0));
	EXPECT_FALSE(释放器.cast_skill(0)); // refused while the clip of the first cast is playing
	tree.step(0.25);
	EXPECT_EQ(次数, 0);
	tree.step(0.1);
	EXPECT_EQ(次数, 1);
	// The effect has happened at 0.35 seconds, but the action lasts until the clip ends at 0.5.
	EXPECT_TRUE(释放器.是否处于武器技能动作中());
	tree.step(0.2);
	EXPECT_FALSE(释放器.是否处于武器技能动作中());
	EXPECT_TRUE(释放器.cast_skill(0));
}

TEST_F(技能动画, what_breaks_it_off_decides_whether_it_still_takes_effect) {
	struct {
		const char* 经过;
		std::function<void()> 打断;
		int 次数;
	} const 各种[] = {
	    {"another clip", [&] { 播放器->stop(); }, 1},
	    {"a stun", [&] { 释放器.设置施法锁定来源("stunned", true); }, 0},
	    {"an event", [&] { 释放器.设置事件暂停(true); }, 0},
	    {"an exchange",
	     [&] {
		     // This row must stay last, because slot 0 then holds a skill for which no clip was
		     // made.
		     释放器.替换技能(0, 技能("t", {{"冷却时间", 0}}));
	     },
	     0},
	};
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(一种.经过);
		次数 = 0;
		ASSERT_TRUE(释放器.cast_skill(0));
		// Breaks the cast off at 0.1 seconds, well before its effect is due at 0.3.
		tree.step(0.1);
		一种.打断();
		tree.step(0.5);
		// Both locks are lifted in all rows and time runs on, to show that a cancelled cast
		// doesn't take effect late.
		释放器.设置施法锁定来源("stunned", false);
		释放器.设置事件暂停(false);
		tree.step(0.5);
		EXPECT_EQ(次数, 一种.次数);
		EXPECT_FALSE(播放器->playing());
		EXPECT_FALSE(释放器.是否处于武器技能动作中());
	}
}

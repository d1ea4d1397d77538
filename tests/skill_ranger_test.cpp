/*
 * Checks the ranger's mark on her prey, her target rules, the flight of her arrows and her
 * passives. 猎场 keeps her at x = 0 without automatic shots, so a test decides when she attacks: 普攻
 * deals a blow directly, while 射 goes through a real cast and lets arrows fly. Arrows take time to
 * leave and to arrive, so the tree has to be stepped between a cast and the check of its damage.
 * 猎手 holds the mark, and the events sent to 进程 begin and end a fight, which clears marks and
 * arrows.
 */
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/ranger_skill_arrow.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/target_rule_data.h"
#include "code/武器/基础远程武器节点.h"
#include "tests/partners.h"
#include "tests/skills.h"

namespace {
// The ranger stands at x = 0 with her bow and shoots only when a test tells her to.
class 猎场 : public 战场 {
protected:
	猎场() {
		tree.root().make_child<投射物池>("投射物池");
		游侠.set_position({0, -0.05});
		游侠.set_scale({3, 3});
		站定(游侠);
		游侠.first<基础远程武器节点>()->设置自动攻击启用(false);
		tree.step(0.05);
	}
	// Stops the hero's own behaviour and movement, so that positions stay as a test sets them.
	static void 站定(主角色& 谁) {
		谁.child("StateMachine")->set_fixed_enabled(false);
		谁.移动节点->set_fixed_enabled(false);
	}
	敌人& 放上猎物(double x, double 血量 = 10000) {
		return 放上敌人<敌人>(x, [=](敌人& 新的) {
			新的.set_position({x, -0.05});
			新的.child<HurtBox>("HurtBox")->set_position({0, -20});
			auto& 属性 = *新的.child<Stats>("Stats");
			属性.最大血量 = 属性.血量 = 血量;
			新的.make_child<StatusController>("StatusController");
			新的.child("Basic_move_node")->set_fixed_enabled(false);
			新的.join_group(分组::敌人);
		});
	}

	// Deals a normal attack by the ranger, or by `谁`. Returns the damage.
	double 普攻(战斗者& 目标, int 编号 = 0, const std::function<void(Record&)>& 补充 = {}, 主角色* 谁 = nullptr) {
		auto& 攻击者 = 谁 ? *谁 : 游侠;
		return 打(目标, 100,
		          [&](Record& 攻击) {
			          攻击.set(攻击键::攻击者, 攻击者);
			          攻击.set(攻击键::攻击者属性, 攻击者.属性节点);
			          攻击.set(攻击键::攻击类型, "远程");
			          攻击.set(攻击键::来源系统, 攻击来源::普攻);
			          // A 编号 of 0 draws the next number. Equal numbers make several hits count as
			          // one arrow.
			          攻击.set(攻击键::普通攻击编号, 编号 ? 编号 : ++_编号);
			          if (补充) 补充(攻击);
		          })
		    .最终伤害;
	}
	void 标记(战斗者& 目标) {
		猎手.施加猎物标记(目标);
		ASSERT_EQ(猎手.获取有效标记目标(), &目标);
	}
	// Teaches the ranger this skill.
	Res<SkillData> 学会(const char* 名称, int 等级 = 1) {
		auto 技能 = tree.resources().load<SkillData>(Id("objects/技能/游侠/" + std::string(名称)));
		释放器.添加技能(技能, 等级);
		return 技能;
	}
	// Casts a skill that shoots arrows. `规则` chooses the targets, and `箭` sets the arrows' fields.
	void 射(D 规则, D 箭, L 命中后 = {}) {
		箭.set("类", "RangerArrowEffectData");
		箭.set("箭队列场景", "objects/weapon_add_item/游侠箭队列");
		箭.set("箭场景", "objects/weapon_add_item/游侠技能箭");
		箭.set("命中伤害", D{{"类", "RangerArrowDamageEffectData"}, {"真实伤害", true}});
		箭.set("命中后效果", 命中后);
		规则.set("范围", 500);
		规则.set("垂直范围", 0);
		auto 技能 = tree.define<SkillData>(
		    {{"标识", "射"}, {"冷却时间", 0}, {"精力消耗表", L{0}}, {"目标规则", 规则}, {"效果列表", L{箭}}});
		// Replaces the skill of the previous call, so that repeated casts share one slot, and adds
		// it when there is none yet.
		if (!释放器.替换技能(释放器.获取技能数据槽索引("射"), 技能)) 释放器.添加技能(技能);
		ASSERT_TRUE(释放器.cast_skill(释放器.获取技能数据槽索引("射")));
	}
	void 步进(int 步数) { tree.step(步数 * Tree::fixed_step); }
	std::vector<RangerSkillArrow*> 空中的箭() {
		std::vector<RangerSkillArrow*> 全部;
		tree.root().each([&](Node& 节点) {
			if (auto 箭 = dynamic_cast<RangerSkillArrow*>(&节点)) 全部.push_back(箭);
		});
		return 全部;
	}

	// The order of these members matters: 释放器 and 猎手 are looked up in 游侠 and must be initialized
	// after her.
	交战进程& 进程 = tree.root().make_child<交战进程>("进程");
	主角色& 游侠 = tree.add_scene<主角色>("objects/角色/ranger_1");
	SkillCaster& 释放器 = *游侠.child<SkillCaster>("SkillCaster");
	RangerCombatController& 猎手 = *RangerCombatController::查找(游侠);

private:
	int _编号 = 0;
};
}

// --- The marked prey

TEST_F(猎场, three_normal_hits_in_a_row_mark_the_prey) {
	auto &甲 = 放上猎物(100), &乙 = 放上猎物(200);
	普攻(甲, 1);
	普攻(甲, 1); // two hits of the same arrow count as one
	普攻(甲);
	普攻(甲, 0, [](Record& 攻击) { 攻击.set(攻击键::阻断被动触发, true); });
	EXPECT_EQ(猎手.获取有效标记目标(), nullptr);
	// A hit on somebody else starts the count anew, so the next two hits on 甲 aren't enough and
	// the third one marks him.
	普攻(乙);
	普攻(甲);
	普攻(甲);
	EXPECT_EQ(猎手.获取有效标记目标(), nullptr);
	普攻(甲);
	EXPECT_EQ(猎手.获取有效标记目标(), &甲);

	// Her normal attacks deal more damage to the marked enemy than to others. Hits of her core don't.
	EXPECT_DOUBLE_EQ(普攻(甲), 115);
	EXPECT_DOUBLE_EQ(普攻(乙), 100);
	EXPECT_DOUBLE_EQ(普攻(甲, 0, [](Record& 攻击) { 攻击.set(攻击键::来源系统, 攻击来源::核心); }), 100);
}

TEST_F(猎场, a_mark_lasts_for_a_while_and_there_is_only_one) {
	auto &甲 = 放上猎物(100), &乙 = 放上猎物(200);
	auto 图形 = [](Node& 谁) { return 谁.first("图标") != nullptr; };
	标记(甲);
	tree.step(5);
	// This hit renews the mark. The 5 s after it count, the 5 s of the pause don't, and another
	// 1.1 s go past its end.
	普攻(甲);
	tree.step(5);
	释放器.设置技能暂停来源("t", true);
	tree.step(5);
	释放器.设置技能暂停来源("t", false);
	EXPECT_TRUE(图形(甲));
	tree.step(1.1);
	EXPECT_EQ(猎手.获取有效标记目标(), nullptr);
	EXPECT_FALSE(图形(甲));

	标记(甲);
	标记(乙);
	tree.step(0.1);
	EXPECT_FALSE(图形(甲));
	EXPECT_TRUE(图形(乙));
	乙.属性节点->设置血量(0);
	EXPECT_EQ(猎手.获取有效标记目标(), nullptr);

	标记(甲);
	进程.事件完成(EncounterEventResource());
	EXPECT_EQ(猎手.获取有效标记目标(), nullptr);

	标记(甲);
	游侠.属性节点->设置等待休息站复活(true); // she has fallen, but the warrior fights on
	EXPECT_EQ(猎手.获取有效标记目标(), nullptr);
}

// --- The ranger's targets

TEST_F(猎场, each_rule_chooses_its_own) {
	auto& 战士 = 放上英雄("warrior_1", 250);
	auto &近 = 放上猎物(-60), &厚 = 放上猎物(180, 20000), &中 = 放上猎物(260), &旁 = 放上猎物(290),
	     &远 = 放上猎物(900, 50000);
	战士.child("StateMachine")->set_fixed_enabled(false);
	auto 目标 = [&](const char* 规则, D 补充 = {}) {
		补充.set("类", 规则);
		补充.set("范围", 420);
		return tree.define<TargetRuleData>(补充)->find_targets(游侠);
	};
	using 名单 = std::vector<战斗者*>;
	// Within 420 the aimed rule takes 厚, who has the most health, and the rapid one the nearest
	// enemy. Cover takes 中, who is nearest to the warrior at 250.
	EXPECT_EQ(目标("RangerAimedTargetRule"), 名单{&厚});
	EXPECT_EQ(目标("RangerRapidTargetRule"), 名单{&近});
	EXPECT_EQ(目标("RangerPierceTargetRule"), 名单{&近});
	EXPECT_EQ(目标("RangerCoverTargetRule"), 名单{&中});
	// 厚 is 80 away from 中, which is too far by default. With a 中心邻近范围 of 100 he would be near
	// enough, but 旁 is only 30 away and comes first, and the limit is 2.
	EXPECT_EQ(目标("RangerCoverTargetRule", {{"最大目标数", 3}}), (名单{&中, &旁}));
	EXPECT_EQ(目标("RangerCoverTargetRule", {{"最大目标数", 2}, {"中心邻近范围", 100}}), (名单{&中, &旁}));

	标记(旁);
	EXPECT_EQ(目标("RangerAimedTargetRule"), 名单{&旁});
	EXPECT_EQ(目标("RangerRapidTargetRule"), 名单{&旁});
	标记(远); // marked, but out of reach
	EXPECT_EQ(目标("RangerAimedTargetRule"), 名单{&厚});
	for (auto 谁 : {&近, &厚, &中, &旁}) 谁->属性节点->设置血量(0);
	// The piercing rule still finds 远 at 900, beyond the 范围 of 420. The aimed rule doesn't, though
	// he is marked.
	EXPECT_EQ(目标("RangerPierceTargetRule"), 名单{&远});
	EXPECT_EQ(目标("RangerAimedTargetRule"), 名单());
}

// --- Arrows

TEST_F(猎场, arrows_leave_one_by_one_with_the_damage_of_the_bow_at_the_cast) {
	auto& 靶 = 放上猎物(200);
	std::vector<std::string> 箭段;
	猎手.箭段命中.connect(游侠, [&](int, int 段号, 战斗者*, const HitResult& 结果) {
		箭段.push_back(std::to_string(段号) + ":" + std::to_string(int(结果.最终伤害)));
	});
	射({{"类", "RangerRapidTargetRule"}}, {{"箭数", 3}, {"箭间隔", 0.3}, {"伤害倍率", 2}});
	// The bow is changed after the cast, so this must not show: three arrows of 12 times 2 give
	// 72.
	游侠.first<::武器>()->基础伤害 = 500;
	auto 箭 = 空中的箭();
	ASSERT_EQ(箭.size(), 1);
	EXPECT_EQ(箭[0]->scale(), Vec2(3, 3));
	// 0.3 s are 18 steps. The first arrow left within the cast itself, so the second one comes in
	// step 18 and not before.
	步进(17);
	EXPECT_EQ(空中的箭().size(), 1);
	步进(1);
	EXPECT_EQ(空中的箭().size(), 2);
	tree.step(1);
	EXPECT_EQ(箭段, (std::vector<std::string>{"1:24", "2:24", "3:24"}));
	EXPECT_EQ(失血(靶), 72);
	EXPECT_EQ(猎手.获取有效标记目标(), nullptr); // no enemy is marked, because hits of skills don't count
}

TEST_F(猎场, what_stops_her_keeps_the_other_arrows_back) {
	放上猎物(400);
	const D 规则{{"类", "RangerRapidTargetRule"}}, 箭{{"箭数", 5}, {"箭间隔", 0.1}};
	struct {
		std::function<void()> 打断;
		std::size_t 还在; // how many arrows are still flying
	} const 各种[] = {
	    {[&] { 释放器.设置施法锁定来源("t", true), 释放器.设置施法锁定来源("t", false); }, 2},
	    {[&] { 进程.事件完成(EncounterEventResource()); }, 0},
	    {[&] { 游侠.属性节点->设置致死保留(false), 游侠.属性节点->设置血量(0); }, 2},
	};
	// Even a lock that is released at once cancels the arrows that haven't left, while the two in
	// the air fly on. The end of the encounter removes those as well. The row in which she dies
	// has to stay last, because the others need her to cast.
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(&一种 - 各种);
		射(规则, 箭);
		tree.step(0.12);
		ASSERT_EQ(空中的箭().size(), 2);
		一种.打断();
		tree.step(0.3);
		EXPECT_EQ(空中的箭().size(), 一种.还在);
		tree.step(5);
	}
}

TEST_F(猎场, in_a_pause_arrows_hang_in_the_air) {
	放上猎物(400);
	射({{"类", "RangerRapidTargetRule"}}, {{"箭数", 5}, {"箭间隔", 0.1}});
	// During the pause the arrow doesn't move, and the second one doesn't leave.
	释放器.设置技能暂停来源("t", true);
	Vec2 位置 = 空中的箭()[0]->position();
	tree.step(1);
	ASSERT_EQ(空中的箭().size(), 1);
	EXPECT_EQ(空中的箭()[0]->position(), 位置);
}

// At some of these places he stands nearer than her bow, or behind her.
TEST_F(猎场, every_arrow_skill_hits_wherever_he_stands) {
	int 数量 = 0;
	for (Id 路径 : tree.resources().paths_in("objects/技能/游侠")) {
		auto 技能 = tree.resources().load<SkillData>(路径);
		if (!技能 || 技能->是否被动类()) continue;
		for (int 等级 = 1; 等级 <= 技能->获取最大等级(); 等级++)
			for (double x : {0, 12, -150, 400}) {
				SCOPED_TRACE(路径.str() + " " + std::to_string(等级) + " " + std::to_string(x));
				释放器.设置技能列表({});
				释放器.添加技能(技能, 等级);
				游侠.属性节点->设置精力(8);
				auto& 靶 = 放上猎物(x);
				// Otherwise a dodge could make the test fail by chance.
				靶.属性节点->闪避值 = 0;
				ASSERT_TRUE(释放器.cast_skill(0));
				tree.step(1.3);
				EXPECT_GT(失血(靶), 0);
				靶.free_now();
				数量++;
			}
	}
	// Counts the combinations tried, so that the test can't pass by finding no skills.
	EXPECT_GT(数量, 100);
}

TEST_F(猎场, an_aimed_shot_hits_who_enters_or_leaves_her_reach_while_she_draws) {
	学会("狙击箭");
	for (auto [从, 到] : {std::pair(430, 400), {400, 500}}) {
		SCOPED_TRACE(从);
		auto& 靶 = 放上猎物(从);
		靶.属性节点->闪避值 = 0;
		游侠.属性节点->设置精力(8);
		释放器.设置技能冷却(0, 0);
		ASSERT_TRUE(释放器.cast_skill(0));
		靶.set_position({double(到), -0.05});
		tree.step(1.3);
		EXPECT_GT(失血(靶), 0);
		靶.free_now();
	}
}

TEST_F(猎场, an_aimed_shot_holds_on_to_its_target) {
	// His 20000 health makes him the choice of the aimed rule. The mark put on 别人 after the cast
	// must not draw the first arrow away.
	auto &靶 = 放上猎物(200, 20000), &别人 = 放上猎物(100);
	射({{"类", "RangerAimedTargetRule"}}, {{"箭数", 2}, {"箭间隔", 0.5}});
	标记(别人);
	tree.step(0.45);
	EXPECT_GT(失血(靶), 0); // the arrows have flown past the enemy in front of the target
	EXPECT_EQ(失血(别人), 0);
	// He dies at 0.45 s, before the second arrow leaves at 0.5 s, so that one goes to the other
	// enemy.
	靶.属性节点->设置血量(0);
	tree.step(0.5);
	EXPECT_GT(失血(别人), 0);
}

TEST_F(猎场, an_arrow_follows_its_target_and_then_the_next_one) {
	auto &靶 = 放上猎物(300, 20000), &身后 = 放上猎物(420);
	auto 在半路 = [&](const std::function<void()>& 发生) {
		射({{"类", "RangerAimedTargetRule"}}, {});
		tree.step(0.25);
		ASSERT_EQ(失血(靶) + 失血(身后), 0);
		发生();
		tree.step(0.6);
	};
	在半路([&] { 靶.set_position({360, -50}); });
	// The exchange also restores his health, so that the next round starts without loss and with
	// him as the healthiest again.
	EXPECT_EQ(std::exchange(靶.属性节点->血量, 20000), 20000 - 12);
	在半路([&] { 靶.属性节点->设置血量(0); });
	EXPECT_EQ(失血(身后), 12);
}

TEST_F(猎场, a_second_arrow_goes_to_somebody_else) {
	auto &甲 = 放上猎物(150), &乙 = 放上猎物(250);
	射({{"类", "RangerRapidTargetRule"}}, {{"散射副箭倍率", 0.5}});
	tree.step(0.6);
	EXPECT_EQ(失血(甲), 12);
	EXPECT_EQ(失血(乙), 6);
}

TEST_F(猎场, arrows_are_shared_out_among_the_targets) {
	auto &甲 = 放上猎物(150), &乙 = 放上猎物(200), &丙 = 放上猎物(250);
	射({{"类", "RangerCoverTargetRule"}, {"最大目标数", 3}, {"中心邻近范围", 200}},
	   {{"逐个分散目标", true}, {"箭数", 3}, {"箭间隔", 0.1}});
	// He dies after the first arrow has left. The others still get one arrow each, so his share
	// isn't passed on to them.
	乙.属性节点->设置血量(0);
	tree.step(1);
	EXPECT_EQ(失血(甲), 12);
	EXPECT_EQ(失血(丙), 12);
}

TEST_F(猎场, a_piercing_arrow_hits_each_in_its_way_once) {
	for (double 第一 : {100, 12, -12}) { // an enemy at 12 stands nearer than her bow
		SCOPED_TRACE(第一);
		std::vector<敌人*> 一列;
		// Mirrors the whole row by the sign of 第一, so that -12 places everybody behind her.
		for (double x : {std::abs(第一), 180.0, 260.0, 340.0}) 一列.push_back(&放上猎物(std::copysign(x, 第一)));
		射({{"类", "RangerPierceTargetRule"}},
		   {{"最大贯穿目标", 3}, {"贯穿分档倍率", L{3, 2}}, {"躯干高度平射", true}, {"飞行速度", 900}});
		tree.step(1);
		// An arrow deals 12. 贯穿分档倍率 makes that 36 and 24, and its last entry also serves the third
		// enemy. The fourth is beyond 最大贯穿目标.
		EXPECT_EQ(失血(*一列[0]), 36);
		EXPECT_EQ(失血(*一列[1]), 24);
		EXPECT_EQ(失血(*一列[2]), 24);
		EXPECT_EQ(失血(*一列[3]), 0);
		for (auto 谁 : 一列) 谁->free_now();
	}
}

TEST_F(猎场, a_piercing_arrow_flies_neither_above_a_row_nor_below_its_first_who_is_in_the_air) {
	// In the first pair he is 45 high at the shot and then drops to the ground; in the second he
	// stays at 30. Both times the arrow must hit him and also the enemy standing behind him.
	for (auto [先, 后] : {std::pair(45.0, 0.05), {30.0, 30.0}}) { // his height at the shot and after it
		SCOPED_TRACE(先);
		auto &腾空 = 放上猎物(200), &身后 = 放上猎物(280);
		腾空.set_position({200, -先});
		射({{"类", "RangerPierceTargetRule"}}, {{"最大贯穿目标", 3}, {"躯干高度平射", true}});
		腾空.set_position({200, -后});
		tree.step(1);
		EXPECT_EQ(失血(腾空), 12);
		EXPECT_EQ(失血(身后), 12);
		腾空.free_now();
		身后.free_now();
	}
}

TEST_F(猎场, a_shot_costs_nothing_if_the_fight_ends_before_it) {
	放上猎物(200);
	学会("狙击箭");
	auto& 属性 = *游侠.属性节点;
	// The arrow leaves between 0.3 and 0.7 s after the cast. If the fight ends before that, she
	// keeps her 8 energy and can cast again; afterwards 3 are spent and the cool-down runs.
	auto 结束于 = [&](double 秒) {
		属性.设置精力(8);
		ASSERT_TRUE(释放器.cast_skill(0));
		tree.step(秒);
		进程.事件完成(EncounterEventResource());
	};
	结束于(0.3);
	EXPECT_EQ(属性.精力, 8);
	EXPECT_TRUE(释放器.获取技能实例(0)->can_cast());
	tree.step(1);
	EXPECT_EQ(空中的箭().size(), 0);
	结束于(0.7); // this comes too late, because the arrow has already left the bow
	EXPECT_EQ(属性.精力, 5);
	EXPECT_FALSE(释放器.获取技能实例(0)->can_cast());
}

TEST_F(猎场, faster_shooting_ends_with_the_last_cast_that_brought_it) {
	放上猎物(100);
	const L 反攻{D{{"类", "RangerCoverCounterEffectData"}, {"攻击间隔倍率", 0.5}, {"持续秒", 2}}};
	auto 倍率 = [&] { return 游侠.属性节点->获取攻击间隔倍率(); };
	射({{"类", "RangerRapidTargetRule"}}, {{"箭数", 2}, {"箭间隔", 1}}, 反攻);
	tree.step(0.5);
	EXPECT_EQ(倍率(), 0.5);
	tree.step(1); // the second arrow of this cast hits, but doesn't prolong the effect
	射({{"类", "RangerRapidTargetRule"}}, {}, 反攻);
	// 3 s after the first cast its effect of 2 s is over, so only the second cast can still hold
	// the multiplier at 0.5. Another second later that has ended, too.
	tree.step(1.5);
	EXPECT_EQ(倍率(), 0.5);
	tree.step(1);
	EXPECT_EQ(倍率(), 1);
}

TEST_F(猎场, faster_shooting_goes_on_if_a_cast_hits_in_the_step_in_which_it_ends) {
	auto 反攻 = tree.define<SkillEffectData>({{"类", "RangerCoverCounterEffectData"}, {"持续秒", 0.5}});
	SkillContext context(&游侠, {}, nullptr);
	auto& 钟 = tree.root().make_child<每步>("钟");
	钟.做 = [&] {
		// 30 steps are the 0.5 s of the effect, so a new cast hits in the very step in which the
		// last one runs out. It needs a new cast_uid, because further hits of the same cast don't
		// prolong the effect.
		if (钟.步 % 30 != 1) return;
		context.effect_data.cast_uid++;
		反攻->apply(context);
	};
	for (int i = 0; i < 100; i++) {
		步进(1);
		ASSERT_EQ(游侠.属性节点->获取攻击间隔倍率(), 0.8) << i;
	}
}

// --- Passives

TEST_F(猎场, a_steady_string_needs_some_quiet) {
	auto& 靶 = 放上猎物(100);
	学会("稳弦", 2);
	int 提示 = 0;
	释放器.被动技能视觉触发.connect(游侠, [&] { 提示++; });
	tree.step(2.9);
	EXPECT_DOUBLE_EQ(普攻(靶), 100);
	// Her own shot at 2.9 s didn't break the quiet, so at 3.1 s the bonus is there.
	tree.step(0.2);
	EXPECT_DOUBLE_EQ(普攻(靶), 115);
	EXPECT_DOUBLE_EQ(普攻(靶, 0, [](Record& 攻击) { 攻击.set(攻击键::攻击类型, "技能"); }), 100);
	EXPECT_EQ(提示, 1);
	打(游侠, 1);
	EXPECT_DOUBLE_EQ(普攻(靶), 100);
	// Outside a fight the quiet doesn't build up, so even 7 s of it bring no bonus.
	进程.交战 = false;
	tree.step(7); // long enough for the enemy's mark to end
	EXPECT_DOUBLE_EQ(普攻(靶), 100);
}

TEST_F(猎场, who_is_stunned_or_broken_is_hit_harder) {
	auto& 靶 = 放上猎物(100);
	auto& 状态 = *靶.child<StatusController>("StatusController");
	// The flag keeps these hits from marking him. A mark after three of them would add 15% to the
	// numbers below.
	auto 伤害 = [&] { return 普攻(靶, 0, [](Record& 攻击) { 攻击.set(攻击键::禁止核心充能, true); }); };
	auto 加上 = [&](const char* 名称, double 秒) {
		状态.添加状态(tree.resources().load(Id("objects/状态/" + std::string(名称))), 秒);
	};
	加上("破甲易伤", 10);
	double 裂甲 = 伤害(); // 破甲易伤 makes the enemy take more damage from everybody, even without the skill
	auto 技能 = 学会("趁势追击");
	EXPECT_DOUBLE_EQ(伤害(), std::round(裂甲 * 1.2));
	释放器.调试设置技能等级(技能, 2);
	EXPECT_DOUBLE_EQ(伤害(), std::round(裂甲 * 1.35));
	状态.清除全部状态();
	EXPECT_DOUBLE_EQ(伤害(), 100);
	加上("晕眩", 1);
	EXPECT_DOUBLE_EQ(伤害(), 135);

	释放器.替换技能(0, nullptr);
	释放器.设置技能列表({});
	EXPECT_DOUBLE_EQ(伤害(), 100);
	学会("进阶/趁势追击_余势", 3);
	EXPECT_DOUBLE_EQ(伤害(), 145);
	// The stun takes 1 s of these 3, so 2 s of the 2.5 have passed. The step after that goes
	// beyond them.
	tree.step(3); // the skill still works 2.5 s after the end of the stun
	EXPECT_DOUBLE_EQ(伤害(), 145);
	tree.step(1);
	EXPECT_DOUBLE_EQ(伤害(), 100);
}

TEST_F(猎场, energy_comes_back_from_the_prey) {
	auto &猎物 = 放上猎物(80), &别人 = 放上猎物(110);
	学会("节用");
	const D 伤害{{"类", "DamageEffectData"}, {"真实伤害", true}, {"忽略无敌", true}};
	auto 主动 = tree.define<SkillData>({{"标识", "s"},
	                                    {"冷却时间", 0},
	                                    {"精力消耗表", L{3}},
	                                    {"目标规则", D{{"目标类型", "自身周围区域"}}},
	                                    {"效果列表", L{伤害, 伤害}}});
	释放器.添加技能(主动);
	auto 消耗 = [&] {
		游侠.属性节点->设置精力(8);
		释放器.cast_skill(1);
		return 8 - 游侠.属性节点->精力;
	};
	EXPECT_EQ(消耗(), 3);
	标记(猎物);
	// The cast hits the prey with two effects but saves only 1 energy.
	EXPECT_EQ(消耗(), 2);
	EXPECT_EQ(消耗(), 3); // full price, because the skill saves energy only once in a fight
	进程.事件开始(EncounterEventResource());
	标记(别人);
	EXPECT_EQ(消耗(), 2);
}

TEST_F(猎场, she_shoots_at_whom_the_warrior_strikes) {
	学会("协同射击");
	auto &近 = 放上猎物(200), &远 = 放上猎物(500);
	tree.step(2);
	auto& 战士 = 放上英雄("warrior_1", 150);
	站定(战士);
	tree.step(1.6);
	auto 战士砍 = [&](敌人& 谁) {
		普攻(
		    谁, 0, [](Record& 攻击) { 攻击.set(攻击键::攻击类型, "近战"); }, &战士);
	};
	战士砍(远);
	tree.step(0.05);
	EXPECT_EQ(空中的箭().size(), 0);

	int 补箭 = 0;
	释放器.被动技能视觉触发.connect(游侠, [&] { 补箭++; });
	// Two blows right after each other bring one extra arrow, and its hit doesn't mark the enemy.
	战士砍(近);
	战士砍(近);
	tree.step(0.05);
	EXPECT_EQ(空中的箭().size(), 1);
	tree.step(0.5);
	EXPECT_EQ(补箭, 1);
	EXPECT_EQ(猎手.获取有效标记目标(), nullptr);

	// Extra arrows have low cast numbers. The arrows of her own skills have such numbers, too, but must not count as
	// extra arrows.
	射({{"类", "RangerRapidTargetRule"}}, {});
	tree.step(0.5);
	EXPECT_EQ(补箭, 1);

	tree.step(4);
	战士砍(近);
	// He dies before the extra arrow has left, so none is shot.
	近.属性节点->设置血量(0);
	tree.step(0.1);
	EXPECT_EQ(空中的箭().size(), 0);
}

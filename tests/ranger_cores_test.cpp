#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/武器/投射物池.h"
#include "tests/partners.h"
#include "tests/skills.h"

namespace {
// The ranger at x = 0 with a bow that deals 10 damage. In this fight only her core shoots.
class 核心箭场 : public 效果战场 {
protected:
	核心箭场() {
		tree.root().make_child<投射物池>("投射物池");
		英雄.set_position({-500, 英雄.position().y});
		进程 = tree.root().add(std::make_unique<交战进程>());
		游侠 = tree.add_scene<主角色>("objects/角色/ranger_1");
		游侠->set_position({0, -0.05});
		游侠->set_scale({3, 3});
		游侠->移动节点->set_fixed_enabled(false);
		游侠->child("StateMachine")->set_fixed_enabled(false);
		游侠->first<::武器>()->基础伤害 = 10;
		游侠->属性节点->暴击率 = 游侠->属性节点->破甲率 = 0;
		核心 = 游侠->child<CoreController>("CoreController");
		游侠->child<SkillCaster>("SkillCaster")->拥有者攻击有效命中.connect(*游侠, [this](auto& 谁, auto& 攻击, auto&) {
			命中.emplace_back(&谁, 攻击.get(攻击键::基础伤害));
			编号 = 攻击.get(攻击键::施法编号);
		});
		进程->事件开始(EncounterEventResource());
	}
	void 射(const char* 类, D 设置 = {}) {
		命中.clear();
		设置.set("类", 类);
		设置.set("箭场景", "objects/weapon_add_item/游侠技能箭");
		auto 数据 = tree.define<CoreData>({{"标识", "c"}, {"等级配置", L{D{}}}, {"运行时效果", std::move(设置)}});
		ASSERT_TRUE(核心->调试配置核心(数据, 1, 100));
		tree.step(2 * Tree::fixed_step);
	}
	bool 进行中() { return 核心->当前周期状态 == 核心周期状态::效果生效中; }
	static bool 晕了(敌人& 谁) { return 谁.child<StatusController>("StatusController")->拥有状态("stunned"); }
	using 命中列表 = std::vector<std::pair<战斗者*, double>>;

	Ref<交战进程> 进程;
	Ref<主角色> 游侠;
	Ref<CoreController> 核心;
	命中列表 命中;
	int 编号 = 0;
};
}

// --- The barrage

TEST_F(核心箭场, a_barrage_is_for_the_nearest_ones_in_front_of_her) {
	放(-21);
	auto &丙 = 放(300), &乙 = 放(200), &甲 = 放(-20);
	放(400);
	射("RangerBarrageCoreEffectData");
	EXPECT_FALSE(进行中());
	tree.step(1);
	EXPECT_EQ(命中, (命中列表{{&甲, 12}, {&乙, 12}, {&丙, 12}}));

	// Only two enemies stand to her left. The arrows have higher cast numbers than all skills, so no skill changes
	// their hits.
	游侠->移动节点->设置朝向符号(-1);
	射("RangerBarrageCoreEffectData");
	tree.step(1);
	EXPECT_EQ(命中.size(), 2u);
	EXPECT_GT(编号, 200'000'000);
}

TEST_F(核心箭场, the_arrows_of_a_barrage_may_leave_one_after_the_other) {
	for (double x : {100, 110, 120}) 放(x);
	射("RangerBarrageCoreEffectData", {{"每箭间隔发射", 0.5}});
	tree.step(0.4);
	EXPECT_EQ(命中.size(), 1u);
	tree.step(0.5);
	EXPECT_EQ(命中.size(), 2u);
	EXPECT_TRUE(进行中());
	tree.step(0.2);
	EXPECT_FALSE(进行中()); // the effect ends with its last arrow
	tree.step(0.5);
	EXPECT_EQ(命中.size(), 3u);

	// A ranger who has fallen shoots no more arrows.
	射("RangerBarrageCoreEffectData", {{"每箭间隔发射", 0.5}});
	tree.step(0.4);
	游侠->属性节点->设置等待休息站复活(true);
	EXPECT_FALSE(进行中());
	tree.step(1.5);
	EXPECT_EQ(命中.size(), 1u);
}

TEST_F(核心箭场, a_barrage_stuns_whom_it_reaches) {
	auto &甲 = 放(100), &乙 = 放(300);
	甲.属性节点->闪避值 = 100;
	射("RangerBarrageCoreEffectData", {{"命中眩晕秒", 1}});
	EXPECT_FALSE(晕了(甲));
	tree.step(0.3);
	EXPECT_TRUE(晕了(甲)); // stunned, although he has dodged the arrow
	EXPECT_FALSE(晕了(乙));
	tree.step(0.3);
	EXPECT_TRUE(晕了(乙));
	EXPECT_EQ(命中, (命中列表{{&乙, 12}}));
}

// --- The eagle

TEST_F(核心箭场, the_eagle_strikes_the_prey_or_who_has_most_health) {
	auto &猎物 = 放(-100, 10), &近 = 放(100), &远 = 放(150);
	auto 射中 = [&] {
		射("RangerEagleCoreEffectData");
		EXPECT_FALSE(进行中());
		tree.step(0.5);
		return 命中.empty() ? nullptr : 命中[0].first;
	};
	EXPECT_EQ(射中(), &近);
	EXPECT_EQ(射中(), &远); // hit next, because now this enemy has more health than the other
	RangerCombatController::查找(*游侠)->施加猎物标记(猎物);
	EXPECT_EQ(射中(), &猎物);
}

TEST_F(核心箭场, a_second_arrow_follows_the_one_that_has_hit) {
	auto &甲 = 放(300, 2000), &乙 = 放(-200), &丙 = 放(400);
	射("RangerEagleCoreEffectData", {{"连锁伤害倍率", 1}});
	// The ranger hits somebody else meanwhile, which must not count as the arrow's hit.
	打(丙, 1, [&](Record& 攻击) { 攻击.set(攻击键::攻击者, *游侠); });
	EXPECT_TRUE(进行中());
	命中.clear();
	tree.step(1.5);
	EXPECT_EQ(命中, (命中列表{{&甲, 25}, {&乙, 10}}));
	EXPECT_FALSE(进行中());

	// The core waits only for a limited time for the arrow to hit.
	甲.属性节点->闪避值 = 100;
	射("RangerEagleCoreEffectData", {{"连锁伤害倍率", 1}});
	tree.step(1.4);
	EXPECT_TRUE(进行中());
	tree.step(0.2);
	EXPECT_FALSE(进行中());
	EXPECT_TRUE(命中.empty());
}

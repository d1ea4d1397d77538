#include "tests/fighters.h"

namespace {
class Cadence : public 战场 {
protected:
	// An opponent whom the enemy sees: a hurt box with health, and nothing else.
	战斗者& 靶子(double x) {
		auto 新的 = std::make_unique<战斗者>();
		新的->set_position({x, -20});
		新的->set_layer(0);
		新的->make_child<Stats>("Stats");
		auto& 受击框 = 新的->make_child<HurtBox>("HurtBox");
		受击框.set_layer(layers::HeroHurtBoxes);
		受击框.make_child<Shape>("形").set_size({20, 40});
		return tree.root().add(std::move(新的));
	}
	敌人& 攻击者(const std::function<void(敌人&)>& 设置 = {}) {
		return 放上敌人<敌人>(0, [&](敌人& 新的) {
			新的.启用攻击频率 = true;
			新的.child<Stats>("Stats")->敏捷起手等待最低时间 = 0;
			新的.child<Stats>("Stats")->敏捷起手等待最高时间 = 0.5;
			if (设置) 设置(新的);
		});
	}
};
}

TEST_F(Cadence, a_cycle_ends_with_a_rest_and_its_third_swing_may_be_the_weapons_combo) {
	struct 一例 {
		int 连击数;
		bool 有连招;
		const char* 挥击;         // expected swings; * marks a combo attack, ! the last swing of a cycle
		std::vector<double> 间隔; // seconds after each swing
	};
	const 一例 例子[] = {
	    {1, true, "1/1! 1/1!", {2}},
	    {2, false, "1/2 2/2! 1/2", {1, 2}},
	    {2, true, "1/3 2/3 3/3*! 1/3", {1, 0.5, 2}},
	    {4, true, "1/5 2/5 3/5* 4/5 5/5! 1/5", {1, 0.5, 1, 1, 2}},
	};
	for (auto& 例 : 例子) {
		auto& 对手 = 靶子(-40);
		auto& 新的 = 攻击者([&](敌人& 新的) {
			新的.连击数 = 例.连击数;
			新的.连击冷却 = 2;
			新的.启用武器连招 = true;
			武器(新的).有连招 = 例.有连招;
		});
		tree.step(7);
		auto& 挥击 = 武器(新的).挥击;
		std::string 写下;
		for (std::size_t i = 0; i <= 例.间隔.size(); i++) {
			ASSERT_LT(i, 挥击.size());
			写下 += (i ? " " : "") + std::to_string(挥击[i].序号) + "/" + std::to_string(挥击[i].上限);
			写下 += std::string(挥击[i].连招 ? "*" : "") + (挥击[i].末击 ? "!" : "");
			if (i) EXPECT_NEAR(挥击[i].时间 - 挥击[i - 1].时间, 例.间隔[i - 1], 0.02) << 例.挥击 << ", " << i;
		}
		EXPECT_EQ(写下, 例.挥击);
		新的.free_now();
		对手.free_now();
	}
}

TEST_F(Cadence, only_the_first_swing_at_each_opponent_waits) {
	auto& 对手 = 靶子(-40);
	auto& 新的 = 攻击者();
	tree.step(0.4);
	EXPECT_TRUE(新的.节奏.是否处于敏捷起手等待());
	EXPECT_FALSE(新的.是否即将攻击(1));
	EXPECT_EQ(武器(新的).挥击.size(), 0);
	tree.step(0.2);
	EXPECT_EQ(武器(新的).挥击.size(), 1);

	// An opponent who leaves the enemy's sight and comes back is struck without a new wait.
	对手.set_position({-400, -20});
	tree.step(2);
	EXPECT_EQ(武器(新的).挥击.size(), 1);
	对手.set_position({-40, -20});
	tree.step(0.1);
	EXPECT_EQ(武器(新的).挥击.size(), 2);

	// After its opponent's death the enemy begins a new cycle, again with a wait before the first swing. If the
	// next opponent hits the enemy first, the enemy strikes back without this wait.
	对手.属性节点->设置血量(0);
	tree.step(2);
	EXPECT_EQ(新的.节奏.获取当前连击次数(), 0);
	EXPECT_EQ(武器(新的).挥击.size(), 2);
	对手.free_now();
	auto& 下一个 = 靶子(-40);
	Record 攻击;
	攻击.set(攻击键::攻击者属性, 下一个.属性节点);
	新的.记录敏捷接敌攻击者(攻击);
	tree.step(0.05);
	ASSERT_EQ(武器(新的).挥击.size(), 3);
	EXPECT_EQ(武器(新的).挥击.back().序号, 0) << "told only where the weapon's combo is in use";
}

TEST_F(Cadence, hits_can_hold_it_and_stuns_start_it_anew) {
	靶子(-40);
	auto& 新的 = 攻击者([](敌人& 新的) { 新的.连击冷却 = 3; });
	tree.step(0.6);
	ASSERT_EQ(武器(新的).挥击.size(), 1);
	double 剩余 = 新的.节奏.获取攻击冷却剩余时间();
	新的.属性节点->触发受击攻击冷却暂停(0.5);
	EXPECT_FALSE(新的.是否即将攻击(5)) << "nobody knows when";
	tree.step(0.45);
	EXPECT_EQ(新的.节奏.获取攻击冷却剩余时间(), 剩余);
	tree.step(0.1);
	EXPECT_LT(新的.节奏.获取攻击冷却剩余时间(), 剩余);
	EXPECT_TRUE(新的.是否即将攻击(1));
	EXPECT_FALSE(新的.是否即将攻击(0.1));

	// While an enemy is stunned, its wait stands still.
	新的.设置控制状态来源("stun", true);
	tree.step(2);
	EXPECT_EQ(武器(新的).挥击.size(), 1);
	新的.设置控制状态来源("stun", false);
	新的.重置眩晕后攻击连击();
	EXPECT_EQ(新的.节奏.获取攻击冷却剩余时间(), 3);
	EXPECT_TRUE(新的.节奏.是否处于连击冷却());

	EXPECT_TRUE(新的.重置攻击连击());
	EXPECT_EQ(新的.节奏.获取攻击冷却剩余时间(), 0);
	EXPECT_FALSE(新的.重置攻击连击(true)) << "there was nothing to break off";
	EXPECT_EQ(新的.节奏.获取攻击冷却剩余时间(), 3);
}

TEST_F(Cadence, a_weapon_that_refuses_is_asked_again_and_one_without_a_cadence_keeps_its_own_clock) {
	靶子(-40);
	auto& 新的 = 攻击者([](敌人& 新的) { 武器(新的).拒绝 = true; });
	EXPECT_FALSE(武器(新的).自动攻击);
	tree.step(1);
	EXPECT_EQ(新的.节奏.获取攻击冷却剩余时间(), 0);
	EXPECT_TRUE(新的.获取当前普通攻击连击快照().empty());
	武器(新的).拒绝 = false;
	tree.step(0.05);
	EXPECT_EQ(武器(新的).挥击.size(), 1);

	auto& 自便 = 攻击者([](敌人& 新的) { 新的.启用攻击频率 = false; });
	EXPECT_TRUE(武器(自便).自动攻击);
	tree.step(1);
	EXPECT_EQ(武器(自便).挥击.size(), 0);
	自便.重置眩晕后攻击连击();
	EXPECT_EQ(自便.节奏.获取攻击冷却剩余时间(), 0);
}

#include "code/战斗/在场.h"
#include "objects/character/哥布林战士.h"
#include "tests/tricks.h"

namespace {
using enum 兽人战士::精英冲撞状态;

class Orcs : public 招式场 {
protected:
	static constexpr Id 头领 = "兽人战士_精英_锁子头盔_钢制阔斧";

	// Adds an orc who stands still until he charges.
	兽人战士& 放上头领(double x, const std::function<void(兽人战士&)>& 设置 = {}) {
		return 放上种类<兽人战士>(头领, x, [&](兽人战士& 它) {
			它.child<BasicMoveNode>("Basic_move_node")->移动速度 = 0;
			if (设置) 设置(它);
		});
	}
	static bool 冲撞中的(const 兽人战士& 它) { return 它.获取精英冲撞状态() != 待机; }
	const 招式<兽人战士> 冲撞{头领, 215, {}, 冲撞中的};
};
}

TEST_F(Orcs, an_elite_opens_with_a_charge_that_throws_the_nearest_hero_back_once) {
	放上靶子(-200, "ranger_1");
	auto& 英雄 = 放上靶子(0);
	auto& 它 = 放上头领(221);
	tree.step(0.5);
	EXPECT_EQ(它.获取精英冲撞状态(), 待机) << "too far away";
	它.set_position({220, -0.05});
	tree.step(2 * Tree::fixed_step);
	EXPECT_EQ(它.获取精英冲撞状态(), 冲撞中);
	EXPECT_LT(直到([&] { return 它.获取精英冲撞状态() == 反弹中; }), 0.3);
	EXPECT_EQ(命中时间.size(), 1);
	EXPECT_GT(英雄.获取最近受击攻击数据().get(攻击键::普通攻击编号), 0) << "his blade was faster than his body";
	double 撞到 = 它.world_position().x;
	直到([&] { return 它.获取精英冲撞状态() == 待机; });
	EXPECT_GT(它.world_position().x, 撞到 + 10);
	EXPECT_LT(它.移动节点->获取朝向符号(), 0);
	tree.step(1);
	EXPECT_NEAR(英雄.world_position().x, -96, 10) << "three times as wide as he is";
	// An orc charges only once in his life.
	它.set_position({150, -0.05});
	for (int i = 0; i < 60; i++, tree.step(Tree::fixed_step)) EXPECT_EQ(它.获取精英冲撞状态(), 待机);
}

TEST_F(Orcs, a_charge_strikes_with_the_body_when_the_blade_does_not) {
	for (double 速度 : {900, 6000}) { // at 6000 px/s the orc passes the hero within one step
		auto& 英雄 = 放上靶子(0);
		auto& 它 = 放上头领(180, [&](兽人战士& 它) {
			它.child("graphics")->child("斧")->free_now();
			它.精英冲撞水平速度 = 速度;
			if (速度 == 6000) 它.精英冲撞命中宽度 = 5, 它.set_mask(layers::World);
		});
		EXPECT_LT(直到([&] { return 它.获取精英冲撞状态() == 反弹中; }), 0.3);
		auto& 受击 = 英雄.获取最近受击攻击数据();
		EXPECT_EQ(受击.get(攻击键::基础伤害), 15);
		EXPECT_EQ(受击.get(攻击键::击退方向), -1);
		EXPECT_FALSE(受击.has(攻击键::普通攻击编号));
		它.free_now();
		英雄.free_now();
	}
}

TEST_F(Orcs, a_hero_behind_another_enemy_is_passed_over) {
	auto& 近处 = 放上靶子(0);
	auto& 远处 = 放上靶子(400, "ranger_1");
	放上种类("骷髅", 100, [](敌人& 它) { 它.child<BasicMoveNode>("Basic_move_node")->移动速度 = 0; });
	auto& 它 = 放上头领(200);
	EXPECT_EQ(它.查找精英冲撞目标(), &远处);
	tree.step(0.1);
	EXPECT_EQ(它.获取精英冲撞状态(), 冲撞中);
	EXPECT_GT(它.velocity.x, 0);
	远处.free_now();
	EXPECT_EQ(它.查找精英冲撞目标(), nullptr);
	在场敌人(tree).除了(&它).第一个()->属性节点->血量 = 0;
	它.set_position({200, -0.05});
	EXPECT_EQ(它.查找精英冲撞目标(), &近处);
}

TEST_F(Orcs, whoever_hits_him_on_the_way_ends_the_charge) {
	放上靶子(0);
	auto& 它 = 放上头领(215);
	直到([&] { return 它.获取精英冲撞状态() == 冲撞中; });
	tree.step(0.05);
	打(它, 1);
	EXPECT_EQ(它.获取精英冲撞状态(), 待机);
}

TEST_F(Orcs, nothing_makes_a_charge_last_for_ever) { 逐一打断(冲撞, {0, 0.1, 0.25}); }

TEST_F(Orcs, a_charge_goes_the_same_way_at_every_speed) { 对照速度(冲撞, 8); }

TEST_F(Orcs, a_goblin_warrior_in_his_rage_breaks_armour_twice_as_often_until_he_dies) {
	for (Id 种类 : {Id("哥布林战士"), Id("哥布林战士_精英")}) {
		auto& 它 = 放上种类<哥布林战士>(种类, 0);
		Stats& 属性 = *它.属性节点;
		double 平时 = 属性.破甲率, 血量 = std::floor(属性.最大血量 / 2) - 1;
		属性.设置血量(血量);
		EXPECT_EQ(属性.破甲率, 平时 * 2);
		EXPECT_TRUE(属性.获取状态管理器()->拥有状态("blood_rage"));
		tree.step(2.1);
		EXPECT_EQ(属性.血量, 血量 - 2 * 它.血怒每秒自损);
		属性.设置血量(1);
		tree.step(1);
		EXPECT_TRUE(它.已死亡()) << "he bleeds to death";
		EXPECT_EQ(属性.破甲率, 平时);
		EXPECT_FALSE(属性.获取状态管理器()->拥有状态("blood_rage"));
		它.free_now();
	}
}

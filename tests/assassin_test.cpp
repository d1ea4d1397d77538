#include "objects/character/暗影刺客.h"
#include "tests/tricks.h"

namespace {
class Assassin : public 招式场 {
protected:
	暗影刺客& 放上刺客(double x, const std::function<void(暗影刺客&)>& 设置 = {}) {
		return 放上种类<暗影刺客>("暗影刺客", x, [&](暗影刺客& 它) {
			它.child<BasicMoveNode>("Basic_move_node")->移动速度 = 0;
			if (设置) 设置(它);
		});
	}
	bool 等到突击(暗影刺客& 它, double 最长 = 1) {
		return 直到([&] { return 它.是否正在暗影突击(); }, 最长) < 最长;
	}
	const 招式<暗影刺客> 突击{"暗影刺客", 250, {}, [](const 暗影刺客& 它) { return 它.是否正在暗影突击(); }};
};
}

TEST_F(Assassin, dashes_at_the_nearest_hero_a_few_times_and_then_walks) {
	放上靶子(-40, "ranger_1");
	auto& 英雄 = 放上靶子(0);
	auto& 它 = 放上刺客(250);
	double 上次 = -100;
	for (int 次 = 1; 次 <= 3; 次++) {
		英雄.set_position({0, -0.05});
		它.set_position({250, -0.05});
		命中时间.clear();
		ASSERT_TRUE(等到突击(它, 6));
		EXPECT_GE(现在() - 上次, 它.突击冷却);
		上次 = 现在();
		EXPECT_EQ(它.获取已使用突击次数(), 次);
		直到([&] { return !它.是否正在暗影突击(); });
		EXPECT_NEAR(现在() - 上次, 0.1, 0.04);
		EXPECT_NEAR(它.world_position().x, 54, 2);
		EXPECT_EQ(命中时间.size(), 1);
		EXPECT_EQ(英雄.获取最近受击攻击数据().get(攻击键::基础伤害), 12);
		tree.step(0.5); // the knockback has ended
	}
	它.set_position({250, -0.05});
	英雄.set_position({0, -0.05});
	EXPECT_FALSE(等到突击(它, 6));
}

TEST_F(Assassin, stays_where_he_is_when_a_hero_is_near_or_somebody_stands_in_the_way) {
	auto& 近处 = 放上靶子(0);
	放上靶子(-100, "ranger_1");
	auto& 它 = 放上刺客(80);
	近处.属性节点->开始无敌帧(100); // this hero can't be hit now, but he is still the nearest
	EXPECT_FALSE(等到突击(它, 3));
	近处.属性节点->清除无敌帧();
	它.free_now();

	auto& 另一个 = 放上刺客(250);
	auto& 挡路的 =
	    放上种类("骷髅", 150, [](敌人& 骷髅) { 骷髅.child<BasicMoveNode>("Basic_move_node")->移动速度 = 0; });
	EXPECT_FALSE(等到突击(另一个));
	挡路的.free_now();
	EXPECT_TRUE(等到突击(另一个));
}

TEST_F(Assassin, strikes_nobody_who_got_away_or_hit_him_first) {
	for (bool 还手 : {false, true}) {
		auto& 英雄 = 放上靶子(0);
		auto& 它 = 放上刺客(250);
		ASSERT_TRUE(等到突击(它));
		还手 ? void(打(它, 1)) : 英雄.set_position({-40, -0.05});
		EXPECT_EQ(它.是否正在暗影突击(), !还手);
		tree.step(0.3);
		EXPECT_TRUE(命中时间.empty());
		EXPECT_EQ(它.获取已使用突击次数(), 1);
		EXPECT_GT(它.获取突击冷却剩余时间(), 3);
		它.free_now();
		英雄.free_now();
	}
}

TEST_F(Assassin, at_his_heros_very_place_steps_back_from_where_he_looks) {
	auto& 英雄 = 放上靶子(0);
	auto& 它 = 放上刺客(0, [](暗影刺客& 它) {
		它.set_mask(layers::World);
		它.child("敌人检测线")->free_now();
	});
	英雄.set_mask(layers::World);
	ASSERT_TRUE(等到突击(它));
	tree.step(0.2);
	EXPECT_NEAR(它.world_position().x, 54, 1);
	EXPECT_EQ(命中时间.size(), 1);
}

TEST_F(Assassin, nothing_makes_a_dash_last_for_ever) { 逐一打断(突击, {0, 0.05, 0.1}); }

TEST_F(Assassin, a_dash_goes_the_same_way_at_every_speed) { 对照速度(突击, 8); }

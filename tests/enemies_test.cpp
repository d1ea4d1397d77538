/*
 * Lets enemies meet heroes who don't hit back, and checks the rules that several kinds share:
 * striking in cycles, who blocks the road, rage, and the breath of fire. Heroes placed as targets
 * write the time of each hit into one common list, from which the tests read how often and how
 * regularly someone was struck. The fixture's destructor also fails a test that logged anything
 * above Info.
 */
#include "code/战斗/喷火.h"
#include "code/战斗/敌人招式.h"
#include "code/战斗/血怒.h"
#include "code/状态系统/状态管理器.h"
#include "engine/core/mixed_in_fields.h"
#include "engine/time/timer.h"
#include "tests/enemies.h"

namespace {
class Enemies : public 种类场 {};

class 测试血怒者 : public 敌人, public 血怒字段 {
public:
	血怒 怒{*this, *this, "test_rage"};
	void ready() override {
		敌人::ready();
		怒.准备();
	}
	// The rage ends before the usual death begins, so its doubled agility doesn't outlast the
	// enemy.
	void 开始死亡流程(const Record& 攻击数据) override {
		怒.结束();
		敌人::开始死亡流程(攻击数据);
	}
	void exit() override { 怒.结束(); }
	FIELDS(测试血怒者, 敌人)
};
DEFINE_FIELDS(测试血怒者, mixed_in_fields<测试血怒者, 血怒字段>())
}

// --- Fighters with a weapon

TEST_F(Enemies, whoever_has_a_weapon_walks_up_to_a_hero_and_strikes_him_in_cycles) {
	for (Id 种类 : {Id("哥布林"), Id("骷髅"), Id("兽人战士"), Id("兽人战士_锁子全套_钢制阔斧"), Id("哥布林战士")})
		for (double 距离 : {300, 49}) { // starting far away, and right beside the hero
			SCOPED_TRACE(种类.str() + " " + std::to_string(距离));
			命中时间.clear();
			auto& 英雄 = 放上靶子(0);
			auto& 它 = 放上种类(种类, 距离);
			tree.step(16);
			EXPECT_GE(命中时间.size(), 4);
			for (std::size_t i = 1; i < 命中时间.size(); i++)
				// 0.2 s of tolerance, because each attack clip hits at a different moment.
				EXPECT_GT(命中时间[i] - 命中时间[i - 1], 它.攻击频率 - 0.2);
			打(它, 1000);
			tree.step(1);
			EXPECT_EQ(它.动画播放器->current(), Id("die"));
			EXPECT_NEAR(std::abs(它.图形节点->rotation()), std::numbers::pi / 2, 0.01) << "it lies on the ground";
			// Both fighters go before the next round, or they would join its fight and add to its
			// hits.
			它.free_now();
			英雄.free_now();
		}
}

// --- What all special moves have in common

TEST_F(Enemies, only_a_living_enemy_on_the_same_road_stands_in_the_way) {
	auto& 它 = 放上敌人(300);
	auto& 英雄 = 放上靶子(0);
	struct 情形 {
		double x, 高;
		bool 活着, 挡着;
	};
	// The enemy stands at 300 and the hero at 0. The pairs 297 and 299, 3 and 1, 47 and 49 enclose
	// the limits: someone almost level with either of the two, or too far above the road, blocks
	// nothing.
	for (auto& 一种 : {情形{150, 0, true, true}, 情形{297, 0, true, true}, 情形{299, 0, true, false},
	                   情形{3, 0, true, true}, 情形{1, 0, true, false}, 情形{150, 47, true, true},
	                   情形{150, 49, true, false}, 情形{150, 0, false, false}, 情形{400, 0, true, false}}) {
		auto& 另一个 = 放上敌人(0);
		另一个.set_world_position({一种.x, 它.world_position().y - 一种.高});
		if (!一种.活着) 另一个.属性节点->血量 = 0;
		EXPECT_EQ(隔着敌人(它, 英雄), 一种.挡着) << 一种.x << " " << 一种.高;
		另一个.free_now();
	}
}

TEST_F(Enemies, a_rage_begins_below_half_of_the_health_and_ends_with_death) {
	auto 放上 = [&](double 血量) -> 测试血怒者& {
		return 放上敌人<测试血怒者>(0, [&](测试血怒者& 它) {
			auto& 计时器 = 它.make_child<Timer>("计时器");
			它.血怒自损计时器 = 计时器;
			它.血怒每秒自损 = 10;
			它.child<Stats>("Stats")->血量 = 血量;
			它.child<Stats>("Stats")->敏捷 = 4;
		});
	};
	auto& 它 = 放上(100);
	Stats& 属性 = *它.属性节点;
	属性.设置血量(50);
	EXPECT_FALSE(它.怒.进行中());
	属性.设置血量(49);
	EXPECT_TRUE(它.怒.进行中());
	EXPECT_EQ(属性.获取有效敏捷(), 8);
	属性.设置血量(100); // healing doesn't end the rage
	// The loss comes in whole ticks of 10 a second: two ticks in 2.5 s take 100 down to 80. The
	// third tick comes at 3 s and kills him, as he has only 5 left by then.
	tree.step(2.5);
	EXPECT_EQ(属性.血量, 80);
	属性.设置血量(5);
	tree.step(1);
	EXPECT_TRUE(它.已死亡()) << "he bleeds to death";
	EXPECT_EQ(属性.获取有效敏捷(), 4);

	auto& 另一个 = 放上(30);
	EXPECT_TRUE(另一个.怒.进行中()) << "he came like this";
	另一个.free_now();
}

TEST_F(Enemies, a_breath_of_fire_hits_everybody_before_the_mouth_once_and_burns_whom_it_hurts) {
	auto& 龙 = 放上敌人(0);
	auto& 近处 = 放上靶子(-50);
	auto& 闪开的 = 放上靶子(-90, "ranger_1");
	auto& 远处 = 放上靶子(-200, "ranger_1");
	auto& 身后 = 放上靶子(50, "ranger_1");
	闪开的.属性节点->闪避值 = 100;
	auto& 又一个框 = 近处.受击框->make_child<Shape>("又一个"); // now the enemy overlaps two shapes of the same hero
	又一个框.set_size({10, 10});
	tree.step(0.1);
	喷火字段 设置;
	设置.灼烧状态 = tree.resources().load<StatusData>("objects/状态/灼烧");
	喷火(龙, 设置, {.朝向 = -1, .伤害 = 20, .攻击遮罩 = layers::HeroHurtBoxes});
	auto 燃烧 = [](主角色& 谁) { return 谁.属性节点->获取状态管理器()->拥有状态("burning"); };
	EXPECT_LT(近处.属性节点->血量, 10000);
	EXPECT_GE(近处.属性节点->血量, 10000 - 20);
	EXPECT_TRUE(燃烧(近处));
	// All four heroes write into this list, so a single entry shows that the second shape brought
	// no second hit and that nobody else was struck.
	EXPECT_EQ(命中时间.size(), 1);
	for (主角色* 谁 : {&闪开的, &远处, &身后}) {
		EXPECT_EQ(谁->属性节点->血量, 10000);
		EXPECT_FALSE(燃烧(*谁));
	}
}

#include "code/战斗/在场.h"
#include "code/技能系统/核心/core_controller.h"
#include "tests/partners.h"
#include "tests/skills.h"

namespace {
// The warrior, whose core makes him hunt enemies. He stands at x = 0 and deals 10 damage. A leap takes less than 0.5 s.
class 猎杀战场 : public 效果战场 {
protected:
	猎杀战场() {
		tree.root().add(英雄.detach()); // the hero looks up the run when he enters the tree, so he has to enter again
		进程.事件开始(EncounterEventResource());
	}
	void 开始猎杀(D 参数 = {}) {
		auto 核心数据 = tree.define<CoreData>({{"标识", "c"},
		                                       {"等级配置", L{D{{"参数", std::move(参数)}}}},
		                                       {"运行时效果", D{{"类", "HuntCoreEffectData"}}}});
		ASSERT_TRUE(核心.调试配置核心(核心数据, 1, 100));
		tree.step(2 * Tree::fixed_step);
	}
	敌人& 放伤者(double x, double 比例) {
		auto& 谁 = 放(x);
		谁.属性节点->设置血量(谁.属性节点->最大血量 * 比例);
		return 谁;
	}
	bool 进行中() { return 核心.当前周期状态 == 核心周期状态::效果生效中; }
	// Returns the health that this enemy has lost since the last call.
	double 新伤(敌人& 谁) {
		double 之前 = std::exchange(_血量[&谁], 谁.属性节点->血量);
		return (之前 ? 之前 : 谁.属性节点->最大血量) - 谁.属性节点->血量;
	}

	交战进程& 进程 = tree.root().make_child<交战进程>("进程");
	CoreController& 核心 = *英雄.child<CoreController>("CoreController");

private:
	std::map<敌人*, double> _血量;
};
}

TEST_F(猎杀战场, it_strikes_who_is_hurt_most_and_of_equals_the_nearer_one) {
	auto &近 = 放伤者(60, 0.5), &远 = 放伤者(150, 0.30000001), &更远 = 放伤者(250, 0.3);
	for (敌人* 谁 : {&近, &远, &更远}) 新伤(*谁);
	近.set_position({60, -200}); // high above, so that this enemy isn't in the way
	近.移动节点->set_fixed_enabled(false);
	开始猎杀({{"knockback", 0}});
	tree.step(0.5);
	EXPECT_EQ(新伤(近), 0);
	EXPECT_EQ(新伤(远), 10);
	EXPECT_EQ(新伤(更远), 0);
	EXPECT_FALSE(进行中());
}

TEST_F(猎杀战场, it_waits_for_a_clear_way_and_nothing_hurts_him_meanwhile) {
	auto &猎物 = 放伤者(-60, 0.5), &旁人 = 放(100);
	新伤(猎物);
	开始猎杀();
	tree.step(1);
	EXPECT_EQ(新伤(猎物), 0); // not hit, because the prey stands behind the hero
	猎物.set_position({200, 猎物.position().y});
	tree.step(1);
	EXPECT_EQ(新伤(猎物), 0); // not hit, because another enemy stands in front of the prey
	EXPECT_TRUE(进行中());
	EXPECT_EQ(打(英雄, 10).最终伤害, 0);
	旁人.free_now();
	tree.step(0.5);
	EXPECT_EQ(新伤(猎物), 10);
	EXPECT_EQ(打(英雄, 10).最终伤害, 10);
}

TEST_F(猎杀战场, its_mark_moves_on_when_the_prey_dies_before) {
	auto &猎物 = 放伤者(200, 0.5), &下一个 = 放伤者(300, 0.8);
	新伤(下一个);
	开始猎杀();
	tree.step(0.1);
	打(猎物, 1000);
	tree.step(0.5);
	EXPECT_EQ(新伤(下一个), 10);
	EXPECT_FALSE(进行中());

	// After a kill the hunt goes on to the nearest enemy. If something else kills that enemy, the hunt ends.
	auto &第一个 = 放伤者(400, 0.005), &第二个 = 放(英雄.position().x - 30);
	放(600);
	开始猎杀({{"followup_count", 1}});
	tree.step(0.5);
	EXPECT_FALSE(仍存活(&第一个));
	EXPECT_TRUE(进行中());
	打(第二个, 1000);
	tree.step(0.1);
	EXPECT_FALSE(进行中());
}

TEST_F(猎杀战场, a_leap_has_an_end_and_strikes_there_all_the_same) {
	auto& 猎物 = 放(500);
	猎物.属性节点->开始无敌帧(1); // makes the prey invincible, as after a hit; the leap must hit all the same
	开始猎杀({{"rush_max_distance", 100}});
	tree.step(0.5);
	EXPECT_NEAR(英雄.position().x, 100, 0.1);
	EXPECT_EQ(新伤(猎物), 10);
}

TEST_F(猎杀战场, it_ends_in_the_middle_of_a_leap_with_the_fight_and_with_him) {
	auto& 猎物 = 放(200);
	const std::function<void()> 各种结束[] = {[&] { 进程.事件完成(EncounterEventResource()); },
	                                          [&] { 属性.设置等待休息站复活(true); }};
	for (auto& 结束 : 各种结束) {
		英雄.set_position({0, 英雄.position().y});
		进程.事件开始(EncounterEventResource());
		开始猎杀();
		for (int 步 = 0; 步 < 30 && !英雄.移动节点->是否特殊位移中(); 步++) tree.step(Tree::fixed_step);
		ASSERT_TRUE(英雄.移动节点->是否特殊位移中());
		结束();
		EXPECT_FALSE(属性.是否完全免伤());
		EXPECT_FALSE(进行中());
		tree.step(0.5);
		EXPECT_EQ(新伤(猎物), 0);
	}
}

// The hero falls when his prey dies, so he falls in the middle of his own blow.
TEST_F(猎杀战场, he_may_fall_by_his_own_blow) {
	auto &猎物 = 放伤者(100, 0.005), &下一个 = 放(200);
	猎物.属性节点->死亡.connect(英雄, [&] { 属性.设置等待休息站复活(true); });
	开始猎杀({{"followup_count", 1}});
	tree.step(1);
	EXPECT_FALSE(仍存活(&猎物));
	EXPECT_FALSE(属性.是否完全免伤());
	EXPECT_TRUE(核心.核心效果状态.为空());
	EXPECT_EQ(新伤(下一个), 0);
}

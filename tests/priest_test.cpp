/*
 * Places a priest with a chosen share of his health and checks what that share sets off: at 0.8 he
 * breathes fire, at 0.6 he calls warriors, and at 0.3 he shoots orbs. The tests then advance the
 * tree and read burning, hit times, health and the nodes that have appeared. Some tests set the
 * warriors' scene to null before he enters the fight, so that his other attacks can be watched
 * alone.
 */
#include "code/事件系统/event_system.h"
#include "code/战斗/在场.h"
#include "code/武器/基础远程武器节点.h"
#include "code/武器/火焰球.h"
#include "code/状态系统/状态管理器.h"
#include "engine/time/timer.h"
#include "objects/character/哥布林战士.h"
#include "objects/character/哥布林祭祀.h"
#include "tests/tricks.h"

namespace {
class Priest : public 招式场 {
protected:
	// Adds a priest who stands still and has this share of his maximum health.
	哥布林祭祀& 放上祭祀(double x, double 生命, const std::function<void(哥布林祭祀&)>& 设置 = {}) {
		// The maximum stays as it is, so the share is exact only if his scene starts him at full
		// health. 设置 runs last and can override both changes.
		return 放上种类<哥布林祭祀>("哥布林祭祀", x, [&](哥布林祭祀& 它) {
			它.child<BasicMoveNode>("Basic_move_node")->移动速度 = 0;
			它.child<Stats>("Stats")->血量 *= 生命;
			if (设置) 设置(它);
		});
	}
	static bool 忙着(const 哥布林祭祀& 它) {
		// A lock doesn't count while a control state is in force, so a stunned priest isn't taken
		// for one who is attacking.
		return 它.移动节点 && 它.移动节点->是否控制锁定() && !它.是否处于控制状态();
	}
	std::vector<哥布林战士*> 战士() { return 在场敌人<哥布林战士>(tree).列表(); }
	int 法球数() {
		int 数 = 0;
		tree.root().each([&](Node& 节点) { 数 += dynamic_cast<火焰球*>(&节点) != nullptr; });
		return 数;
	}
	static bool 燃烧(主角色& 谁) { return 谁.属性节点->获取状态管理器()->拥有状态("burning"); }
};
}

TEST_F(Priest, breathes_fire_once_from_afar_and_then_at_whoever_is_near) {
	auto& 英雄 = 放上靶子(0);
	auto& 它 = 放上祭祀(300, 0.81);
	tree.step(0.5);
	EXPECT_FALSE(忙着(它));
	// Reaching 0.8 exactly is enough to start the breath, while 0.81 was not.
	它.属性节点->设置血量(它.属性节点->最大血量 * 0.8);
	tree.step(2 * Tree::fixed_step);
	EXPECT_TRUE(忙着(它) && 燃烧(英雄));
	EXPECT_EQ(命中时间.size(), 1);
	tree.step(0.5);
	EXPECT_FALSE(忙着(它));
	auto 下次 = [&] { return 直到([&] { return 忙着(它); }, 9); };
	EXPECT_EQ(下次(), 1000) << "nobody is near";
	英雄.set_position({190, -0.05});
	EXPECT_LT(下次(), 0.1);
	tree.step(0.6);
	英雄.set_position({190, -0.05});
	它.set_position({300, -0.05});
	// The cooldown counts from the start of a breath, so the 0.6 s just stepped are already part
	// of it.
	EXPECT_NEAR(下次(), 它.喷火冷却 - 0.6, 0.1);
}

TEST_F(Priest, turns_to_whom_he_burns) {
	auto& 英雄 = 放上靶子(300);
	auto& 它 = 放上祭祀(0, 0.8);
	tree.step(0.1);
	EXPECT_GT(它.图形节点->scale().x, 0);
	EXPECT_TRUE(燃烧(英雄));
	EXPECT_GT(英雄.获取最近受击攻击数据().get(攻击键::击退方向), 0);
}

TEST_F(Priest, calls_three_waves_of_warriors_who_pay_nothing_and_hold_the_fight_open) {
	auto& 事件 = tree.root().make_child<Event_system>("Event_system");
	事件.状态.当前事件 = make_resource<EncounterEventResource>();
	auto& 它 = 放上祭祀(0, 0.6);
	晕眩(它, 1); // the priest summons his warriors even while he is stunned
	tree.step(0.1);
	ASSERT_EQ(战士().size(), 2);
	for (auto 一个 : 战士()) EXPECT_FALSE(一个->是否提供击杀收益 || 一个->是否广播击败事件);
	EXPECT_EQ(事件.状态.当前事件敌人.size(), 2);
	tree.step(它.召唤间隔);
	EXPECT_EQ(战士().size(), 4);
	// Only the third wave is still to come, so three more intervals add 2 warriors to the 4, not
	// 6.
	tree.step(3 * 它.召唤间隔);
	EXPECT_EQ(战士().size(), 6);

	auto& 另一个 = 放上祭祀(0, 0.6);
	tree.step(0.1);
	// His first wave has raised the count from 6 to 8. His death must cancel his other two.
	打(另一个, 1e9);
	tree.step(另一个.召唤间隔);
	EXPECT_EQ(战士().size(), 8) << "the dead call nobody";
}

TEST_F(Priest, shoots_four_orbs_in_quick_succession_wherever_heroes_are) {
	for (double 距离 : {200, 600, 0}) { // the hero is in range, out of range, or (0) not there at all
		主角色* 英雄 = 距离 ? &放上靶子(-距离) : nullptr;
		auto& 它 = 放上祭祀(0, 0.3, [](哥布林祭祀& 它) { 它.哥布林战士场景 = nullptr; });
		std::vector<double> 发射时间;
		double 偏差 = 0;
		它.first<基础远程武器节点>()->投射物已发射.connect(它, [&](const 目标数据& 目标) {
			发射时间.push_back(现在());
			// Each shot overwrites this, so it is the fourth that gets checked. Without a hero,
			// the priest is expected to aim 200 px to the left.
			偏差 = 目标.位置.x - (英雄 ? 英雄->world_position().x : -200);
		});
		直到([&] { return 发射时间.size() == 4; }, 3);
		ASSERT_EQ(发射时间.size(), 4) << 距离;
		EXPECT_NEAR(发射时间[3] - 发射时间[0], 3 * 它.连发法球间隔, 0.06);
		EXPECT_NEAR(偏差, 0, 20);
		EXPECT_FALSE(忙着(它));
		// The lambda refers to locals of this pass, so the priest must not outlive it.
		它.free_now();
		if (英雄) 英雄->free_now();
	}
}

TEST_F(Priest, one_hit_that_takes_most_of_his_health_starts_everything_in_order) {
	放上靶子(0);
	auto& 它 = 放上祭祀(200, 1);
	tree.step(0.1);
	它.属性节点->设置血量(它.属性节点->最大血量 / 4);
	tree.step(2 * Tree::fixed_step);
	EXPECT_EQ(战士().size(), 2);
	EXPECT_EQ(命中时间.size(), 1);
	EXPECT_EQ(法球数(), 0);
	// The orbs wait until the breath is over, although one hit has passed all three thresholds.
	tree.step(它.喷火动作时间 + 0.1);
	EXPECT_EQ(法球数(), 1);
}

TEST_F(Priest, is_hardened_for_a_while_by_the_first_hit_that_hurts) {
	auto& 它 = 放上祭祀(0, 1);
	auto 伤害 = [&] {
		double 之前 = 它.属性节点->血量;
		打(它, 100);
		return 之前 - 它.属性节点->血量;
	};
	// A hit that takes no health must not start the hardening, or the 5 s below would use it up.
	它.属性节点->设置完全免伤来源("test");
	EXPECT_EQ(伤害(), 0);
	它.属性节点->移除完全免伤来源("test");
	tree.step(5);
	EXPECT_EQ(伤害(), 50);
	tree.step(4.9);
	EXPECT_EQ(伤害(), 50);
	// This is 5.1 s after the first hit that hurt. The hit at 4.9 s was halved too, but it has not
	// prolonged the effect.
	tree.step(0.2);
	EXPECT_EQ(伤害(), 100);
	tree.step(6);
	EXPECT_EQ(伤害(), 100);
}

TEST_F(Priest, nothing_makes_a_breath_or_a_burst_last_for_ever) {
	for (double 生命 : {0.8, 0.3}) {
		招式<哥布林祭祀> 一招{"哥布林祭祀", 200};
		一招.设置 = [=](哥布林祭祀& 它) {
			它.child<Stats>("Stats")->血量 *= 生命;
			它.哥布林战士场景 = nullptr;
		};
		一招.进行中 = 忙着;
		一招.事后 = [](哥布林祭祀& 它) {
			if (它.移动节点) EXPECT_FALSE(它.移动节点->是否控制锁定() && !它.是否处于控制状态());
		};
		逐一打断(一招, {0, 0.3, 0.8});
	}
}

TEST_F(Priest, fights_the_same_way_at_every_speed) {
	招式<哥布林祭祀> 一招{"哥布林祭祀", 200, [](哥布林祭祀& 它) { 它.child<Stats>("Stats")->血量 *= 0.3; }, 忙着};
	对照速度(一招, 12);
}

TEST_F(Priest, leaves_out_what_his_scene_lacks) {
	放上靶子(0);
	auto& 它 = 放上祭祀(100, 0.3, [](哥布林祭祀& 它) {
		while (auto 计时器 = 它.first<Timer>()) 计时器->free_now();
		它.哥布林战士场景 = nullptr;
		它.喷火特效场景 = nullptr;
		它.灼烧状态 = nullptr;
	});
	tree.step(10);
	EXPECT_FALSE(忙着(它));
	EXPECT_GE(命中时间.size(), 3) << "he still has one breath and his staff";
}

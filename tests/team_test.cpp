#include "code/战斗/team_coordinator.h"
#include "tests/fighters.h"
#include "tests/partners.h"

namespace {
class Team : public 战场 {
protected:
	交战进程& 进程 = tree.root().make_child<交战进程>("Event_system");
	TeamCoordinator& 队伍 = tree.root().make_child<TeamCoordinator>("队伍");
	主角色& 战士 = 放上英雄("warrior_1", 1000);

	Team() { 进程.交战 = false; }
	// Makes this hero stand still. The other heroes walk on.
	void 站住(主角色& 角色) { 角色.移动节点->设置控制锁定来源("test", true); }
	static double 距离(主角色& 前, 主角色& 后) { return 前.position().x - 后.position().x; }
};
}

TEST_F(Team, the_ranger_keeps_his_distance_and_hurries_when_he_is_far_behind) {
	站住(战士);
	auto& 游侠 = 放上英雄("ranger_1", 600);
	tree.step(0.15);
	EXPECT_NEAR(游侠.移动节点->获取有效移动速度(), 战士.移动节点->获取有效移动速度() * 1.25, 0.01);
	tree.step(0.5);
	EXPECT_NEAR(游侠.移动节点->获取有效移动速度(), 战士.移动节点->获取有效移动速度(), 0.01);
	tree.step(2);
	EXPECT_NEAR(距离(战士, 游侠), 160, 12);
	EXPECT_FALSE(游侠.移动节点->是否正在移动());

	游侠.set_position({980, 游侠.position().y});
	tree.step(2);
	EXPECT_NEAR(距离(战士, 游侠), 160, 12);
	EXPECT_EQ(游侠.移动节点->获取朝向符号(), 1) << "he walks backwards";
}

TEST_F(Team, he_steps_back_when_he_is_struck_and_comes_close_after_an_event) {
	站住(战士);
	auto& 游侠 = 放上英雄("ranger_1", 840);
	tree.step(0.1);
	auto 击中 = [&](Id 类型) { 打(游侠, 0, [&](Record& 攻击) { 攻击.set(攻击键::攻击类型, 类型); }); };
	击中("远程");
	tree.step(0.5);
	EXPECT_NEAR(游侠.position().x, 840, 5);
	击中("近战");
	tree.step(0.4);
	EXPECT_LT(游侠.position().x, 770);
	tree.step(2);
	EXPECT_NEAR(距离(战士, 游侠), 160, 12) << "back in formation";

	进程.事件完成(*make_resource<EncounterEventResource>());
	tree.step(0.6);
	EXPECT_LT(距离(战士, 游侠), 80);
	tree.step(2);
	EXPECT_NEAR(距离(战士, 游侠), 160, 12);

	战士.移动节点->设置事件锁定(true);
	击中("近战");
	tree.step(0.5);
	EXPECT_NEAR(距离(战士, 游侠), 160, 12) << "the event has them both";
}

TEST_F(Team, in_a_fight_he_pushes_forward_until_he_sees_an_enemy_and_shoots_at_the_warriors) {
	站住(战士);
	auto& 游侠 = 放上英雄("ranger_1", 840);
	进程.交战 = true;
	tree.step(0.2);
	EXPECT_GT(游侠.position().x, 850);
	ASSERT_TRUE(武器(游侠).提供者);
	EXPECT_EQ(武器(游侠).提供者->获取优先攻击目标(), nullptr);

	auto& 敌 = 放上敌人(1080);
	tree.step(0.5);
	EXPECT_FALSE(游侠.移动节点->是否正在移动());
	EXPECT_EQ(武器(游侠).提供者->获取优先攻击目标(), 敌.受击框.get());
	敌.属性节点->血量 = 0;
	EXPECT_EQ(武器(游侠).提供者->获取优先攻击目标(), nullptr) << "a body is no target";
}

TEST_F(Team, in_a_fight_he_does_not_walk_up_to_an_enemy_whom_he_cannot_see_for_a_moment) {
	站住(战士);
	auto& 游侠 = 放上英雄("ranger_1", 840);
	auto& 敌人 = 放上敌人(1060);
	进程.交战 = true;
	tree.step(0.5);
	const double 站处 = 游侠.position().x;
	敌人.受击框->设置临时碰撞禁用(true); // like a charging dragon's
	tree.step(0.3);
	EXPECT_NEAR(游侠.position().x, 站处, 1);
	敌人.受击框->设置临时碰撞禁用(false);
	敌人.set_position({1060, -150}); // like a slime king's leap
	tree.step(0.3);
	EXPECT_NEAR(游侠.position().x, 站处, 1);
	游侠.移动节点->设置朝向符号(-1); // as a cast at somebody behind him does
	tree.step(0.1);
	EXPECT_EQ(游侠.移动节点->获取朝向符号(), 1) << "he would never see the enemy again";
}

TEST_F(Team, each_new_ranger_belongs_to_the_party_until_he_is_down) {
	站住(战士);
	tree.step(0.1);
	auto 后撤 = [&](主角色& 游侠) {
		double 之前 = 游侠.position().x;
		打(游侠, 0, [&](Record& 攻击) { 攻击.set(攻击键::攻击类型, "近战"); });
		tree.step(0.2);
		return 游侠.position().x < 之前 - 20;
	};
	auto& 第一个 = 放上英雄("ranger_1", 840);
	EXPECT_FALSE(队伍.后排角色);
	tree.step(1.1);
	EXPECT_TRUE(后撤(第一个));
	第一个.free_now();
	auto& 第二个 = 放上英雄("ranger_1", 840);
	tree.step(1.1);
	EXPECT_TRUE(后撤(第二个));

	第二个.进入等待休息站复活状态();
	tree.step(0.1);
	EXPECT_FALSE(武器(第二个).提供者);
	第二个.尝试休息站复活();
	tree.step(0.1);
	EXPECT_TRUE(武器(第二个).提供者);
	EXPECT_TRUE(后撤(第二个));
}

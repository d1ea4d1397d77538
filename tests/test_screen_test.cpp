#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/调试/战斗调试面板.h"
#include "objects/screen/test_screen.h"
#include "objects/组件/战斗/主视口窗.h"
#include "objects/组件/战斗/弹窗.h"
#include "tests/kit.h"

namespace {
class TestScreenTest : public testing::Test {
protected:
	TestTree tree;
	TestScreen* 场景 = nullptr;

	// Opens the screen. `设置` changes its fields first, as a scene in data/ could do.
	void 进入(std::function<void(TestScreen&)> 设置 = [](TestScreen&) {}) {
		add_singletons(tree.root());
		tree.node_added.connect(tree.root(), [=](Node& 节点) {
			if (auto 新的 = dynamic_cast<TestScreen*>(&节点)) 设置(*新的);
		});
		tree.change_scene("objects/screen/test_screen");
		tree.step(0.1);
		场景 = dynamic_cast<TestScreen*>(tree.current_scene());
		ASSERT_TRUE(场景 && 战士());
	}
	主角色* 战士() { return 主角色::查找(tree, "warrior_1"); }
	主角色* 游侠() { return 主角色::查找(tree, "ranger_1"); }
	战斗者& 骷髅() { return *场景->find<战斗者>(场景->骷髅路径); }
	Event_system& 系统() { return *singleton<Event_system>(tree.root()); }
	std::vector<std::uint32_t> 碰撞(Node& 谁) {
		std::vector<std::uint32_t> 全部;
		谁.each(
		    [&](Node& 节点) {
			    if (auto 对象 = dynamic_cast<Collider*>(&节点)) 全部.insert(全部.end(), {对象->layer(), 对象->mask()});
		    },
		    true);
		return 全部;
	}
};

bool 碰得到(const std::vector<std::uint32_t>& 碰撞) {
	return std::ranges::any_of(碰撞, [](auto 位) { return 位 != 0; });
}

TEST_F(TestScreenTest, is_a_battle_that_nobody_disturbs) {
	进入();
	auto& 属性 = *战士()->属性节点;
	EXPECT_EQ(std::pair(属性.血量, 属性.最大血量), std::pair(999999.0, 999999.0));
	EXPECT_EQ(std::pair(属性.精力, 属性.最大精力), std::pair(9999.0, 9999.0));
	EXPECT_TRUE(场景->first<战斗调试面板>()->visible());
	EXPECT_FALSE(骷髅().visible() || 碰得到(碰撞(骷髅())) || 骷髅().in_group("敌人") || 游侠());
	const double x = 战士()->position().x;
	tree.step(3);
	EXPECT_GT(战士()->position().x, x + 300); // the warrior has walked past the skeleton
	EXPECT_FALSE(系统().获取当前事件资源());

	战士()->属性节点->设置血量(0);
	EXPECT_FALSE(仍存活(战士()));
}

TEST_F(TestScreenTest, the_warrior_casts_again_after_a_second) {
	进入();
	auto& 释放器 = *战士()->child<SkillCaster>("SkillCaster");
	释放器.添加技能(tree.resources().load<SkillData>("objects/技能/战士/战吼"));
	释放器.设置技能冷却(0, 8);
	EXPECT_EQ(释放器.获取技能实例(0)->cooldown_left, 1);
	tree.step(1.1);
	EXPECT_TRUE(释放器.获取技能实例(0)->can_cast());
	场景->设置冷却上限启用(false);
	释放器.设置技能冷却(0, 8);
	EXPECT_EQ(释放器.获取技能实例(0)->cooldown_left, 8);
}

TEST_F(TestScreenTest, levels_come_only_when_forced_and_leave_him_as_strong) {
	进入();
	auto& 等级 = *战士()->child<LevelNode>("Level_node");
	等级.增加经验(100000);
	EXPECT_EQ(等级.当前等级, 1);
	EXPECT_TRUE(等级.调试强制升级一级());
	EXPECT_EQ(等级.当前等级, 2);
	EXPECT_EQ(战士()->属性节点->血量, 999999);
	EXPECT_EQ(战士()->属性节点->精力, 9999);
}

TEST_F(TestScreenTest, the_ranger_comes_and_goes) {
	进入([](TestScreen& 场景) {
		场景.启用队友角色 = true;
		场景.允许主角色死亡 = false;
	});
	ASSERT_TRUE(游侠());
	EXPECT_EQ(游侠()->scale(), 战士()->scale());
	EXPECT_LT(游侠()->position().x, 战士()->position().x - 300);
	auto& 她 = *游侠();
	const auto 之前 = 碰撞(她);
	for (int i = 0; i < 2; i++) {
		场景->启用队友角色 = false;
		场景->_配置队友角色();
		EXPECT_FALSE(她.visible() || 她.runs() || 碰得到(碰撞(她)) || 她.in_group("主角色"));
		场景->启用队友角色 = true;
		场景->_配置队友角色();
		EXPECT_TRUE(她.visible() && 她.runs() && 她.in_group("主角色"));
		EXPECT_EQ(碰撞(她), 之前);
	}
	for (auto 谁 : {战士(), 游侠()}) {
		谁->属性节点->设置血量(0);
		tree.step(0.5);
		EXPECT_EQ(谁->属性节点->血量, 1);
	}
}

TEST_F(TestScreenTest, the_skeleton_can_be_fought) {
	进入([](TestScreen& 场景) { 场景.初始骷髅启用 = true; });
	EXPECT_EQ(骷髅().属性节点->血量, 999999);
	tree.step(4);
	EXPECT_LT(骷髅().属性节点->血量, 999999);
}

TEST_F(TestScreenTest, a_legion_comes_every_five_seconds_unless_one_is_there) {
	进入([](TestScreen& 场景) { 场景.自动生成怪物军团 = true; });
	tree.set_speed(1); // back to normal, since the party hurries while there is no fight
	tree.step(4.5);
	EXPECT_FALSE(系统().调试事件启动中());
	tree.step(0.5);
	ASSERT_TRUE(系统().调试事件启动中());
	const int 序号 = 系统().获取当前事件运行序号();
	tree.step(6);
	EXPECT_EQ(系统().获取当前事件运行序号(), 序号);
	系统().调试停止当前事件();
	tree.step(5);
	EXPECT_GT(系统().获取当前事件运行序号(), 序号);
}

TEST_F(TestScreenTest, of_two_stone_altars_the_one_with_miracles_comes) {
	LogCapture 日志;
	进入([](TestScreen& 场景) { 场景.生成石质祭坛圣遗物 = 场景.生成石质祭坛奇迹物 = true; });
	EXPECT_EQ(系统().获取当前事件资源(), 场景->石质祭坛奇迹物事件资源);
	EXPECT_TRUE(日志.has(LogLevel::Info, "[test_screen] 石质祭坛事件已启动：祭坛上摆着奇迹物"));
}

TEST_F(TestScreenTest, a_core_altar_lets_the_warrior_choose) {
	进入([](TestScreen& 场景) {
		场景.生成核心祭坛 = true;
		auto 释放器 = 场景.find<SkillCaster>("中心点/物理中心点/战士1/SkillCaster");
		释放器->技能数据列表 = {场景.tree()->resources().load<SkillData>("objects/技能/战士/裂地斩")};
	});
	auto& 界面 = *场景->child<主视口窗>("主视口窗");
	for (double 秒 = 0; 秒 < 5 && !tree.paused(); 秒 += 0.1) tree.step(0.1);
	EXPECT_TRUE(tree.paused() && 界面.是否打开(弹窗名::核心选择界面));
}
}

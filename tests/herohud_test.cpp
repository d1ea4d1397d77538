#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"
#include "engine/ui/boxes.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/status_board.h"
#include "objects/组件/护甲条.h"
#include "objects/组件/血条.h"
#include "tests/kit.h"

namespace {
// Somebody with nothing but numbers, statuses and a bar for them.
struct 一人 {
	Node2D& 角色;
	Stats& 属性;
	StatusController& 状态;
	血条& 条;

	explicit 一人(TestTree& tree, Vec2 位置 = {}, Vec2 条位置 = {-11, -40}, bool 是英雄 = false)
	    : 角色(*new Node2D), 属性(角色.make_child<Stats>("Stats")),
	      状态(角色.make_child<StatusController>("StatusController")),
	      条(角色.add(make_scene<血条>(tree, "objects/组件/血条"))) {
		条.set_position(条位置);
		角色.set_position(位置);
		角色.set_scale({3, 3});
		if (是英雄) 角色.join_group("主角色");
		tree.root().add(std::unique_ptr<Node>(&角色));
	}
	护甲条& 护甲() const { return *条.child<护甲条>("护甲条"); }
	// The boards in their row, from the left.
	std::vector<StatusBoard*> 状态板() const {
		std::vector<StatusBoard*> 全部;
		for (Node* 板 : 条.状态栏->children()) 全部.push_back(static_cast<StatusBoard*>(板));
		return 全部;
	}
	void 加状态(Id 名称, double 持续时间) {
		状态.添加状态(条.tree()->resources().load<StatusData>(Id("objects/状态/" + 名称.str())), 持续时间);
	}
};
}

// --- Health bars

TEST(HealthBar, slides_to_each_new_value_and_goes_with_its_owner) {
	TestTree tree;
	一人 甲(tree);
	EXPECT_EQ(甲.条.value(), 100);
	tree.step(0.1);
	EXPECT_FALSE(甲.条.frame_enabled()) << "nothing moves";

	甲.属性.设置血量(60);
	EXPECT_EQ(甲.条.value(), 100);
	tree.step(0.11);
	EXPECT_NEAR(甲.条.value(), 70, 2) << "fast at first";
	甲.属性.设置血量(80); // on the way: from where it is now
	tree.step(0.2);
	EXPECT_EQ(甲.条.value(), 80);
	tree.step(1);
	EXPECT_FALSE(甲.条.frame_enabled()) << "what it had lost has run off";

	甲.属性.缩放血量上限(2);
	EXPECT_EQ(甲.条.highest(), 200);
	甲.条.启用血量动画 = false;
	甲.属性.设置血量(50);
	EXPECT_EQ(甲.条.value(), 50);
	甲.条.启用血量动画 = true;
	甲.属性.设置血量(0);
	EXPECT_FALSE(甲.条.visible());
	tree.step(0.5);
	EXPECT_EQ(甲.条.value(), 50) << "it stands where it was";
}

TEST(HealthBar, is_hidden_where_there_is_no_health) {
	TestTree tree;
	auto& 无属性 = tree.root().make_child<Node2D>("无").add(make_scene<血条>(tree, "objects/组件/血条"));
	EXPECT_FALSE(无属性.visible());
	tree.step(0.1);
	EXPECT_FALSE(无属性.child<护甲条>("护甲条")->visible());
}

TEST(HealthBar, keeps_one_height_with_the_heroes_while_its_owner_hops_and_turns) {
	TestTree tree;
	一人 英雄(tree, {100, 400}, {-11, -40}, true);
	一人 敌人(tree, {300, 400}, {-11, -20});
	EXPECT_NEAR(敌人.条.world_position().distance_to({267, 280}), 0, 1e-6) << "in line with the hero's";
	敌人.角色.set_position({350, 200});
	敌人.角色.set_rotation(1);
	敌人.角色.set_scale({-3, 3});
	Transform 位置 = 敌人.条.world_transform();
	EXPECT_NEAR(位置.origin.distance_to({317, 280}), 0, 1e-6);
	EXPECT_NEAR((位置.x - Vec2{1.5, 0}).length() + (位置.y - Vec2{0, 1.5}).length(), 0, 1e-6);
	// Drawn between two fixed steps, he takes it with him.
	英雄.角色.set_interpolated(true);
	tree.frame(1.5 * Tree::fixed_step);
	英雄.角色.set_position({120, 300});
	EXPECT_NEAR(英雄.条.drawn_position().x, 英雄.角色.drawn_position().x - 33, 1e-6);
	EXPECT_NEAR(英雄.条.drawn_position().y, 280, 1e-6);
}

TEST(HealthBar, shows_a_board_for_each_status_and_uses_them_again) {
	TestTree tree;
	一人 甲(tree);
	甲.加状态("灼烧", 1);
	tree.step(0.02);
	EXPECT_TRUE(甲.条.状态栏->visible());
	甲.加状态("战吼", 5);
	ASSERT_EQ(甲.状态板().size(), 2u);
	auto 先 = 甲.状态板()[0], 后 = 甲.状态板()[1];
	auto 战吼板 = 后->图标->picture() == 甲.状态.获取状态列表()[1].data->状态图标 ? 后 : 先;
	tree.step(1.6);
	EXPECT_EQ(甲.状态.获取状态列表().size(), 1u);
	EXPECT_EQ(甲.状态板()[0]->visible() + 甲.状态板()[1]->visible(), 1);
	EXPECT_EQ(甲.状态板()[0], 战吼板) << "what is left moves up";
	甲.加状态("晕眩", 1);
	EXPECT_EQ(甲.状态板().size(), 2u) << "the free one was taken";
	甲.状态.清除全部状态();
	EXPECT_FALSE(甲.条.状态栏->visible());
}

TEST(HealthBar, flashes_its_statuses_at_every_hit_and_heal) {
	TestTree tree;
	一人 甲(tree);
	甲.加状态("战吼", 50);
	tree.step(0.5);
	auto 亮 = [&] { return 甲.状态板()[0]->tint.r > 1.2; };
	for (auto& 动作 : std::initializer_list<std::function<void()>>{
	         [&] { 甲.属性.设置血量(50); }, [&] { 甲.属性.设置血量(70); }, [&] { 甲.状态.闪烁提示("攻击"); }}) {
		EXPECT_FALSE(亮());
		动作();
		EXPECT_TRUE(亮());
		tree.step(0.5);
	}
	甲.属性.缩放血量上限(1);
	EXPECT_FALSE(亮());
}

TEST(ArmourBar, is_there_while_it_can_be_seen) {
	TestTree tree;
	一人 甲(tree);
	tree.step(0.1);
	甲.属性.设置最大护甲值(100);
	甲.属性.设置护甲值(1); // less than half a pixel of 40
	EXPECT_FALSE(甲.护甲().visible());
	甲.属性.设置护甲值(50);
	EXPECT_TRUE(甲.护甲().visible());
	EXPECT_EQ(甲.护甲().value(), 0) << "it grows from nothing";
	tree.step(0.25);
	EXPECT_EQ(甲.护甲().value(), 50);
	甲.属性.设置护甲值(30);
	tree.step(0.15);
	EXPECT_EQ(甲.护甲().value(), 30);
	甲.属性.设置护甲值(0);
	EXPECT_FALSE(甲.护甲().visible());
}

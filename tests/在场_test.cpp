/*
 * Places named fighters at known distances and checks who is found, who leads and who is hit.
 * Lists are compared as joined names, so the order counts as well as the members. The last test
 * changes the tree in the middle of an area hit.
 */
#include "code/战斗/在场.h"
#include "tests/fighters.h"

namespace {
class Present : public 战场 {
protected:
	敌人& 放(Id 名称, double x) {
		return 放上敌人<敌人>(x, [=](敌人& 新的) { 新的.set_name(名称); });
	}
	template <class T> static std::string 名单(const 在场者<T>& 全部) {
		std::string 名称;
		for (T& 谁 : 全部) 名称 += 谁.name().str();
		return 名称;
	}
};
}

TEST_F(Present, finds_those_who_live_by_place_and_distance) {
	放("甲", -60), 放("乙", 100), 放("丙", 110), 放("丁", 111);
	// Both are still in the tree, one without health and one waiting to be freed, and neither may
	// be found.
	放("死者", 5).属性节点->血量 = 0;
	放("将走", 6).free_later();
	const double y = -20.05;
	const Vec2 中心{0, y};
	auto 活着的 = [&] { return 在场敌人(tree); };
	EXPECT_EQ(名单(活着的()), "甲乙丙丁");
	EXPECT_EQ(名单(活着的().圆内(中心, 110)), "甲乙丙") << "the edge belongs to it";
	// Reaches from -60 to 100, and both edges belong to it.
	EXPECT_EQ(名单(活着的().矩形内({{-60, y}, {160, 0}})), "甲乙");
	EXPECT_EQ(名单(活着的().前方({100, y}, 1)), "丙丁") << "who stands at the very place isn't in front";
	// Only 甲 is on this side, and 60 is outside the radius of 50.
	EXPECT_EQ(名单(活着的().前方({100, y}, -1).圆内(中心, 50)), "");
	EXPECT_EQ(活着的().最近(中心)->name().str(), "甲");
	EXPECT_EQ(活着的().前方(中心, 1).最近(中心)->name().str(), "乙");
	EXPECT_EQ(活着的().最近([](战斗者&) { return 0; })->name().str(), "甲") << "of equals, the first";
	EXPECT_EQ(活着的().圆内({5000, 0}, 100).最近(中心), nullptr);

	tree.root().child("甲")->leave_group("敌人");
	tree.root().child("甲")->join_group("我方");
	EXPECT_EQ(名单(活着的()) + 名单(在场敌人(tree, "我方")), "乙丙丁甲");
}

TEST_F(Present, the_warrior_leads_wherever_he_is_drawn_until_he_is_down) {
	EXPECT_EQ(领队(tree), nullptr);
	auto &游侠 = 放上英雄("ranger_1", 0), &战士 = 放上英雄("warrior_1", 100);
	EXPECT_EQ(领队(tree), &战士);
	EXPECT_EQ(在场英雄(tree).除了(&战士).第一个(), &游侠);
	战士.属性节点->设置等待休息站复活(true); // the warrior counts as fallen, although he has health left
	EXPECT_EQ(领队(tree), &游侠);
	EXPECT_EQ(在场英雄(tree).除了(&游侠).第一个(), nullptr);
	// The whole party includes the fallen, unlike the heroes present.
	EXPECT_EQ(全队(tree).列表(), (std::vector<主角色*>{&游侠, &战士}));
}

// A hit may change its attack data, kill other enemies and add new ones.
TEST_F(Present, all_are_hit_once_with_data_of_their_own) {
	struct 易爆 : 敌人 {
		std::function<void()> 爆炸;
		void 记录敏捷接敌攻击者(const Record&) override {}
		void 处理受击反馈(const Record& 攻击数据, const HitResult&) override {
			EXPECT_EQ(攻击数据.get(攻击键::基础伤害), 10);
			if (爆炸) 爆炸();
		}
	};
	Ref<敌人> 被炸飞 = 放("乙", 20);
	放上敌人<易爆>(10, [&](易爆& 甲) {
		甲.set_name("甲");
		甲.爆炸 = [&] {
			放("新来", 12);
			if (被炸飞) 被炸飞->free_now();
			tree.root().child<敌人>("丙")->属性节点->设置血量(0);
		};
	}).move_to(0);
	放("丙", 30), 放("丁", 40), 放("远处", 500);
	Record 攻击;
	攻击.set(攻击键::基础伤害, 10.0);
	std::string 命中;
	在场敌人(tree).圆内({0, -20}, 100).全部受击(攻击, [&](战斗者& 谁, const HitResult& 结果) {
		命中 += 谁.name().str() + std::to_string(int(结果.最终伤害));
	});
	// 乙 is freed and 丙 is dead before their turn, and the newcomer at 12 joined too late, though
	// he stands within the circle.
	EXPECT_EQ(命中, "甲10丁10");
}

#pragma once
#include "code/战斗/在场.h"
#include "code/武器/武器组件.h"
#include "tests/enemies.h"

// Checks for enemies with special moves: the fight goes on whatever interrupts a move, and a move has the same course
// at every game speed.
class 招式场 : public 种类场 {
protected:
	template <class T> struct 招式 {
		Id 种类;
		double 距离;                              // distance to the hero when the fight begins
		std::function<void(T&)> 设置;             // makes the move begin within 3 s
		std::function<bool(const T&)> 进行中;     // whether the move is still going on; it must end within 3 s
		std::function<void(T&)> 事后 = [](T&) {}; // checks that the move has left nothing behind
	};

	template <class T> void 逐一打断(const 招式<T>& 一招, std::initializer_list<double> 时刻) {
		for (auto& 一种 : 全部干预())
			for (double 时间 : 时刻) {
				SCOPED_TRACE(一招.种类.str() + " " + 一种.名称 + " after " + std::to_string(时间));
				Ref<主角色> 目标 = 放上靶子(0);
				auto& 另一人 = 放上靶子(-300, "ranger_1");
				Ref<T> 它 = 放上种类<T>(一招.种类, 一招.距离, 一招.设置);
				ASSERT_LT(直到([&] { return 一招.进行中(*它); }, 3), 3);
				tree.step(时间);
				一种.做(*它, *目标);
				tree.step(Tree::fixed_step); // removes the nodes that the interruption has freed
				EXPECT_LT(直到([&] { return !它 || 它->已死亡() || !一招.进行中(*它); }, 3), 3);
				if (它) 一招.事后(*它);
				const bool 已死 = 它 && 它->已死亡();
				if (已死) EXPECT_EQ(它->mask(), 它->死亡后碰撞遮罩);
				if (已死) EXPECT_LT(直到([&] { return !它; }, 5), 5) << "the dead leave";
				if (目标 && !它) EXPECT_TRUE(目标->exceptions().empty());
				命中时间.clear();
				if (一种.继续战斗) EXPECT_LT(直到([&] { return !命中时间.empty(); }, 20), 20);
				EXPECT_FALSE(另一人.是否处于失去目标状态() || 另一人.是否处于控制状态());
				清场();
			}
	}

	// Checks that an enemy which has leapt through heroes collides with them again once it stands apart from them.
	void 又会碰撞(敌人& 它) {
		它.set_position({500, -0.05});
		tree.step(0.05);
		const auto 原样 = tree.resources().load<PackedScene>(它.种类)->make<敌人>();
		if (!它.已死亡()) EXPECT_EQ(它.mask(), 原样->mask());
		for (const 主角色& 谁 : 全队(tree)) EXPECT_TRUE(谁.exceptions().empty());
	}

	// Compares two fights, at game speeds 1 and 1.5: the enemy's position and both healths must agree in every step.
	template <class T> void 对照速度(const 招式<T>& 一招, double 时间) {
		auto 经过 = [&](double 速度) {
			tree.random().seed(7);
			auto& 英雄 = 放上靶子(0);
			auto& 它 = 放上种类<T>(一招.种类, 一招.距离, 一招.设置);
			auto& 钟 = tree.root().make_child<每步>("钟");
			std::vector<std::array<double, 4>> 记录;
			bool 出过招 = false;
			钟.做 = [&] {
				出过招 |= 一招.进行中(它);
				记录.push_back(
				    {double(一招.进行中(它)), 它.world_position().x, 英雄.属性节点->血量, 它.属性节点->血量});
			};
			tree.set_speed(速度);
			while (钟.步 < int(时间 / Tree::fixed_step)) tree.frame(Tree::fixed_step);
			tree.set_speed(1);
			EXPECT_TRUE(出过招);
			清场();
			return 记录;
		};
		auto 快 = 经过(1.5), 慢 = 经过(1);
		auto [不同, 这时] = std::ranges::mismatch(快, 慢);
		if (不同 == 快.end() || 这时 == 慢.end()) return;
		ADD_FAILURE() << 一招.种类.str() << " in step " << 不同 - 快.begin() << ": " << testing::PrintToString(*不同)
		              << " and " << testing::PrintToString(*这时);
	}

private:
	// Removes everything but the ground, including projectiles and summoned enemies.
	void 清场() {
		while (tree.root().children().size() > 1) tree.root().children().back()->free_now();
	}

	class 每步 : public Node {
	public:
		std::function<void()> 做;
		int 步 = 0;
		void fixed(double) override { 步++, 做(); }
	};
	struct 干预 {
		const char* 名称;
		std::function<void(敌人&, 主角色&)> 做;
		bool 继续战斗 = true;
	};
	std::vector<干预> 全部干预() {
		return {
		    {"stunned", [this](敌人& 它, 主角色&) { 晕眩(它, 0.5); }},
		    {"stunned and released at once",
		     [](敌人& 它, 主角色&) {
			     它.设置控制状态来源("test", true);
			     它.设置控制状态来源("test", false);
		     }},
		    {"thrown back",
		     [](敌人& 它, 主角色&) { 打(它, 1, [](Record& 攻击) { 攻击.set(攻击键::击退值, 400.0); }); }},
		    {"held by an event for a moment",
		     [this](敌人& 它, 主角色&) {
			     它.移动节点->设置事件锁定(true);
			     tree.step(0.3);
			     它.移动节点->设置事件锁定(false);
		     }},
		    {"brought round to the right", [](敌人& 它, 主角色&) { 它.移动节点->准备从右侧重新进场(); }},
		    {"moved to another place in the tree",
		     [this](敌人& 它, 主角色&) { 它.reparent(tree.root().make_child<Node2D>("别处")); }},
		    {"all freed whom he has called",
		     [this](敌人& 它, 主角色&) {
			     for (敌人& 谁 : 在场敌人<敌人>(tree).除了(&它)) 谁.free_later();
		     }},
		    {"his hero killed", [](敌人&, 主角色& 英雄) { 打死(英雄); }},
		    {"his hero freed", [](敌人&, 主角色& 英雄) { 英雄.free_later(); }},
		    {"killed", [](敌人& 它, 主角色&) { 打(它, 1e9); }, false},
		    {"freed", [](敌人& 它, 主角色&) { 它.free_later(); }, false},
		    {"without legs", [](敌人& 它, 主角色&) { 它.移动节点->free_now(); }, false},
		    {"without a weapon",
		     [](敌人& 它, 主角色&) {
			     if (auto 组件 = dynamic_cast<Node*>(它.武器控制节点.get())) 组件->parent()->free_now();
		     },
		     false},
		};
	}
};

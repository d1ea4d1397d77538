/*
 * Gives tests a small battlefield where fighters can be hit and watched without real weapons.
 * Tests derive from 战场, put heroes from the game's scenes or enemies built here on the floor, and
 * then strike them with 打 or read what their 测试武器 has recorded. A fighter is complete before it
 * joins the tree.
 */
#pragma once
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/敌人.h"
#include "code/战斗/行动限制.h"
#include "code/武器/武器.h"
#include "code/武器/武器组件.h"
#include "code/物品/equip_node.h"
#include "engine/physics/ray.h"
#include "engine/time/animation_player.h"
#include "tests/kit.h"

// A weapon that only records its swings: the time of each, and its place in the combo.
class 测试武器 : public Node, public 武器组件 {
public:
	struct 一击 {
		double 时间;
		int 序号, 上限;
		bool 末击, 连招;
	};
	bool 手动开始攻击() override { return 挥动(false); }
	bool 手动开始连招攻击() override { return 挥动(true); }
	bool 是否支持连招攻击() const override { return 有连招; }
	bool 是否正在攻击() const override { return false; }
	void 停止攻击并重置() override { 停止次数++; }
	void 设置自动攻击启用(bool 是否启用) override { 自动攻击 = 是否启用; }
	double 获取武器攻击频率() const override { return 0; }
	void 设置技能动作锁定(bool) override {}
	bool 尝试开始死亡抛飞(const Record&) override { return 已抛飞 = true; }
	bool 正在死亡抛飞() const override { return 已抛飞; }
	void 设置优先目标提供者(Ref<优先目标提供者> 新的) override { 提供者 = 新的; }

	std::vector<一击> 挥击;
	bool 有连招 = false, 拒绝 = false, 自动攻击 = true, 已抛飞 = false;
	int 停止次数 = 0;
	Ref<优先目标提供者> 提供者;

private:
	bool 挥动(bool 连招) {
		// A refused swing leaves no record, so 挥击 holds just the swings that were accepted.
		if (拒绝) return false;
		// The weapon must hang somewhere below a 战斗者, which knows the place in the combo.
		Record 快照 = ancestor<战斗者>()->获取当前普通攻击连击快照();
		挥击.push_back({double(tree()->fixed_number()) * Tree::fixed_step, 快照.get(攻击键::本轮连击序号),
		                快照.get(攻击键::本轮连击上限), 快照.get(攻击键::是否连击末击), 连招});
		return true;
	}
};

// A floor, whose top is at y = 0, and fighters to put on it. Enemies stand still, look to the left, and see 60 px far.
class 战场 : public testing::Test {
protected:
	TestTree tree;

	战场() {
		auto& 地面 = tree.root().make_child<StaticBody>("地面");
		地面.make_child<Shape>("形").set_size({100000, 100});
		地面.set_position({0, 50});
	}

	template <class T = 敌人> T& 放上敌人(double x, const std::function<void(T&)>& 设置 = {}) {
		auto 新的 = std::make_unique<T>();
		装配(*新的);
		// The body is 40 px high, so its lower edge is at -20.05 + 20 = -0.05, just above the
		// floor.
		新的->set_position({x, -20.05});
		// Runs when all parts exist but the enemy is not in the tree yet, so a test can still
		// change health or add nodes before the fight sees it.
		if (设置) 设置(*新的);
		return tree.root().add(std::move(新的));
	}

	// One of the game's heroes, with a 测试武器 in his hand.
	主角色& 放上英雄(Id 标识, double x) {
		auto 新的 = tree.resources().load<PackedScene>(Id("objects/角色/" + 标识.str()))->make<主角色>();
		新的->set_position({x, -0.05});
		新的->set_scale({3, 3});
		// Without this, the hero would also get his usual equipment beside the recording weapon.
		新的->child<EquipNode>("Equip_node")->初始装备.clear();
		新的->child("graphics")->make_child<测试武器>("武器");
		return tree.root().add(std::move(新的));
	}

	static 测试武器& 武器(战斗者& 角色) { return *角色.first<测试武器>(); }
	static HitResult 打(战斗者& 角色, double 伤害, const std::function<void(Record&)>& 补充 = {}) {
		Record 攻击;
		攻击.set(攻击键::基础伤害, 伤害);
		攻击.set(攻击键::是否真实伤害, true);
		攻击.set(攻击键::忽略无敌, true);
		// Comes after the defaults, so a test can override them. Without changes the hit does true
		// damage and lands even on an invincible fighter.
		if (补充) 补充(攻击);
		return 角色.受击框->受到武器伤害(攻击);
	}
	static double 失血(const 战斗者& 谁) { return 谁.属性节点->最大血量 - 谁.属性节点->血量; }
	// Empty when nothing is playing, even if a clip has been played before.
	static std::string 动画(战斗者& 角色) { return 角色.动画播放器->playing() ? 角色.动画播放器->current().str() : ""; }

private:
	static void 装配(敌人& 新的) {
		新的.set_layer(layers::EnemyBodies);
		新的.set_mask(layers::World);
		新的.make_child<Shape>("形").set_size({20, 40});
		新的.make_child<Node2D>("graphics").make_child<Area>("武器").make_child<测试武器>("攻击");
		auto& 受击框 = 新的.make_child<HurtBox>("HurtBox");
		受击框.set_layer(layers::EnemyHurtBoxes);
		// The box looks for nothing itself; others find it by its layer.
		受击框.set_mask(0);
		受击框.make_child<Shape>("形").set_size({20, 40});
		auto& 射线 = 新的.make_child<Ray>("敌人检测线");
		射线.target = {-60, 0};
		射线.mask = layers::HeroHurtBoxes;
		新的.make_child<Stats>("Stats");
		新的.make_child<BasicMoveNode>("Basic_move_node").自动前进方向 = ForwardDirection::LEFT;
		auto& 动画 = 新的.make_child<AnimationPlayer>("动画");
		动画.fixed_time = true;
		片段(动画, "idle", 1, true);
		片段(动画, "hurt", 0.3, false);
		片段(动画, "die", 0.2, false);
	}
	// Sets only the length and the loop, which is enough for tests that ask which clip is playing
	// and for how long.
	static void 片段(AnimationPlayer& 动画, Id 名称, double 时长, bool 循环) {
		auto& 新的 = 动画.edit(名称);
		新的.length = 时长;
		新的.loop = 循环;
	}
};

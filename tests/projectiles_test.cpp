#include "code/武器/arrow_projectile.h"
#include "code/武器/necro_smoke_vfx_pool.h"
#include "code/武器/死灵法球.h"
#include "code/武器/死灵黑烟.h"
#include "code/武器/火焰球.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/status_instance.h"
#include "engine/draw/particles.h"
#include "tests/fighters.h"

namespace {
using 状态 = ArrowProjectile::运行状态;

// The floor's top is at y = 0; enemies are 20 × 40 px large and stand on it.
class 投射物测试 : public 战场 {
protected:
	投射物池& 池 = tree.root().make_child<投射物池>("投射物池");
	Res<PackedScene> 箭场景 = tree.resources().load<PackedScene>("objects/weapon_add_item/箭矢");
	Node2D& 射手 = tree.root().make_child<Node2D>("射手");

	// Shoots an arrow straight ahead from (0, −20) at 600 px/s, with the default settings.
	ArrowProjectile& 射箭(const std::function<void(ArrowProjectile&, 投射物配置&)>& 设置 = {}) {
		auto& 箭 = tree.root().make_child<ArrowProjectile>("箭");
		投射物配置 配置 = 普通配置();
		配置.初始速度 = Vec2{600, 0};
		配置.最大飞行时间 = 1;
		if (设置) 设置(箭, 配置);
		箭.初始化投射物(配置);
		return 箭;
	}
	template <class T> T& 射球(敌人* 目标, const std::function<void(T&, 投射物配置&)>& 设置 = {}) {
		auto& 球 = tree.root().make_child<T>("球");
		投射物配置 配置 = 普通配置();
		配置.锁定目标位置 = false;
		配置.攻击遮罩 = layers::EnemyHurtBoxes;
		配置.额外飞行速度 = 260;
		if (目标) {
			配置.目标节点 = *目标;
			配置.目标受击区域 = 目标->受击框;
			配置.目标位置 = 目标->position();
		}
		if (设置) 设置(球, 配置);
		球.初始化投射物(配置);
		return 球;
	}
	void 抽签(std::initializer_list<Random::Draw> 结果) {
		while (tree.random().scripted()) tree.random().real();
		tree.random().script(结果);
	}
	void 步进(int 步数) { tree.step(步数 * Tree::fixed_step); }

private:
	投射物配置 普通配置() {
		投射物配置 配置;
		配置.发射者 = 射手;
		配置.起点 = Vec2{0, -20};
		配置.攻击数据.set(攻击键::基础伤害, 10);
		配置.攻击数据.set(攻击键::是否真实伤害, true);
		return 配置;
	}
};
}

TEST_F(投射物测试, arrows_come_back_and_fly_again) {
	std::vector<Ref<Node>> 飞过;
	for (int i = 0; i < 投射物池::对象池上限 + 1; i++) 飞过.push_back(tree.root().add(池.获取投射物实例(箭场景)));
	for (auto& 箭 : 飞过) 池.归还(*箭);
	池.归还(*飞过[0]);
	步进(1);
	EXPECT_FALSE(飞过.back());
	auto 统计 = 池.获取对象池统计();
	EXPECT_EQ(统计.空闲箭矢, 投射物池::对象池上限);
	EXPECT_EQ(统计.场景桶数, 1);

	auto 再用 = 池.获取投射物实例(箭场景);
	EXPECT_EQ(再用.get(), 飞过[投射物池::对象池上限 - 1].get());
	EXPECT_EQ(池.获取对象池统计().空闲箭矢, 投射物池::对象池上限 - 1);

	// The pool takes back only arrows, and only if their scene has a path.
	auto 临时 = make_resource<PackedScene>();
	fields_detail::ValueOnly 读取;
	临时.edit().read(Value::Dict{{"类", "ArrowProjectile"}}, 读取);
	for (auto& 场景 : {临时, tree.resources().load<PackedScene>("objects/weapon_add_item/魔法球")}) {
		Ref<Node> 节点 = tree.root().add(池.获取投射物实例(场景));
		池.归还(*节点);
		步进(1);
		EXPECT_FALSE(节点);
	}
	EXPECT_EQ(池.获取投射物实例(nullptr), nullptr);
}

TEST_F(投射物测试, an_arrow_hits_falls_rests_fades_and_is_as_new) {
	敌人& 靶 = 放上敌人(200);
	auto& 箭 = static_cast<ArrowProjectile&>(tree.root().add(池.获取投射物实例(箭场景)));
	箭.启用命中反弹 = false;
	投射物配置 配置;
	配置.发射者 = 射手;
	配置.起点 = Vec2{0, -20};
	配置.初始速度 = Vec2{600, 0};
	配置.最大飞行时间 = 1;
	配置.坠落重力 = 0;
	配置.攻击数据.set(攻击键::基础伤害, 10);
	配置.武器尾迹场景 = tree.resources().load<PackedScene>("objects/weapon_add_item/箭矢尾迹");
	箭.初始化投射物(配置);
	auto 尾迹 = 箭.first<Particles>();
	步进(18);
	EXPECT_EQ(失血(靶), 0);
	EXPECT_TRUE(尾迹->emitting());
	步进(1); // the arrow hits when its origin, not its point, has reached x = 190
	EXPECT_GT(失血(靶), 0);
	EXPECT_EQ(箭.获取运行状态(), 状态::坠落);
	EXPECT_FALSE(尾迹->emitting());
	double 伤害 = 失血(靶);

	// The arrow falls 20 px. It is on the ground after 14 steps.
	步进(14);
	EXPECT_EQ(箭.获取运行状态(), 状态::落地);
	EXPECT_NEAR(箭.position().x, 190 + 600 * 0.28 * 0.22, 8);
	tree.step(1.95);
	EXPECT_EQ(箭.tint.a, 1);
	tree.step(0.3);
	EXPECT_EQ(箭.获取运行状态(), 状态::淡出);
	EXPECT_LT(箭.tint.a, 1);
	tree.step(0.4);
	EXPECT_FALSE(箭.in_tree());
	EXPECT_EQ(池.获取对象池统计().空闲箭矢, 1);
	EXPECT_EQ(箭.获取运行状态(), 状态::待机);
	EXPECT_EQ(箭.tint.a, 1);
	EXPECT_EQ(箭.rotation(), 0);
	EXPECT_FALSE(箭.visible());
	EXPECT_EQ(失血(靶), 伤害);
}

TEST_F(投射物测试, without_a_path_of_its_own_an_arrow_passes_its_target_in_an_arc) {
	struct 情况 {
		bool 平射;
		double 时间, 高度;
	};
	// The arrow flies 240 px in 1 s: its usual speed is 160 px/s, and `额外飞行速度` adds 80. Its arc is 28 px high, or
	// flat with `平射`.
	for (auto& 一次 : {情况{false, 1, 28}, {true, 1, 0}}) {
		auto& 箭 = 射箭([&](ArrowProjectile&, 投射物配置& 配置) {
			配置.初始速度.reset();
			配置.起点 = Vec2{0, -200};
			配置.目标位置 = Vec2{240, -200};
			配置.额外飞行速度 = 80;
			配置.平射 = 一次.平射;
		});
		tree.step(一次.时间 / 2);
		EXPECT_NEAR(箭.position().x, 120, 1e-6);
		EXPECT_NEAR(箭.position().y, -200 - 一次.高度, 1e-6);
		EXPECT_NEAR(箭.rotation(), 0, 0.02);
		tree.step(一次.时间 / 2);
		EXPECT_NEAR(箭.position().distance_to({240, -200}), 0, 1e-6);
		EXPECT_EQ(箭.获取运行状态(), 状态::坠落);
	}
}

TEST_F(投射物测试, whom_an_arrow_may_hit) {
	敌人 &近 = 放上敌人(100), &远 = 放上敌人(200);
	// A hero's arrow hits the first enemy in its way.
	射箭([&](ArrowProjectile&, 投射物配置& 配置) { 配置.目标受击区域 = 远.受击框; });
	步进(30);
	EXPECT_EQ(失血(近), 10);
	EXPECT_EQ(失血(远), 0);

	// An enemy's arrow passes everybody but its target.
	auto &战士 = 放上英雄("warrior_1", 250), &游侠 = 放上英雄("ranger_1", 300);
	射箭([&](ArrowProjectile&, 投射物配置& 配置) {
		配置.发射者 = 近;
		配置.目标受击区域 = 游侠.受击框;
	});
	步进(60);
	EXPECT_EQ(失血(近), 10);
	EXPECT_EQ(失血(远), 0);
	EXPECT_EQ(失血(战士), 0);
	EXPECT_GT(失血(游侠), 0);

	// Arrows fly through dead fighters.
	近.属性节点->设置血量(0);
	射箭();
	步进(30);
	EXPECT_EQ(失血(远), 10);
}

TEST_F(投射物测试, at_the_end_of_its_flight_an_arrow_hits_a_target_that_has_hardly_moved) {
	for (double 走开 : {17.0, 19.0}) {
		敌人& 靶 = 放上敌人(120);
		靶.受击框->设置临时碰撞禁用(true); // so that the arrow can hit this enemy only at the end of its flight
		射箭([&](ArrowProjectile& 箭, 投射物配置& 配置) {
			配置.目标节点 = 靶;
			配置.目标受击区域 = 靶.受击框;
			配置.目标位置 = 靶.position();
			配置.起点 = Vec2{0, -60};
			配置.初始速度 = Vec2{600, 0};
			配置.最大飞行时间 = 0.15;
		});
		靶.set_position(靶.position() + Vec2{走开, 0});
		步进(12);
		EXPECT_EQ(失血(靶), 走开 < 18 ? 10 : 0);
		靶.free_now();
	}
}

TEST_F(投射物测试, what_counts_as_ground) {
	auto 落在 = [&](const std::function<void(投射物配置&)>& 设置) {
		auto& 箭 = 射箭([&](ArrowProjectile& 箭, 投射物配置& 配置) {
			配置.起点 = Vec2{0, -100};
			配置.初始速度 = Vec2{0, 600};
			配置.落地表面回退距离 = 0;
			设置(配置);
		});
		步进(30);
		return 箭.获取运行状态() == 状态::落地 ? 箭.position().y : NAN;
	};
	EXPECT_NEAR(落在([](auto&) {}), 0, 1e-6);
	EXPECT_NEAR(落在([](auto& 配置) { 配置.兜底地面Y = -50; }), -50, 1e-6);
	EXPECT_NEAR(落在([](auto& 配置) { 配置.地面检测遮罩 = 0, 配置.兜底地面Y = 100; }), 100, 1e-6);
	// A fighter doesn't count as ground, even if he is on the ground's physics layer.
	放上敌人(0).set_layer(layers::World);
	EXPECT_NEAR(落在([&](auto& 配置) { 配置.目标受击区域 = 放上英雄("warrior_1", 900).受击框, 配置.发射者 = nullptr; }),
	            0, 1e-6);

	// Where there is no ground, the arrow returns to the pool after ten seconds.
	auto& 箭 = static_cast<ArrowProjectile&>(tree.root().add(池.获取投射物实例(箭场景)));
	投射物配置 配置;
	配置.起点 = Vec2{0, 500};
	箭.初始化投射物(配置);
	tree.step(10);
	EXPECT_TRUE(箭.in_tree());
	tree.step(0.3);
	EXPECT_FALSE(箭.in_tree());
	EXPECT_EQ(池.获取对象池统计().空闲箭矢, 1);
}

// --- Solid bodies. The random draws decide in this order: whether the arrow sticks, whether it just drops, how fast it
// bounces.

TEST_F(投射物测试, an_arrow_sticks_in_a_body_and_moves_with_it) {
	struct 情况 {
		const char* 说明;
		std::function<void(敌人&)> 发生;
		bool 立即松开;
	};
	for (auto& 一次 : {情况{"nothing", [](敌人&) {}, false},
	                   {"death", [](敌人& 靶) { 靶.属性节点->设置血量(0); }, true},
	                   {"freed", [](敌人& 靶) { 靶.free_now(); }, true}}) {
		敌人& 靶 = 放上敌人(200);
		抽签({0.7});
		auto& 箭 = 射箭([](ArrowProjectile& 箭, auto&) { 箭.启用命中反弹 = true; });
		步进(25);
		ASSERT_EQ(箭.获取运行状态(), 状态::插身) << 一次.说明;
		EXPECT_EQ(失血(靶), 10);
		// The body begins at x = 190. The arrow's point is 3 px inside it, and 10 px ahead of the arrow's origin.
		EXPECT_NEAR(箭.position().x, 190 + 3 - 10, 1e-6);
		靶.set_position(靶.position() + Vec2{30, -5});
		步进(1);
		EXPECT_NEAR(箭.position().x, 213, 1e-6);
		一次.发生(靶);
		步进(2);
		EXPECT_EQ(箭.获取运行状态(), 一次.立即松开 ? 状态::坠落 : 状态::插身) << 一次.说明;
		tree.step(1.4);
		EXPECT_NE(箭.获取运行状态(), 状态::插身);
		tree.step(0.5);
		EXPECT_EQ(箭.获取运行状态(), 状态::落地) << 一次.说明;
		if (!一次.立即松开 || 一次.说明 == std::string("death")) 靶.free_now();
	}
}

TEST_F(投射物测试, an_arrow_bounces_off_what_it_does_not_stick_in) {
	struct 情况 {
		const char* 说明;
		Vec2 起点, 速度;
		bool 受击框开启;
		double 抽中;
		状态 之后;
		double 失血;
	};
	敌人& 靶 = 放上敌人(200);
	靶.属性节点->无敌帧时间 = 0;
	for (auto& 一次 : {情况{"head-on", {0, -20}, {600, 0}, true, 0.74, 状态::插身, 10},
	                   {"head-on without luck", {0, -20}, {600, 0}, true, 0.76, 状态::坠落, 10},
	                   {"too steep", {0, -155}, {600, 450}, true, 0, 状态::坠落, 10},
	                   {"closed", {0, -20}, {600, 0}, false, 0, 状态::坠落, 0},
	                   {"over the head", {0, -36}, {600, 0}, true, 0, 状态::坠落, 10}}) {
		靶.属性节点->设置血量(靶.属性节点->最大血量);
		for (Shape* 形状 : 靶.受击框->shapes()) 形状->set_enabled(一次.受击框开启);
		抽签({一次.抽中, 0.9, 0.5});
		auto& 箭 = 射箭([&](ArrowProjectile& 箭, 投射物配置& 配置) {
			箭.启用命中反弹 = true;
			配置.起点 = 一次.起点;
			配置.初始速度 = 一次.速度;
		});
		步进(20);
		EXPECT_EQ(箭.获取运行状态(), 一次.之后) << 一次.说明;
		EXPECT_EQ(失血(靶), 一次.失血) << 一次.说明;
		箭.free_now();
	}
}

TEST_F(投射物测试, a_tumbling_arrow_ends_in_the_ground_or_flat_on_it) {
	struct 情况 {
		double 高度;
		bool 平躺;
	};
	for (auto& 一次 : {情况{-30, false}, {-3, true}}) {
		敌人& 靶 = 放上敌人(200);
		抽签({1.0, 0.0});
		auto& 箭 = 射箭([&](ArrowProjectile& 箭, 投射物配置& 配置) {
			箭.启用命中反弹 = true;
			箭.头顶区域比例 = 0;
			配置.起点 = Vec2{0, 一次.高度};
		});
		tree.step(1.2);
		ASSERT_EQ(箭.获取运行状态(), 状态::落地) << 一次.高度;
		Vec2 箭尖 = 箭.to_world(箭.箭尖局部偏移), 箭尾 = 箭.to_world(箭.箭尾局部偏移);
		if (一次.平躺) {
			EXPECT_NEAR(箭尖.y, 箭尾.y, 1e-6);
			EXPECT_NEAR(箭尖.y, -箭.箭身半厚度, 1e-6);
		} else {
			EXPECT_NEAR(箭尖.y, 箭.箭尖插地深度, 1e-6);
			EXPECT_LT(箭尾.y, 箭尖.y - 5);
		}
		靶.free_now();
		箭.free_now();
	}
}

TEST_F(投射物测试, the_rangers_arrows_also_hit_where_an_enemy_was_when_he_was_hit) {
	敌人& 靶 = 放上敌人(200);
	auto 射 = [&](Id 标识) {
		主角色& 英雄 = 放上英雄(标识, -500);
		靶.属性节点->设置血量(靶.属性节点->最大血量);
		靶.set_position({200, -20.05});
		打(靶, 10);
		靶.set_position({200, -200});
		auto& 箭 = 射箭([&](ArrowProjectile& 箭, 投射物配置& 配置) {
			箭.启用命中反弹 = true;
			配置.发射者 = 英雄;
			配置.起点 = Vec2{120, -20};
		});
		步进(8);
		状态 之后 = 箭.获取运行状态();
		英雄.free_now();
		箭.free_now();
		tree.step(0.5);
		return 之后;
	};
	EXPECT_EQ(射("warrior_1"), 状态::飞行);
	EXPECT_EQ(失血(靶), 10);
	EXPECT_EQ(射("ranger_1"), 状态::坠落); // there is no body in which it could stick
	EXPECT_EQ(失血(靶), 20);
}

// --- Orbs

TEST_F(投射物测试, an_orb_follows_its_target_and_finds_another_one) {
	敌人 &一 = 放上敌人(300), &二 = 放上敌人(0);
	二.set_position({150, -150});
	Ref<魔法球> 球 = 射球<魔法球>(&一);
	步进(15);
	EXPECT_NEAR(球->position().x, 120, 0.1); // the orb has flown 15 steps at 480 px/s
	一.free_now();
	步进(20);
	EXPECT_FALSE(球);
	EXPECT_EQ(失血(二), 10);

	// If no other enemy is near, the orb ends where its last target was.
	二.set_position({150, -400});
	敌人& 三 = 放上敌人(300);
	球 = 射球<魔法球>(&三);
	三.free_now();
	步进(30);
	EXPECT_TRUE(球);
	步进(10);
	EXPECT_FALSE(球);
	EXPECT_EQ(失血(二), 10);
}

TEST_F(投射物测试, an_orb_that_cannot_catch_up_jumps) {
	敌人& 靶 = 放上敌人(240);
	Ref<魔法球> 球 = 射球<魔法球>(&靶);
	for (int i = 0; i < 90; i++) {
		靶.set_position(靶.position() + Vec2{12, 0});
		步进(1);
	}
	EXPECT_TRUE(球);
	EXPECT_EQ(失血(靶), 0);
	步进(1); // after 1.5 s the orb hits its target, however far away the target is
	EXPECT_FALSE(球);
	EXPECT_EQ(失血(靶), 10);
}

TEST_F(投射物测试, a_fireball_burns_whom_it_hurts) {
	struct 情况 {
		const char* 说明;
		std::function<void(敌人&)> 准备;
		bool 灼烧;
	};
	for (auto& 一次 : {情况{"hurt", [](敌人&) {}, true},
	                   {"immune", [](敌人& 靶) { 靶.属性节点->设置完全免伤来源("试验"); }, false},
	                   {"killed", [](敌人& 靶) { 靶.属性节点->设置血量(5); }, false}}) {
		敌人& 靶 = 放上敌人(200, {[](敌人& 新的) { 新的.make_child<StatusController>("StatusController"); }});
		auto& 状态管理 = *靶.child<StatusController>("StatusController");
		一次.准备(靶);
		double 之前 = 靶.属性节点->血量;
		射球<火焰球>(&靶, [&](火焰球& 球, 投射物配置&) {
			球.灼烧状态 = tree.resources().load<StatusData>("objects/状态/灼烧");
		});
		步进(26);
		EXPECT_EQ(状态管理.拥有状态("burning"), 一次.灼烧) << 一次.说明;
		if (一次.灼烧) {
			EXPECT_EQ(之前 - 靶.属性节点->血量, 5);
			EXPECT_NEAR(状态管理.获取状态实例("burning")->剩余时间, 2, 0.1);
		}
		靶.free_now();
	}
}

TEST_F(投射物测试, a_necromancers_orb_smokes_on_its_way_to_a_fixed_place) {
	auto& 黑烟池 = tree.root().make_child<NecroSmokeVfxPool>("NecroSmokeVfxPool");
	auto 借出 = [&] { return 黑烟池.获取对象池统计().managed - 黑烟池.获取对象池统计().idle; };
	敌人& 靶 = 放上敌人(200);
	Ref<死灵法球> 球 = 射球<死灵法球>(&靶, [&](死灵法球& 球, 投射物配置& 配置) {
		球.黑烟场景 = tree.resources().load<PackedScene>("objects/特效/死灵黑烟");
		配置.锁定目标位置 = true;
	});
	EXPECT_EQ(借出(), 1);
	步进(12); // 12 steps are 0.2 s
	EXPECT_EQ(借出(), 3);
	靶.set_position({200, -300});
	步进(12);
	EXPECT_TRUE(球);
	EXPECT_EQ(借出(), 5);
	步进(2); // the orb has reached the place where the enemy stood, and hits him although he has moved away
	EXPECT_FALSE(球);
	EXPECT_EQ(借出(), 7);
	EXPECT_EQ(失血(靶), 10);
}

TEST(NecroSmokeVfxPool, counts_only_the_puffs_that_are_there) {
	TestTree tree;
	auto& 池 = tree.add_scene<NecroSmokeVfxPool>("objects/特效/NecroSmokeVfxPool");
	auto& 世界 = tree.root().make_child<Node2D>("世界");
	auto 吹 = [&](Node& 父) { return 池.生成黑烟(池.黑烟场景, 父, {40, 50}, {.起始颜色 = Color{1, 0, 0, 1}}); };
	EXPECT_EQ(池.获取对象池统计().managed, 8);
	for (int i = 0; i < 24; i++) EXPECT_TRUE(吹(世界));
	EXPECT_FALSE(吹(世界));
	auto 一团 = 世界.first<死灵黑烟>();
	EXPECT_EQ(一团->world_position(), Vec2(40, 50));
	EXPECT_EQ(一团->flight, 世界.children().back()->first<死灵黑烟>(Node::Order::DepthFirst, true)->flight);
	tree.step(0.3);
	一团->激活({});
	tree.step(0.3);
	EXPECT_EQ(池.获取对象池统计().idle, 23);
	EXPECT_TRUE(一团->是否激活中());
	世界.free_now();
	EXPECT_EQ(池.获取对象池统计().managed, 23);

	// Smoke that doesn't come from a pool plays once and is then freed.
	Ref<Node> 单独 = tree.add_scene("objects/特效/死灵黑烟");
	tree.step(0.5);
	EXPECT_TRUE(单独);
	tree.step(0.1);
	EXPECT_FALSE(单独);
}

/*
 * Builds small worlds of fighters on a floor, drives the movement node for a counted number of
 * physics steps, and checks positions, speeds and facing. A fighter is a body with shape, stats,
 * ray, range and hurt box as children; his setup runs before he enters the tree, and many later
 * changes show after further steps. Walking, blows, leaps and dashes share the body's velocity and
 * position, so many tests check which of them wins when they meet. Several loops over cases free
 * their fighters at the end of a case, because bodies left behind could get in the way of the next
 * ones.
 */
#include "code/audio/sound_manager.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "engine/physics/moving_body.h"
#include "engine/physics/physics.h"
#include "engine/physics/ray.h"
#include "engine/ui/keys.h"
#include "engine/ui/layout.h"
#include "tests/kit.h"

namespace {
constexpr double step = Tree::fixed_step;

// Plain fighters on a long floor, whose top is at y = 0.
class Moving : public testing::Test {
protected:
	using Setup = std::function<void(BasicMoveNode&)>;
	TestTree tree;

	Moving() { wall({0, 50}, {20000, 100}); }

	StaticBody& wall(Vec2 position, Vec2 size) {
		auto body = std::make_unique<StaticBody>();
		body->set_position(position);
		body->make_child<Shape>("Shape").set_size(size);
		return tree.root().add(std::move(body));
	}

	// Adds a fighter on the heroes' side. He stands still until the test makes him walk.
	BasicMoveNode& hero(Vec2 position, const Setup& setup = {}) { return add(position, true, setup); }
	BasicMoveNode& enemy(Vec2 position, const Setup& setup = {}) { return add(position, false, setup); }

	static void warrior(BasicMoveNode& move) { move.控制模式 = ControlMode::AUTO_ROLE; }
	static void archer(BasicMoveNode& move) {
		move.控制模式 = ControlMode::AUTO_ROLE;
		move.自动职业类型 = AutoRole::ARCHER;
	}

	void steps(int count) { tree.step(count * step); }
	static double x(const BasicMoveNode& move) { return move.获取身体()->position().x; }
	static double y(const BasicMoveNode& move) { return move.获取身体()->position().y; }
	static Vec2 speed(const BasicMoveNode& move) { return move.获取身体()->velocity; }
	static void put(BasicMoveNode& move, double x) { move.获取身体()->set_position({x, y(move)}); }
	static void die(BasicMoveNode& move) { move.属性节点->设置血量(0); }
	static Node2D& graphics(BasicMoveNode& move) { return *move.图形节点; }

private:
	// Runs setup while the body is still outside the tree, so the fighter enters with his build,
	// role and direction set. The returned reference stays valid until the test frees the body,
	// because the tree takes over the same object.
	BasicMoveNode& add(Vec2 position, bool is_hero, const Setup& setup) {
		auto body = std::make_unique<MovingBody>();
		body->set_position(position);
		body->set_layer(is_hero ? layers::HeroBodies : layers::EnemyBodies);
		body->set_mask(layers::World | layers::EnemyBodies | (is_hero ? 0 : layers::HeroBodies));
		body->join_group(is_hero ? Id("主角色") : Id("敌人"));
		body->make_child<Shape>("Shape").set_size({48, 80});
		body->make_child<Node2D>("graphics");
		body->make_child<Stats>("Stats");
		auto& ray = body->make_child<Ray>("敌人检测线");
		// With hurt boxes 48 px wide, a fighter who stops at the end of this ray stands 60 + 24 =
		// 84 px from his opponent's centre.
		ray.target = {60, 0};
		ray.mask = is_hero ? layers::EnemyHurtBoxes : layers::HeroHurtBoxes;
		auto& range = body->make_child<Area>("远程攻击范围");
		range.set_mask(ray.mask);
		range.make_child<Shape>("Shape").set_outline(Outline::circle(180));
		auto& hurt_box = body->make_child<HurtBox>("HurtBox");
		hurt_box.set_layer(is_hero ? layers::HeroHurtBoxes : layers::EnemyHurtBoxes);
		hurt_box.set_mask(0);
		hurt_box.make_child<Shape>("Shape").set_size({48, 80});
		auto& move = body->make_child<BasicMoveNode>("Basic_move_node");
		move.自动前进方向 = is_hero ? ForwardDirection::RIGHT : ForwardDirection::LEFT;
		if (setup) setup(move);
		tree.root().add(std::move(body));
		return move;
	}
};
// The shape is 80 px high, so its lower edge hangs 0.05 px above the floor: close enough to stand
// after a step, without starting inside it.
constexpr Vec2 standing{0, -40.05};
}

// --- Walking

TEST_F(Moving, a_fighter_walks_as_fast_as_his_build_and_all_sources_say) {
	auto& medium = hero({0, -40}, [](auto& move) {
		warrior(move);
		move.体型预设 = BodySizePreset::MEDIUM;
		move.移动速度 = 300;
	});
	auto& custom = hero({5000, -40}, [](auto& move) {
		warrior(move);
		move.体型预设 = BodySizePreset::CUSTOM;
		move.移动速度 = 130;
	});
	auto expect_speed = [&](double expected) {
		steps(20);
		EXPECT_NEAR(speed(medium).x, expected, 1e-9);
	};
	// The 300 from the setup becomes 240 under MEDIUM, while CUSTOM takes its 130 unchanged. A
	// value set after entering the tree counts as it is.
	expect_speed(240);
	EXPECT_NEAR(speed(custom).x, 130, 1e-9);
	medium.移动速度 = 200;
	expect_speed(200);
	// The factors of the sources are multiplied, 0.5 * 2 = 1, and a source without a name is
	// ignored. With 0 * 2 the fighter still crawls at a tenth of his speed, 20.
	medium.设置移动速度倍率来源("冰", 0.5);
	medium.设置移动速度倍率来源("靴子", 2);
	medium.设置移动速度倍率来源({}, 7);
	expect_speed(200);
	medium.设置移动速度倍率来源("冰", 0);
	expect_speed(20);

	medium.设置移动速度覆盖("team_follow", true, 150);
	medium.设置移动速度覆盖("别人", false);
	expect_speed(150);
	// One override exists at a time. 别人 takes it over from team_follow, so when 别人 ends it the 150
	// doesn't return, and 200 * 2 = 400 counts again. The earlier call with false did nothing,
	// because 别人 didn't hold the override then.
	medium.设置移动速度覆盖("别人", true, 100);
	expect_speed(100);
	medium.设置移动速度覆盖("别人", false);
	medium.移除移动速度倍率来源("冰");
	expect_speed(400);
	medium.移除移动速度倍率来源("靴子");

	medium.设置自动移动方向覆盖("team_follow", true, 0.5);
	expect_speed(100);
	// The last argument keeps the facing: he walks backwards to the left while his ray still
	// points to the right. Without it, below, ray and graphics turn too.
	medium.设置自动移动方向覆盖("team_follow", true, -1, true);
	expect_speed(-200);
	EXPECT_EQ(medium.获取朝向符号(), 1);
	EXPECT_EQ(medium.敌人检测射线->target, Vec2(60, 0));
	medium.设置自动移动方向覆盖("team_follow", true, -1);
	expect_speed(-200);
	EXPECT_EQ(medium.获取朝向符号(), -1);
	EXPECT_EQ(medium.敌人检测射线->target, Vec2(-60, 0));
	EXPECT_EQ(graphics(medium).scale(), Vec2(-1, 1));
	// Unlike a speed override, a direction override ends here although another name asks for it.
	medium.设置自动移动方向覆盖("别人", false);
	expect_speed(200);
}

TEST_F(Moving, keys_walk_and_jump) {
	auto& move = hero({0, -40});
	auto key = [&](Id key, bool down) {
		InputEvent event;
		event.kind = down ? InputEvent::Kind::KeyDown : InputEvent::Kind::KeyUp;
		event.key = key;
		tree.layout().keys().note(event);
	};
	steps(5);
	EXPECT_EQ(x(move), 0);
	key("Left", true);
	steps(10);
	EXPECT_EQ(speed(move).x, -300);
	EXPECT_EQ(move.获取朝向符号(), -1);
	EXPECT_TRUE(move.是否正在移动());
	key("Left", false);
	steps(10);
	EXPECT_EQ(speed(move).x, 0);

	key("Space", true);
	steps(1);
	EXPECT_EQ(speed(move).y, -400);
	steps(120); // holding the key causes only one jump
	EXPECT_TRUE(move.获取身体()->on_floor());
	// The key must be released first. Otherwise the press below wouldn't be a new one, and the
	// test would pass even without the lock.
	key("Space", false);
	move.设置事件锁定(true);
	steps(1);
	key("Space", true);
	steps(1);
	EXPECT_TRUE(move.获取身体()->on_floor());
}

TEST_F(Moving, locks_hold_a_fighter_but_not_a_blow) {
	auto& move = hero(standing, warrior);
	struct Case {
		const char* name;
		std::function<void(bool)> lock;
		// Event and control locks clear the walking speed in the call itself; a death lock lets
		// the fighter come to rest over the next steps.
		bool stops_at_once;
	} cases[] = {
	    {"event", [&](bool on) { move.设置事件锁定(on); }, true},
	    {"control", [&](bool on) { move.设置控制锁定来源("眩晕", on); }, true},
	    {"death", [&](bool on) { move.设置死亡锁定(on); }, false},
	};
	for (auto& c : cases) {
		SCOPED_TRACE(c.name);
		steps(20);
		EXPECT_TRUE(move.是否正在移动());
		EXPECT_TRUE(move.是否正在走路摇晃());
		c.lock(true);
		EXPECT_EQ(speed(move).x, c.stops_at_once ? 0 : 300);
		EXPECT_FALSE(move.是否正在移动());
		EXPECT_FALSE(move.是否正在走路摇晃());
		steps(20);
		EXPECT_EQ(speed(move).x, 0);
		double before = x(move);
		move.开始跳击(1, 300, -300);
		EXPECT_FALSE(move.是否正在跳击());
		EXPECT_FALSE(move.开始特殊位移("冲刺", {before + 100, 0}, 0.1));
		move.施加击退(-1, 400, 0);
		steps(20);
		EXPECT_LT(x(move), before - 30);
		c.lock(false);
	}
	// Two sources lock the fighter while a blow throws him through the air.
	move.施加击退(1, 400);
	move.设置控制锁定来源("甲", true);
	EXPECT_EQ(move.获取身体()->velocity.y, -120);
	steps(1);
	move.设置控制锁定来源("乙", true);
	// A lock that stops a walking fighter at once leaves the speed of a throw alone. The lock then
	// lasts until both sources have let go.
	EXPECT_EQ(speed(move).x, 400);
	move.设置控制锁定来源("甲", false);
	EXPECT_TRUE(move.是否控制锁定());
	move.设置控制锁定来源("乙", false);
	EXPECT_FALSE(move.是否控制锁定());
}

// --- Knockback

TEST_F(Moving, a_blow_throws_by_speed_and_lifts) {
	auto& move = hero(standing);
	steps(1);
	// Lift 1 stands for 120 px/s upwards, and a negative lift counts as 0. The sign of the speed
	// is dropped, and direction 0 throws to the right, so {0, -400} gives 400.
	struct Case {
		double direction, speed, lift, expected_x, expected_y;
		bool waits_for_landing;
	} cases[] = {
	    {1, 0, 2, 0, -240, true},
	    {0, -400, 1, 400, -120, true},
	    {-1, 400, 0, -400, 0, false},
	    {1, 50, -3, 50, 0, false},
	};
	for (auto& c : cases) {
		SCOPED_TRACE(std::to_string(c.speed) + " " + std::to_string(c.lift));
		move.施加击退(c.direction, c.speed, c.lift);
		steps(1);
		EXPECT_EQ(speed(move), Vec2(c.expected_x, c.expected_y));
		EXPECT_TRUE(move.是否正在受击击退());
		steps(10); // longer than the 0.14 s of a knockback on the ground
		// Without lift the knockback runs out by time; with lift it lasts until the fighter is
		// back on the floor.
		EXPECT_EQ(move.是否正在受击击退(), c.waits_for_landing);
		steps(60);
		EXPECT_FALSE(move.是否正在受击击退());
		EXPECT_EQ(speed(move), Vec2());
	}
	// A blow doesn't slow down a fighter who is already flying up faster.
	move.获取身体()->velocity.y = -300;
	move.施加击退(1, 100);
	EXPECT_EQ(speed(move).y, -300);
}

TEST_F(Moving, a_blow_over_a_distance_ends_exactly_there) {
	for (double distance : {50.0, 100.0, 7.0, 0.0}) {
		auto& move = hero({0, -40.05}, [](auto& move) { move.自动前进方向 = ForwardDirection::LEFT; });
		steps(1);
		move.施加定距击退(-1, -distance);
		steps(1);
		EXPECT_LT(speed(move).y, 0);
		steps(60);
		EXPECT_NEAR(x(move), -distance, 1e-9);
		move.获取身体()->free_now();
	}
	// A wall ends a knockback. The fighter doesn't slide on when the wall disappears.
	auto& move = hero(standing);
	// The wall's left side is at 74 - 20 = 54, so the fighter, who reaches 24 px to each side,
	// stops after 30 of his 100 px.
	auto& obstacle = wall({74, -40}, {40, 80});
	steps(1);
	move.施加定距击退(1, 100, 0);
	steps(30);
	EXPECT_NEAR(x(move), 30, 0.1);
	obstacle.free_now();
	put(move, 120);
	steps(2);
	EXPECT_EQ(x(move), 120);
}

TEST_F(Moving, who_is_thrown_against_others_passes_some_of_it_on) {
	using enum BodySizePreset;
	struct Case {
		BodySizePreset pusher, pushed;
		double speed, passed_on;
	} cases[] = {
	    {SMALL, MEDIUM, 400, 230.4},
	    {LARGE, SMALL, 400, 468},
	    {SMALL, LARGE, 400, 177.2307692},
	    {SMALL, LARGE, 50, 0},
	};
	auto built = [](BodySizePreset build) {
		return [build](BasicMoveNode& move) {
			move.体型预设 = build;
			move.走路摇晃模式 = WalkSwayMode::DISABLED;
		};
	};
	for (auto& c : cases) {
		SCOPED_TRACE(c.passed_on);
		auto &pusher = enemy({0, -40.05}, built(c.pusher)), &pushed = enemy({49, -40.05}, built(c.pushed));
		steps(1);
		pusher.施加击退(1, c.speed, 0);
		steps(1);
		EXPECT_NEAR(speed(pushed).x, c.passed_on, 1e-6);
		put(pushed, 1000);
		steps(1);
		// Besides one step of friction, the pusher loses 35% of what he passed on: 0.35 * 230.4 =
		// 80.64 in the first case.
		EXPECT_NEAR(speed(pusher).x, c.speed - 2200 * step - c.passed_on * 0.35, 1e-6);
		for (auto move : {&pusher, &pushed}) move->获取身体()->free_now();
	}

	// A push passes from enemy to enemy along a row and becomes weaker with each. It isn't passed on to the dead.
	std::vector<BasicMoveNode*> row;
	for (int i = 0; i < 4; i++) row.push_back(&enemy({i * 48.06, -40.05}, built(SMALL)));
	steps(1);
	die(*row[3]);
	row[0]->施加击退(1, 600);
	steps(2);
	EXPECT_TRUE(row[1]->是否正在受击击退());
	EXPECT_TRUE(row[2]->是否正在受击击退());
	EXPECT_FALSE(row[3]->是否正在受击击退());
	steps(60);

	// The same enemy can push again only after a while, and weak pushes have no effect.
	auto &move = *row[1], &other = *row[0], &another = *row[2];
	// Skips the collision and hands over the push directly, so strength and pusher can be chosen
	// freely. The returned speed is taken a step later.
	auto push = [&](double strength, BasicMoveNode& from) {
		move.接收受击碰撞传力(1, strength, 0, from.获取身体());
		steps(1);
		return speed(move).x;
	};
	put(move, 1000);
	EXPECT_EQ(push(20, other), 0);
	EXPECT_EQ(push(400, other), 400);
	// The same pusher is still shut out, so friction has already slowed the 400. Another pusher
	// isn't affected by that wait, and after more steps the first one counts again.
	EXPECT_LT(push(500, other), 400);
	EXPECT_EQ(push(450, another), 450);
	steps(5);
	EXPECT_EQ(push(500, other), 500);

	// Enemies thrown by the same blow don't slow each other down.
	steps(120);
	for (int i = 0; i < 3; i++) put(*row[std::size_t(i)], 2000 + i * 48.06);
	steps(1);
	for (int i = 0; i < 3; i++) row[std::size_t(i)]->施加击退(1, 400, 0);
	steps(6);
	// The first step keeps the full 400, so six steps hold five of friction. A push from a
	// neighbour would show here as a difference.
	for (int i = 0; i < 3; i++) EXPECT_NEAR(speed(*row[std::size_t(i)]).x, 400 - 5 * 2200 * step, 1e-6) << i;
}

TEST_F(Moving, who_falls_lands_with_a_hop_and_a_squash) {
	struct Case {
		BodySizePreset build;
		double fall, hop;
	} cases[] = {{BodySizePreset::SMALL, 100, 22}, {BodySizePreset::SMALL, 45, 0}, {BodySizePreset::LARGE, 1000, 50}};
	for (auto& c : cases) {
		SCOPED_TRACE(c.fall);
		auto& move = hero({0, -40 - c.fall}, [&](auto& move) { move.体型预设 = c.build; });
		while (!move.获取身体()->on_floor()) steps(1);
		// A hop of height h needs the speed sqrt(2 * gravity * h), upwards and therefore negative.
		// For a small fighter a fall of 45 px gives no hop, and one of 100 px gives 22.
		EXPECT_NEAR(speed(move).y, -std::sqrt(2 * Physics::gravity * c.hop), 0.5);
		steps(3);
		// Compares two truth values: the graphics are squashed below 95% of their height exactly
		// when there is a hop.
		EXPECT_EQ(graphics(move).scale().y<0.95, c.hop> 0);
		double highest = 0;
		for (int i = 0; i < 60; i++, steps(1)) highest = std::min(highest, y(move) + 40);
		EXPECT_NEAR(highest, -c.hop, 3);
		EXPECT_EQ(graphics(move).scale(), Vec2(1, 1));
		EXPECT_TRUE(move.获取身体()->on_floor());
		move.获取身体()->free_now();
	}
}

// --- Dashes and leaps

TEST_F(Moving, a_dash_goes_straight_to_its_place_and_tells_how_it_ended) {
	std::string log;
	auto note = [&](const char* what) { return [&log, what] { log += what; }; };
	auto taken = [&] { return std::exchange(log, {}); };
	auto& move = hero({0, -200});
	EXPECT_FALSE(move.开始特殊位移({}, {100, 0}, 0.1));
	// The dash must override this throw: with y unchanged after five steps, neither lift nor
	// gravity acts.
	move.施加击退(-1, 500);
	ASSERT_TRUE(move.开始特殊位移("冲刺", {100, 0}, 10 * step, note("done "), note("cancelled ")));
	steps(5);
	EXPECT_NEAR(x(move), 50, 1e-6);
	EXPECT_EQ(y(move), -200);
	EXPECT_TRUE(move.是否特殊位移中());
	// A dash can get another target, or be cancelled, only under its own name. A new dash takes its place.
	EXPECT_FALSE(move.更新特殊位移目标("别的", {500, 0}));
	// The way is reckoned anew from the start, so after 6 of 10 steps he is at 0.6 * 200 = 120.
	// Spreading the rest over the remaining steps would give 80.
	EXPECT_TRUE(move.更新特殊位移目标("冲刺", {200, 0}));
	steps(1);
	EXPECT_NEAR(x(move), 120, 1e-6);
	EXPECT_FALSE(move.取消特殊位移("别的"));
	steps(4);
	EXPECT_EQ(taken(), "done ");
	EXPECT_FALSE(move.是否特殊位移中());
	EXPECT_EQ(y(move), -200);
	steps(10);
	EXPECT_GT(y(move), -200);

	ASSERT_TRUE(move.开始特殊位移("冲刺", {0, 0}, 1, note("done "), note("cancelled ")));
	EXPECT_EQ(move.获取朝向符号(), -1);
	// A duration of 0 arrives with the next step. The old dash reports its cancellation before the
	// new one reports its end, and true keeps him facing left though the target lies to the right.
	ASSERT_TRUE(move.开始特殊位移("后撤", {400, 0}, 0, note("back "), note("not back "), true));
	EXPECT_EQ(move.获取朝向符号(), -1);
	steps(1);
	EXPECT_NEAR(x(move), 400, 1e-6);
	EXPECT_EQ(taken(), "cancelled back ");
	ASSERT_TRUE(move.开始特殊位移("冲刺", {0, 0}, 1, {}, note("cancelled ")));
	move.设置控制锁定来源("眩晕", true);
	EXPECT_FALSE(move.是否特殊位移中());
	steps(1);
	EXPECT_EQ(taken(), "cancelled ");
}

TEST_F(Moving, a_dash_ends_at_whatever_it_touches) {
	auto& move = hero(standing);
	auto& target = enemy({200, -40.05});
	steps(1);
	// The callbacks refer to the local end, so the dash must be over before the function returns;
	// 15 steps outlast its 0.2 s. Touching the aim, or the body that the aim belongs to, counts as
	// done, and being stopped by somebody else as cancelled.
	auto dash = [&](Node2D* aim) {
		put(move, 0);
		std::string end;
		EXPECT_TRUE(move.开始特殊位移(
		    "冲刺", {400, 0}, 0.2, [&] { end = "done"; }, [&] { end = "cancelled"; }, false, aim));
		steps(15);
		EXPECT_NEAR(x(move), 152, 0.1);
		return end;
	};
	auto& body = *target.获取身体();
	EXPECT_EQ(dash(&body), "done");
	EXPECT_EQ(dash(body.child<HurtBox>("HurtBox")), "done");
	EXPECT_EQ(dash(nullptr), "cancelled");
	EXPECT_EQ(dash(move.获取身体()), "cancelled");
}

TEST_F(Moving, a_leap_flies_until_it_lands) {
	auto& move = enemy(standing);
	steps(1);
	move.开始跳击(-1, 200, -300);
	steps(20);
	EXPECT_TRUE(move.是否正在跳击());
	EXPECT_EQ(speed(move).x, -200);
	EXPECT_EQ(move.获取朝向符号(), -1);
	move.反弹跳击(1, 100, -300);
	steps(10);
	EXPECT_EQ(speed(move).x, 100);
	EXPECT_NEAR(speed(move).y, -300 + 10 * Physics::gravity * step, 1e-9);
	steps(60);
	EXPECT_FALSE(move.是否正在跳击());
	EXPECT_EQ(speed(move).x, 0);

	// A leap that never leaves the floor is given up, and a blow ends every leap.
	move.反弹跳击(1, 100, -300);
	EXPECT_EQ(speed(move), Vec2());
	// Without lift he stays on the floor. The leap is kept for a few steps, since any leap from
	// the floor begins there, and then given up.
	move.开始跳击(1, 200, 0);
	steps(6);
	EXPECT_TRUE(move.是否正在跳击());
	steps(2);
	EXPECT_FALSE(move.是否正在跳击());
	move.开始跳击(1, 200, -300);
	move.施加击退(-1, 50, 0);
	EXPECT_FALSE(move.是否正在跳击());
	steps(1);
	EXPECT_EQ(speed(move).x, -50);
	move.开始跳击(1, 200, -300);
	move.结束跳击并停在(Vec2{70, -90});
	EXPECT_EQ(move.获取身体()->position(), Vec2(70, -90));
	EXPECT_EQ(speed(move), Vec2());
}

// --- Standing in line

TEST_F(Moving, a_warrior_remembers_who_stands_in_his_way) {
	auto& blocker = hero(standing, [](auto& move) {
		warrior(move);
		move.设置事件锁定(true);
	});
	auto& move = enemy({200, -40.05}, warrior);
	steps(60);
	double stopped = x(move);
	EXPECT_NEAR(stopped, 84, 6); // he stops as soon as his ray reaches the other hero's hurt box
	EXPECT_EQ(speed(move).x, 0);
	EXPECT_TRUE(move.是否正在走路摇晃());

	// After a hit, the other hero's hurt box is off for a moment. The warrior must not start walking because of that.
	auto& shape = *blocker.获取身体()->child<HurtBox>("HurtBox")->child<Shape>("Shape");
	shape.set_enabled(false);
	steps(15);
	EXPECT_EQ(x(move), stopped);
	shape.set_enabled(true);
	steps(1);
	// If the other hero is pushed a little out of the warrior's reach, the warrior follows only after a moment. If he
	// never followed, both would wait for each other.
	put(blocker, -9);
	steps(15);
	EXPECT_EQ(x(move), stopped);
	steps(60);
	EXPECT_NEAR(x(move), stopped - 9, 6);
	stopped = x(move);
	EXPECT_EQ(speed(move).x, 0);
	put(blocker, -20);
	steps(13); // the warrior notices after 0.12 s that the way is free, and waits for another 0.1 s
	EXPECT_EQ(x(move), stopped);
	steps(10);
	EXPECT_LT(x(move), stopped);

	// The warrior doesn't stop behind a dead fighter.
	put(move, 60);
	// At 60 his ray ends at x = 0, inside the hurt box that reaches to -20 + 24 = 4, so he stands
	// again before the blocker dies.
	steps(30);
	EXPECT_EQ(speed(move).x, 0);
	die(blocker);
	steps(12);
	EXPECT_LT(speed(move).x, 0);
}

// A hero who has pushed his opponent away must follow immediately, so that his next swing doesn't come too late.
TEST_F(Moving, a_hero_steps_after_an_opponent_who_was_pushed_out_of_his_reach) {
	auto& opponent = enemy({200, -40.05}, [](auto& move) {
		warrior(move);
		move.设置事件锁定(true);
	});
	auto& move = hero(standing, warrior);
	steps(60);
	double stopped = x(move);
	EXPECT_EQ(speed(move).x, 0);
	opponent.获取身体()->child<HurtBox>("HurtBox")->child<Shape>("Shape")->set_enabled(false);
	put(opponent, 206);
	steps(17);
	double followed = x(move);
	// He has to move by 0.1 to 11.9 px: the wide tolerance leaves room for stopping but excludes
	// standing still.
	EXPECT_NEAR(followed, stopped + 6, 5.9);
	steps(6); // the hero goes no further, although his ray still finds nobody
	EXPECT_EQ(x(move), followed);
}

TEST_F(Moving, whoever_else_stands_in_the_way_is_only_seen) {
	auto& blocker = hero(standing, archer);
	blocker.设置事件锁定(true);
	auto& move = enemy({200, -40.05}, warrior);
	steps(60);
	EXPECT_EQ(speed(move).x, 0);
	EXPECT_FALSE(move.是否正在走路摇晃());
	blocker.获取身体()->child<HurtBox>("HurtBox")->child<Shape>("Shape")->set_enabled(false);
	steps(2);
	EXPECT_LT(speed(move).x, 0);
}

TEST_F(Moving, who_shoots_stops_at_his_range_and_makes_room_for_a_fellow) {
	auto& target = hero({-250, -40.05});
	auto& ranger = hero({-2000, -40.05}, archer);
	EXPECT_EQ(ranger.敌人检测射线->target, Vec2(180, 0)); // the ray that finds enemies is as long as the bow's range
	steps(1);
	// At -150 the target is within the range of 180 px, so he walks just to make room. The gap
	// tells how far the fellow stands in front of him, negative if behind; at 17 px there is room
	// enough.
	struct Case {
		double gap, walk;
	} cases[] = {{0, 8}, {16, 20}, {-4, 4}, {17, 0}};
	for (auto& c : cases) {
		SCOPED_TRACE(c.gap);
		auto& fellow = enemy({-150 - c.gap, -40.05});
		auto& move = enemy({-150, -40.05}, archer);
		// Lets the two overlap without pushing each other, so that the distance walked is his own
		// doing.
		for (auto one : {&fellow, &move}) static_cast<MovingBody*>(one->parent())->set_mask(layers::World);
		steps(60);
		EXPECT_GE(-150 - x(move), c.walk);
		EXPECT_LT(-150 - x(move), c.walk + (c.walk > 0 ? 20 : 1)); // up to 20 px more, which he needs to stop
		EXPECT_EQ(speed(move).x, 0);
		for (auto one : {&fellow, &move}) one->获取身体()->free_now();
	}
	auto& move = enemy({0, -40.05}, archer);
	steps(90);
	// The archer's range is 180 px, and the hero's hurt box begins 24 px before his centre. Stopping takes 14 px more.
	EXPECT_NEAR(x(move), -250 + 180 + 24 - 14, 5);
	die(target);
	steps(10);
	EXPECT_LT(speed(move).x, 0);
}

TEST_F(Moving, enemies_pass_each_other_unless_both_look_for_each_other) {
	auto& one = enemy({0, -40.05});
	auto& two = enemy({100, -40.05});
	auto& flyer = enemy({200, -40.05}, archer);
	auto& made_by_a_skill = enemy({300, -40.05});
	auto body = [](BasicMoveNode& move) -> MovingBody& { return *move.获取身体(); };
	body(one).add_exception(body(made_by_a_skill));
	// The flyer no longer looks for enemies. One side's refusal is enough, and both bodies then
	// except each other.
	body(flyer).set_mask(layers::World | layers::HeroBodies);
	steps(1);
	EXPECT_FALSE(body(one).passes(body(two)));
	EXPECT_TRUE(body(one).excepts(body(flyer)));
	EXPECT_TRUE(body(flyer).excepts(body(one)));
	EXPECT_FALSE(one.敌人碰撞是否双向许可(body(flyer)));
	EXPECT_TRUE(one.敌人碰撞是否双向许可(*hero({900, -40}).获取身体()));

	body(flyer).set_mask(body(one).mask());
	body(made_by_a_skill).set_layer(0);
	steps(2);
	EXPECT_FALSE(body(one).passes(body(flyer)));
	EXPECT_TRUE(body(two).passes(body(made_by_a_skill)));
	body(made_by_a_skill).set_layer(layers::EnemyBodies);
	steps(2);
	// This exception was made by the test, so the automatic matching mustn't lift it, though two
	// may collide with that body again.
	EXPECT_TRUE(body(one).excepts(body(made_by_a_skill)));
	EXPECT_FALSE(body(two).passes(body(made_by_a_skill)));

	body(two).set_layer(0);
	steps(2);
	EXPECT_TRUE(body(one).excepts(body(two)));
	auto kept = body(two).detach();
	EXPECT_FALSE(body(one).excepts(body(two)));
	tree.root().add(std::move(kept));
	steps(1);
	EXPECT_TRUE(body(one).excepts(body(two)));
}

// --- Swaying and footsteps

TEST_F(Moving, who_walks_sways_with_a_step_in_each_swing) {
	auto& move = hero(standing, warrior);
	auto widest = [&](int count) {
		double widest = 0;
		for (int i = 0; i < count; i++, steps(1)) widest = std::max(widest, std::abs(graphics(move).rotation()));
		return widest * 180 / std::numbers::pi;
	};
	EXPECT_NEAR(widest(60), 7, 0.2);
	move.设置事件锁定(true);
	EXPECT_FALSE(move.是否正在走路摇晃());
	steps(7);
	EXPECT_EQ(graphics(move).rotation(), 0);
	move.走路摇晃模式 = WalkSwayMode::DISABLED;
	move.设置事件锁定(false);
	EXPECT_EQ(widest(30), 0);
}

TEST_F(Moving, steps_and_landings_are_heard) {
	tree.root().make_child<SoundManager>("SoundManager");
	// A doubled rhythm doubles the footsteps from 4 to 8. The falls lie on both sides of the
	// height from which a landing is heard: 45 and 52 px for 战士, 28 and 32 px for 小史莱姆.
	struct Case {
		const char* name;
		double fall, rhythm;
		WalkSwayMode sway;
		std::map<std::string, int> heard; // sounds within a second after the fall
	} cases[] = {
	    {"战士", 45, 1, WalkSwayMode::SMALL, {{"SFX_MOVE_FOOT_GRASS", 4}}},
	    {"战士", 45, 2, WalkSwayMode::SMALL, {{"SFX_MOVE_FOOT_GRASS", 8}}},
	    {"战士", 45, 1, WalkSwayMode::LARGE, {{"SFX_MOVE_FOOT_HEAVY", 2}}},
	    {"战士", 52, 1, WalkSwayMode::DISABLED, {{"SFX_MOVE_LAND_LIGHT", 1}}},
	    {"小史莱姆", 32, 1, WalkSwayMode::DISABLED, {{"SFX_SLIME_LAND", 1}, {"SFX_ENEMY_SLIME_MOVE_HIT", 4}}},
	    {"小史莱姆", 28, 1, WalkSwayMode::DISABLED, {{"SFX_ENEMY_SLIME_MOVE_HIT", 4}}},
	};
	for (auto& c : cases) {
		SCOPED_TRACE(c.name + std::to_string(c.fall));
		auto& move = hero({0, -40.05 - c.fall}, [&](auto& move) {
			warrior(move);
			move.体型预设 = BodySizePreset::CUSTOM;
			// A hop would cause a second landing and could upset the count. No fall here comes
			// near 1000 px, so none happens.
			move.落地弹跳最小高度 = 1000;
			move.走路摇晃模式 = c.sway;
			move.设置走路摇晃速度倍率来源("测试", c.rhythm);
			move.parent()->set_name(Id(std::string_view(c.name)));
		});
		auto before = tree.sounds().size();
		while (!move.获取身体()->on_floor()) steps(1);
		steps(59);
		std::map<std::string, int> heard;
		for (auto i = before; i < tree.sounds().size(); i++) {
			std::string path = tree.sounds()[i].sound->path().str();
			heard[path.substr(path.find_last_of('/') + 1)]++;
		}
		EXPECT_EQ(heard, c.heard);
		move.获取身体()->free_now();
	}
}

// --- Entering the tree

TEST_F(Moving, a_melee_enemy_needs_no_range_even_if_he_chooses_his_role_himself) {
	auto& late = enemy({0, -40});
	// The mode is set only after the enemy has entered the tree. An enemy's own code also sets it this late.
	late.控制模式 = ControlMode::AUTO_ROLE;
	auto& keeps = enemy({500, -40}, [](auto& move) {
		warrior(move);
		move.近战敌人保留远程范围 = true;
	});
	auto& mage = hero({-900, -40}, [](auto& move) {
		archer(move);
		// Replaces the role that archer has just set. The mage's range is scaled to 1.45, yet his
		// ray keeps the 180 px of the unscaled range.
		move.自动职业类型 = AutoRole::MAGE;
	});
	steps(1);
	// AUTO_ROLE alone makes him a melee enemy, whose range is switched off even when the mode
	// arrives late. 近战敌人保留远程范围 prevents that for the second enemy.
	EXPECT_FALSE(late.远程攻击范围节点->watches());
	EXPECT_EQ(late.远程攻击范围节点->mask(), 0u);
	EXPECT_TRUE(keeps.远程攻击范围节点->watches());
	EXPECT_EQ(mage.远程攻击范围节点->scale(), Vec2(1.45, 1.45));
	EXPECT_EQ(mage.敌人检测射线->target, Vec2(180, 0));

	LogCapture log;
	// Directly under the root, without a fighter's body, it has nobody to move. It must warn on
	// entering, and the calls below must pass without a crash.
	auto& lost = tree.root().make_child<BasicMoveNode>("Basic_move_node");
	EXPECT_TRUE(log.has(LogLevel::Warning, "Basic_move_node"));
	lost.施加击退(1, 100);
	lost.设置控制锁定来源("眩晕", true);
	EXPECT_FALSE(lost.开始特殊位移("冲刺", {}, 1));
	steps(2);
}

TEST_F(Moving, who_was_left_behind_comes_back_from_the_right) {
	auto& move = enemy(standing, [](auto& move) {
		warrior(move);
		move.自动前进方向 = ForwardDirection::RIGHT;
	});
	steps(10);
	move.设置事件锁定(true);
	move.施加击退(1, 900);
	move.获取身体()->set_position({800, -40.05});
	// Clears the throw and the event lock, and turns his way to the left although his 自动前进方向 was
	// RIGHT, so that he walks in from 800.
	move.准备从右侧重新进场();
	EXPECT_EQ(speed(move), Vec2());
	EXPECT_EQ(move.获取朝向符号(), -1);
	EXPECT_FALSE(move.是否事件锁定());
	steps(30);
	EXPECT_EQ(speed(move), Vec2(-300, 0));
	EXPECT_LT(x(move), 700);

	move.设置死亡锁定(true);
	move.施加击退(1, 900);
	steps(2);
	move.重置复活移动状态();
	EXPECT_FALSE(move.是否正在受击击退());
	move.设置死亡锁定(false);
	steps(60);
	EXPECT_TRUE(move.是否正在移动());
}

/*
 * Both benchmarks build their scene from the constants below, and a flag decides whether the areas
 * stand or are carried. own_step() lets the engine find the overlaps and then moves each body by
 * slide(), while box2d_step() leaves the movement to the world. Each reports its colliding pairs,
 * which shows whether the two do comparable work.
 */
#include "engine/physics/physics.h"
#include "code/战斗/战斗层.h"
#include "engine/physics/moving_body.h"
#include "engine/system/counters.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/bench.h"
#include <box2d/box2d.h>

// Compares a fixed step of the engine with a step of a Box2D world that has the same shapes at the same places. 200
// fighters walk to and fro on a floor, and 200 areas watch them. Either the areas stand still, or each fighter carries
// one.

namespace {
constexpr int fighters = 200;
constexpr double apart = 64, speed = 180, floor_length = 40000;
constexpr Vec2 fighter_size{48, 80}, area_size{60, 60}, carried_at{20, 0};

// Steps 0 to 59 go one way and 60 to 119 back, so fighters stay near their start however long the
// benchmark runs.
double walking(int step) { return step / 60 % 2 ? -speed : speed; }

template <class T> T& make(Node& parent, Vec2 position, Vec2 size, std::uint32_t layer, std::uint32_t mask) {
	auto node = std::make_unique<T>();
	node->set_position(position);
	node->set_layer(layer);
	node->set_mask(mask);
	// The shape is attached before the node joins its parent, which then owns both.
	node->template make_child<Shape>("Shape").set_size(size);
	return parent.add(std::move(node));
}

void own_step(benchmark::State& state, bool carried) {
	Tree tree;
	make<StaticBody>(tree.root(), {0, 20}, {floor_length, 40}, layers::World, 0);
	std::vector<MovingBody*> bodies;
	for (int i = 0; i < fighters; i++) {
		// The floor's top is at y = 0, and y grows downwards. A centre at -40.1 leaves the feet
		// 0.1 above the floor.
		auto& body = make<MovingBody>(tree.root(), {i * apart, -fighter_size.y / 2 - 0.1}, fighter_size,
		                              layers::EnemyBodies, layers::World);
		bodies.push_back(&body);
		// A standing area lies midway between two neighbours. The first spans x = 2 to 62 and so
		// overlaps the fighters at 0 and 64, which reach to 24 and from 40.
		make<Area>(carried ? body : tree.root(), carried ? carried_at : Vec2{(i + 0.5) * apart, -fighter_size.y / 2},
		           area_size, layers::EnemyHurtBoxes, layers::EnemyBodies);
	}
	auto run = [&](int step) {
		tree.physics().step();
		for (auto body : bodies) {
			body->velocity = {walking(step), body->velocity.y + Physics::gravity * Tree::fixed_step};
			body->slide();
		}
	};
	// One walk to and fro before the count, so that memory needed only at first isn't included.
	int step = 0;
	while (step < 120) run(step++);
	auto before = allocations();
	for (auto _ : state) run(step++);
	state.counters["allocations"] = double(allocations() - before);
	state.counters["pairs"] = tree.counters().colliding_pairs;
}

void box2d_step(benchmark::State& state, bool carried) {
	// A fighter of 48 by 80 becomes 1.5 by 2.5 metres.
	constexpr float metre = 1 / 32.f; // Box2D's tolerances suit shapes of a few metres
	auto box = [](Vec2 size, Vec2 at = {}) {
		b2PolygonShape shape;
		// SetAsBox() takes half the width and half the height.
		shape.SetAsBox(float(size.x / 2) * metre, float(size.y / 2) * metre, {float(at.x) * metre, float(at.y) * metre},
		               0);
		return shape;
	};
	b2World world({0, float(Physics::gravity) * metre});
	auto add_body = [&](b2BodyType type, Vec2 at) {
		b2BodyDef def;
		def.type = type;
		def.fixedRotation = true;
		// A sleeping body would be left out of the step and make it cheaper.
		def.allowSleep = false;
		def.position.Set(float(at.x) * metre, float(at.y) * metre);
		return world.CreateBody(&def);
	};
	auto add_shape = [](b2Body* body, const b2PolygonShape& shape, bool sensor, std::uint16_t layer,
	                    std::uint16_t mask) {
		b2FixtureDef def;
		def.shape = &shape;
		def.density = 1;
		// Otherwise the floor would brake the fighters.
		def.friction = 0;
		def.isSensor = sensor;
		// Box2D lets two shapes meet only if each one's mask contains the other's category. That's
		// why the floor and the fighters name more layers here than in own_step(). The filter has
		// 16 bits, so higher layers would be cut off.
		def.filter.categoryBits = layer;
		def.filter.maskBits = mask;
		body->CreateFixture(&def);
	};
	add_shape(add_body(b2_staticBody, {0, 20}), box({floor_length, 40}), false, layers::World, layers::EnemyBodies);
	std::vector<b2Body*> bodies;
	for (int i = 0; i < fighters; i++) {
		auto body = add_body(b2_dynamicBody, {i * apart, -fighter_size.y / 2 - 0.1});
		bodies.push_back(body);
		add_shape(body, box(fighter_size), false, layers::EnemyBodies, layers::World | layers::EnemyHurtBoxes);
		// A second fixture of the same body moves along with it, and Box2D doesn't let fixtures of
		// one body collide.
		if (carried)
			add_shape(body, box(area_size, carried_at), true, layers::EnemyHurtBoxes, layers::EnemyBodies);
		else
			add_shape(add_body(b2_staticBody, {(i + 0.5) * apart, -fighter_size.y / 2}), box(area_size), true,
			          layers::EnemyHurtBoxes, layers::EnemyBodies);
	}
	int step = 0;
	for (auto _ : state) {
		float x = float(walking(step++)) * metre;
		// Sets only the horizontal speed; the vertical one stays with the world's gravity and
		// contacts.
		for (auto body : bodies) body->SetLinearVelocity({x, body->GetLinearVelocity().y});
		world.Step(float(Tree::fixed_step), 8, 3);
	}
	int pairs = 0;
	// The list also holds pairs whose bounding boxes overlap but whose shapes don't, so only
	// touching ones count.
	for (auto contact = world.GetContactList(); contact; contact = contact->GetNext()) pairs += contact->IsTouching();
	state.counters["pairs"] = pairs;
}
}

BENCHMARK_CAPTURE(own_step, standing, false)->Name("step of 200 bodies and 200 areas");
BENCHMARK_CAPTURE(box2d_step, standing, false)->Name("Box2D's step of the same");
BENCHMARK_CAPTURE(own_step, carried, true)->Name("step of 200 bodies that carry areas");
BENCHMARK_CAPTURE(box2d_step, carried, true)->Name("Box2D's step of these");
const Comparison standing("step of 200 bodies and 200 areas", "Box2D's step of the same", 1),
    carried("step of 200 bodies that carry areas", "Box2D's step of these", 1);

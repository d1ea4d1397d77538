/*
 * Tests the physics engine without a window: bodies that slide and come to rest, areas that report
 * who comes and goes, rays and overlap queries, and the geometry beneath them. Tests on the
 * fixture build a small world in a real `Tree`. Bodies move when a test calls `slide`, while areas
 * and rays bring their results up to date in `tree.step`, so a test that changes something for an
 * area must step before it checks. The last test needs no tree and compares distances and casts
 * with Box2D.
 */
#include "code/战斗/战斗层.h"
#include "engine/core/fields.h"
#include "engine/physics/moving_body.h"
#include "engine/physics/physics.h"
#include "engine/physics/ray.h"
#include "engine/system/json.h"
#include "engine/time/animation_player.h"
#include "engine/tree/tree.h"
#include <box2d/b2_distance.h>
#include <gtest/gtest.h>
#include <random>

namespace {
// One sixtieth of a second, as the expected distances show: a body at 240 px/s moves 4 px per
// step.
constexpr double step = Tree::fixed_step;

// Each test gets a new tree, which owns all nodes made here. The references that the helpers
// return are valid until the node is freed.
class Physics_ : public testing::Test {
protected:
	Tree tree;

	// Adds a collider of type `T` to the root. Its outline is held by a child named "Shape", and
	// tests look that child up by this name to scale it, disable it or read its outline.
	template <class T>
	T& make(Vec2 position, const Outline& outline, std::uint32_t layer = layers::World,
	        std::uint32_t mask = layers::World) {
		// The node gets its place, layer, mask and outline before it joins the tree, so the tree
		// doesn't see it half set up.
		auto node = std::make_unique<T>();
		node->set_position(position);
		node->set_layer(layer);
		node->set_mask(mask);
		node->template make_child<Shape>("Shape").set_outline(outline);
		return tree.root().add(std::move(node));
	}
	// A floor whose top is at y = 0.
	StaticBody& floor(double from, double to) {
		// Y grows downwards. The box is 100 high with its centre at y = 50, so it covers 0 to 100.
		// For example, `floor(0, 100)` has its centre at {50, 50}.
		return make<StaticBody>({(from + to) / 2, 50}, Outline::rectangle({to - from, 100}));
	}
	// The outline is 80 high, so a fighter that stands on the floor has its centre at y = -40.
	// With the default mask fighters pass through each other; a test in which they collide must
	// add their layer to the mask.
	MovingBody& fighter(Vec2 position, std::uint32_t layer = layers::EnemyBodies, std::uint32_t mask = layers::World) {
		return make<MovingBody>(position, Outline::rectangle({48, 80}), layer, mask);
	}
	// `slide` doesn't add gravity itself, so this adds it before every slide. Tests that call
	// `slide` directly run without gravity.
	static void fall(MovingBody& body, int steps) {
		for (int i = 0; i < steps; i++) {
			body.velocity.y += Physics::gravity * step;
			body.slide();
		}
	}
};

// Records which bodies enter and leave an area.
struct Visitors {
	// The handlers hold `this`, so the object must not be moved or copied once it is connected.
	explicit Visitors(Area& area) {
		area.body_entered.connect(area, [this](Body& body) { log += "+" + body.name().str() + " "; });
		area.body_left.connect(area, [this](Body& body) { log += "-" + body.name().str() + " "; });
		area.area_entered.connect(area, [this](Area& other) { log += "+" + other.name().str() + " "; });
		area.area_left.connect(area, [this](Area& other) { log += "-" + other.name().str() + " "; });
	}
	// Empties the log as well, so each check sees only what was reported since the one before.
	std::string taken() { return std::exchange(log, {}); }
	std::string log;
};
}

// --- Moving

TEST_F(Physics_, bodies_of_every_shape_fall_walk_and_stop_at_walls_however_far_out) {
	// `half_width` and `foot` are the distances from the centre to the right edge and to the
	// bottom after scaling. The capsule of radius 20 and height 80, scaled by 1.5, gives 30 and
	// 60. The polygon reaches from -10 to 20; mirrored, its right edge is at 10.
	struct Case {
		const char* name;
		Outline outline;
		Vec2 scale;
		double half_width, foot;
	} cases[] = {
	    {"rectangle", Outline::rectangle({48, 80}), {1, 1}, 24, 40},
	    {"circle", Outline::circle(20), {1, 1}, 20, 20},
	    {"mirrored capsule", Outline::capsule(20, 80), {-1.5, 1.5}, 30, 60},
	    {"stretched circle", Outline::circle(10), {2, 1}, 20, 10},
	    {"mirrored polygon", Outline::polygon({{-10, 20}, {20, 20}, {5, -20}}), {-1, 1}, 10, 20},
	};
	// At 1e7 neighbouring single-precision numbers are 1 px apart, so the tolerance of 1e-6 below
	// holds only if positions are kept in double precision.
	for (double x : {0.0, 1e7, -1e7}) {
		for (auto& c : cases) {
			SCOPED_TRACE(std::string(c.name) + " at " + std::to_string(x));
			auto& ground = floor(x - 500, x + 500);
			// The wall's left face is at x + 100.
			auto& wall = make<StaticBody>({x + 150, -100}, Outline::rectangle({100, 200}));
			auto& body = make<MovingBody>({x, -100}, c.outline);
			body.child<Shape>("Shape")->set_scale(c.scale);
			fall(body, 60);
			EXPECT_TRUE(body.on_floor());
			EXPECT_NEAR(body.position().y, -c.foot, 0.2);
			EXPECT_EQ(body.position().x, x);
			// Landing takes away the falling speed. Otherwise gravity would pile up while the body
			// stands.
			EXPECT_EQ(body.velocity, Vec2());

			body.velocity.x = 240;
			fall(body, 10);
			EXPECT_NEAR(body.position().x, x + 40, 1e-6);
			EXPECT_FALSE(body.on_wall());
			// Without the wall these 40 steps would add another 160 px. The rectangle has to stop
			// at x + 76 instead.
			fall(body, 40);
			EXPECT_NEAR(body.position().x, x + 100 - c.half_width, 0.2);
			EXPECT_EQ(body.velocity, Vec2());
			EXPECT_TRUE(body.on_floor());

			// The wall has set the speed to zero, so the body must push again for the next slide
			// to report the wall. Gravity brings the floor contact, which comes first in the list.
			body.velocity.x = 240;
			fall(body, 1);
			ASSERT_EQ(body.contacts().size(), 2u);
			EXPECT_TRUE(body.on_wall());
			EXPECT_EQ(body.contacts()[0].who.get(), &ground);
			EXPECT_EQ(body.contacts()[1].who.get(), &wall);
			EXPECT_LT(body.contacts()[1].normal.distance_to({-1, 0}), 1e-6);
			// The next case is built at the same place and must not meet these nodes.
			for (Node* node : {static_cast<Node*>(&ground), static_cast<Node*>(&wall), static_cast<Node*>(&body)})
				node->free_now();
		}
	}
}

// Checks that a standing body keeps to the floor without gravity pressing it down, and that it
// lets go if it moves up or walks off the end.
TEST_F(Physics_, who_stands_stays_on_the_floor_until_it_rises_or_the_floor_ends) {
	for (int i = 0; i < 10; i++) floor(i * 40, (i + 1) * 40); // a floor of ten pieces side by side
	auto& body = fighter({30, -40});
	fall(body, 2);
	double y = body.position().y;
	// Without gravity neither the floor underfoot nor its seams count as contacts.
	body.velocity = {240, 0};
	// In a pause `slide` must leave the body where it is, despite its speed.
	tree.hold_pause(tree.root());
	body.slide();
	EXPECT_EQ(body.position().x, 30);
	tree.release_pause(tree.root());
	// 60 steps of 4 px lead from x = 30 to 270, across the seams at 40, 80 and so on up to 240.
	for (int i = 0; i < 60; i++) {
		body.slide();
		ASSERT_TRUE(body.on_floor());
		ASSERT_TRUE(body.contacts().empty());
	}
	EXPECT_NEAR(body.position().x, 270, 1e-6);
	EXPECT_NEAR(body.position().y, y, 1e-6);
	// One step at 60 px/s upwards is 1 px. A body that was still held to the floor would be pulled
	// back over so short a way.
	body.velocity.y = -60;
	body.slide();
	EXPECT_FALSE(body.on_floor());
	EXPECT_NEAR(body.position().y, y - 1, 1e-6);
	fall(body, 20);
	EXPECT_TRUE(body.on_floor());
	// The horizontal speed is still 240. The body is at about x = 354 and would reach 594, well
	// past the floor's end at 400.
	for (int i = 0; i < 60; i++) body.slide();
	EXPECT_FALSE(body.on_floor());
}

// The hill is a triangle 60 px high between two flat floors. A body must advance 4 px horizontally
// per step on the flat, uphill and downhill alike.
TEST_F(Physics_, slopes_are_walked_up_and_down_at_one_pace_and_nobody_creeps_down_them) {
	floor(-500, 0);
	make<StaticBody>({0, 0}, Outline::polygon({{0, 0}, {100, -60}, {200, 0}}));
	floor(200, 700);
	for (auto outline : {Outline::rectangle({48, 80}), Outline::capsule(24, 80)}) {
		auto& body = make<MovingBody>({-100, -41}, outline);
		fall(body, 10);
		double ground = body.position().y, top = ground;
		for (int i = 0; i < 100; i++) {
			body.velocity.x = 240;
			fall(body, 1);
			ASSERT_TRUE(body.on_floor()) << body.position().x;
			ASSERT_NEAR(body.position().x, -100 + 4 * (i + 1), 1e-6);
			top = std::min(top, body.position().y);
			// After step 40 the body is at x = -100 + 4 * 41 = 64, on the rising side. It rests
			// there for a second under gravity and must not slip down, and then walks on.
			if (i != 40) continue;
			body.velocity.x = 0;
			Vec2 resting = body.position();
			fall(body, 60);
			EXPECT_LT(body.position().distance_to(resting), 1e-3);
		}
		EXPECT_NEAR(top, ground - 60, 5);
		EXPECT_NEAR(body.position().y, ground, 0.1);
		body.free_now();
	}
}

// Only the body whose `slide` is called moves out of an overlap; the other stays where it is.
TEST_F(Physics_, overlapping_bodies_part_the_shortest_way_and_nobody_is_pressed_into_the_ground) {
	auto& ground = floor(-1000, 1000);
	constexpr auto both = layers::World | layers::EnemyBodies;
	auto& a = fighter({0, -40}, layers::EnemyBodies, both);
	auto& b = fighter({30, -40}, layers::EnemyBodies, both);
	a.set_scale({-1, 1});
	a.slide();
	EXPECT_EQ(a.scale(), Vec2(-1, 1));
	// Both are 48 wide and 30 apart, so they overlap by 18, and `a` moves left by that much. Being
	// pushed apart isn't a contact, and the mirrored scale must survive it.
	EXPECT_NEAR(a.position().x, -18, 0.1);
	EXPECT_NEAR(a.position().y, -40, 0.1);
	EXPECT_TRUE(a.contacts().empty());
	// If two bodies touch, only the one that moves towards the other reports a contact.
	a.velocity.x = -200;
	a.slide();
	EXPECT_TRUE(a.contacts().empty());
	// Touching would be at x = -18, so this leaves a gap of 0.05 for `a` to close.
	a.set_position({-18.05, -40.05});
	a.velocity.x = 200;
	a.slide();
	ASSERT_EQ(a.contacts().size(), 1u);
	EXPECT_EQ(a.contacts()[0].who.get(), &b);
	EXPECT_EQ(a.velocity.x, 0);

	// Body `b` lands on `a`.
	b.set_position(a.position() + Vec2{2, -70});
	// They overlap by 10 px in height and by far more in width. The shortest way out for `a` would
	// be down into the ground, which must not happen.
	a.slide();
	EXPECT_LT(a.position().y, -39.9);

	// If one of two bodies has the other as an exception, neither stops the other.
	b.add_exception(a);
	b.set_position(a.position());
	Vec2 before = a.position();
	a.slide();
	b.slide();
	EXPECT_EQ(a.position(), before);
	// Only `b` lists the exception, yet it holds for both of them.
	EXPECT_TRUE(a.exceptions().empty());
	b.remove_exception(a);
	a.slide();
	EXPECT_NE(a.position(), before);
	// The ground has risen by 30 px and lifts the body.
	ground.set_position({0, 20});
	// The ground's centre went from y = 50 to 20, so its top is now at -30. The body's centre
	// belongs at -70, with 0.05 px of air below it.
	a.slide();
	EXPECT_NEAR(a.position().y, -70.05, 1e-6);
}

// Twelve bodies, each 48 wide, start on top of each other or a few pixels apart, so they can't
// part at once. They must neither block each other for good nor be thrown far.
TEST_F(Physics_, a_crowd_without_room_walks_on) {
	floor(-1000, 1000);
	for (double distance : {0.0, 3.0, 12.0}) {
		std::vector<MovingBody*> crowd;
		for (int i = 0; i < 12; i++)
			crowd.push_back(&fighter({i * distance, -40}, layers::EnemyBodies, layers::World | layers::EnemyBodies));
		for (int step = 0; step < 120; step++)
			for (auto body : crowd) {
				double before = body->position().x;
				body->velocity = {-100, 0};
				body->slide();
				// Limits how far one slide may carry a body, its own step of under 2 px included.
				EXPECT_NEAR(body->position().x, before, 82) << "thrown across the others";
			}
		for (int i = 0; i < 12; i++) {
			// 120 free steps at 100 px/s would be 200 px. In the crowd each body must manage at
			// least half of that.
			EXPECT_LT(crowd[std::size_t(i)]->position().x, i * distance - 100);
			EXPECT_NEAR(crowd[std::size_t(i)]->position().y, -40, 0.1);
			crowd[std::size_t(i)]->free_now();
		}
	}
}

// The arrow covers 5000 px in one call and the wall is 1 px thick, so checking only the end
// position would miss it.
TEST_F(Physics_, nothing_is_too_fast_for_a_thin_wall) {
	for (double angle : {0.0, 0.3, 1.2}) {
		auto& wall = make<StaticBody>({500, 0}, Outline::rectangle({1, 4000}));
		wall.set_rotation(angle);
		auto& arrow = make<MovingBody>({0, 0}, Outline::rectangle({12, 2}));
		auto contact = arrow.move_until_contact({5000, 0});
		ASSERT_TRUE(contact);
		EXPECT_EQ(contact->who.get(), &wall);
		// The normal points from the wall towards the arrow, turned along with the wall.
		EXPECT_LT(contact->normal.distance_to(Vec2{-std::cos(angle), -std::sin(angle)}), 1e-6);
		EXPECT_LT(arrow.position().x, 500);
		// After the stop the arrow must not overlap anything. As the asker it is left out of its
		// own query.
		EXPECT_FALSE(tree.physics()
		                 .bodies_in(arrow.child<Shape>("Shape")->outline(), arrow.world_transform(), {.asker = &arrow})
		                 .size());
		wall.free_now();
		arrow.free_now();
	}
}

// --- Areas

TEST_F(Physics_, areas_tell_each_coming_and_going_once) {
	// The area is on layer 0 and watches through its mask alone.
	auto& area = make<Area>({0, 0}, Outline::circle(50), 0, layers::EnemyBodies | layers::EnemyHurtBoxes);
	Visitors visitors(area);
	auto& body = fighter({200, 0});
	body.set_name("body");
	auto& hurt_box = make<Area>({30, 0}, Outline::rectangle({10, 10}), layers::EnemyHurtBoxes, 0);
	hurt_box.set_name("box");
	Shape& shape = *area.child<Shape>("Shape");
	// Sets fields by their names, as animations do.
	auto set = [](Object& object, Id field, Value value) {
		// The change runs later, in the loop, so the field and the value are copied. The object is
		// held by reference and must still exist then.
		return [&object, field, value] { EXPECT_TRUE(set_field(object, field, value)); };
	};

	// Each case starts from the state that the one before left behind, so their order matters.
	// Bodies are reported before areas.
	struct Case {
		const char* what;
		std::function<void()> change;
		const char* told;
	} cases[] = {
	    {"new: who is there already", [] {}, "+box "},
	    {"quiet", [] {}, ""},
	    {"a body comes",
	     [&] {
		     // The body now reaches from x = 36 to 84, so it is inside radius 50 but outside the
		     // radius of 32 that follows. The box begins at 25 and stays inside both.
		     body.set_position({60, 0});
	     },
	     "+body "},
	    {"shape off", set(shape, "enabled", false), "-body -box "},
	    {"shape on", set(shape, "enabled", true), "+body +box "},
	    {"shape shrinks", set(shape, "radius", 32.0), "-body "},
	    {"shape moves", set(shape, "position", Value(Value::List{200, 0})), "-box "},
	    {"and back, larger", [&] { shape.set_radius(50), shape.set_position({}); }, "+body +box "},
	    {"on and off within a step", [&] { shape.set_enabled(false), shape.set_enabled(true); }, ""},
	    {"watching off and on again", [&] { area.set_watches(false), area.set_watches(true); },
	     "-body -box +body +box "},
	    {"hidden", [&] { hurt_box.set_can_be_seen(false); }, "-box "},
	    {"other layer", [&] { body.set_layer(layers::HeroBodies); }, "-body "},
	    {"other mask", [&] { area.set_mask(layers::All), hurt_box.set_can_be_seen(true); }, "+body +box "},
	    {"not in a pause",
	     [&] {
		     tree.hold_pause(tree.root()), body.set_position({200, 0});
	     },
	     ""},
	    {"but after it", [&] { tree.release_pause(tree.root()); }, "-body "},
	    {"freed", [&] { hurt_box.free_later(); }, "-box "},
	};
	for (auto& c : cases) {
		c.change();
		// One step per case: the area compares its visitors at the step, so a shape switched off
		// and on in between goes unnoticed. Switching the watching off and on is different and
		// reports everyone again.
		tree.step(step);
		EXPECT_EQ(visitors.taken(), c.told) << c.what;
	}
	EXPECT_TRUE(area.bodies().empty());
}

// The blade moves 60 px along the hero's own x axis. As the hero is mirrored, it must reach the
// box on the left and not the one on the right, even at 1e7.
TEST_F(Physics_, a_weapon_hits_once_while_its_animation_holds_it_out) {
	auto& hero = fighter({1e7, 0}, layers::HeroBodies);
	hero.set_scale({-1, 1}); // the hero looks to the left
	auto& weapon = hero.make_child<Area>("weapon");
	weapon.set_mask(layers::EnemyHurtBoxes);
	weapon.make_child<Shape>("blade").set_enabled(false);
	make<Area>({1e7 - 60, 0}, Outline::rectangle({30, 80}), layers::EnemyHurtBoxes, 0).set_name("in front");
	make<Area>({1e7 + 60, 0}, Outline::rectangle({30, 80}), layers::EnemyHurtBoxes, 0).set_name("behind");
	Visitors hits(weapon);

	auto& player = hero.make_child<AnimationPlayer>("player");
	player.fixed_time = true;
	auto swing = make_resource<AnimationClip>();
	fields_detail::ValueOnly reader;
	// Paths in the clip start at the hero, the player's parent. The blade is enabled only from 0.1
	// s to 0.2 s, so there is no hit after the first step, one entry in the second and an exit in
	// the third.
	ASSERT_TRUE(
	    swing.edit().read(*parse_json(R"({"values": {"weapon/blade:enabled": {"0": false, "0.1": true, "0.2": false},
		"weapon/blade:position": {"0": [0, 0], "0.2": [60, 0]}}})"),
	                      reader));
	swing.edit().loaded();
	player.set_clip("swing", swing);
	player.play("swing");
	tree.step(0.1);
	EXPECT_EQ(hits.taken(), "");
	tree.step(0.1);
	EXPECT_EQ(hits.taken(), "+in front ");
	tree.step(0.2);
	EXPECT_EQ(hits.taken(), "-in front ");
}

TEST_F(Physics_, everything_may_change_while_areas_tell) {
	auto& first = make<Area>({0, 0}, Outline::circle(50), 0, layers::EnemyBodies);
	auto& second = make<Area>({0, 0}, Outline::circle(50), 0, layers::EnemyBodies);
	Visitors log(second);
	auto& a = fighter({0, 0});
	auto& b = fighter({0, 0});
	a.set_name("a"), b.set_name("b");
	Ref<Body> gone = b;
	// At this moment the second area has already found both bodies. It must not report the one that is freed here.
	first.body_entered.connect(first, [&](Body& body) {
		// Handlers may free a body that is waiting to be reported and change the very area that is
		// reporting.
		if (&body == &a) b.free_now();
		first.child<Shape>("Shape")->set_enabled(false);
	});
	// Connected after `log`, so "+a" is noted first. Freeing the area then reports "-a", because
	// `a` was still inside.
	second.body_entered.connect(second, [&](Body&) { second.free_now(); });
	tree.step(step);
	EXPECT_FALSE(gone);
	EXPECT_EQ(log.taken(), "+a -a ");
	// The list still has both places until the next step. The one of the freed body is an empty
	// reference, so users of `bodies()` must check for null.
	ASSERT_EQ(first.bodies().size(), 2u);
	EXPECT_EQ(first.bodies()[0].get(), &a);
	EXPECT_EQ(first.bodies()[1].get(), nullptr);
	tree.step(step);
	EXPECT_TRUE(first.bodies().empty());
}

// An area reports each body's entry once and then its exit once. This holds whatever changes, and even if a handler of
// these reports makes the change.
TEST_F(Physics_, coming_and_leaving_alternate_in_a_storm_of_changes) {
	// The fixed seed and the plain remainder in `below` give the same numbers on each run, so a
	// failure can be repeated.
	std::mt19937 random(3);
	auto below = [&](int end) { return int(random() % unsigned(end)); };
	auto somewhere = [&] { return Vec2{double(below(300)), double(below(300))}; };
	// Who is inside which area according to the reports. Visitors are kept by id, as they may be
	// freed.
	std::set<std::pair<Area*, ObjectId>> inside;
	std::array<Ref<Collider>, 40> all;
	int told = 0, wrong = 0, nested = 0;
	// Declared before it is filled because the calls form a circle: `change` calls `add`, whose
	// handlers call `tell`, which calls `change`.
	std::function<void()> change;
	auto tell = [&](Area& area, Collider& other, bool entered) {
		told++;
		std::pair pair{&area, other.object_id()};
		// A second entry in a row makes `insert` fail, and an exit without an entry makes `erase`
		// return 0. Either adds 1 to `wrong`.
		wrong += entered ? !inside.insert(pair).second : !inside.erase(pair);
		// A change made here can cause further reports at once. The counter lets them nest three
		// deep and then stops them.
		if (nested++ < 3) change();
		nested--;
	};
	auto add = [&](Ref<Collider>& to) {
		if (below(3) == 0) return void(to = fighter(somewhere()));
		auto& area = make<Area>(somewhere(), Outline::circle(30), layers::EnemyBodies, layers::EnemyBodies);
		area.body_entered.connect(area, [&](Body& body) { tell(area, body, true); });
		area.body_left.connect(area, [&](Body& body) { tell(area, body, false); });
		area.area_entered.connect(area, [&](Area& other) { tell(area, other, true); });
		area.area_left.connect(area, [&](Area& other) { tell(area, other, false); });
		to = area;
	};
	change = [&] {
		auto& place = all[std::size_t(below(int(all.size())))];
		Collider* node = place.get();
		// Freed nodes leave their reference empty, so the place is filled again and the crowd
		// doesn't die out.
		if (!node) return add(place);
		auto area = dynamic_cast<Area*>(node);
		switch (below(8)) {
		case 0: return node->free_now();
		case 1: return node->free_later();
		case 2: return node->reparent(*tree.root().children()[0]);
		// Flips the layer bit, so the node vanishes from the areas' masks or comes back.
		case 3: return node->set_layer(node->layer() ^ layers::EnemyBodies);
		case 4: return node->child<Shape>("Shape")->set_enabled(below(2));
		case 5: return area ? area->set_watches(below(2)) : void();
		case 6: return area ? area->set_can_be_seen(below(2)) : void();
		default: return node->set_position(somewhere());
		}
	};
	// Must be the root's first child, as `reparent` above takes `children()[0]`.
	tree.root().make_child<Node>("elsewhere");
	for (int i = 0; i < 1000; i++) {
		for (int k = 0; k < 5; k++) change();
		tree.step(step);
	}
	// Without enough reports the test would prove nothing.
	EXPECT_GT(told, 1000);
	// From here on handlers must not create new nodes. Freeing the rest then reports the last
	// exits, which leaves `inside` empty.
	change = [] {};
	for (auto& node : all)
		if (node) node->free_now();
	EXPECT_EQ(wrong, 0);
	EXPECT_TRUE(inside.empty());
}

// --- Rays and other queries

TEST_F(Physics_, rays_meet_the_first_thing) {
	floor(-100, 0);
	auto& right = floor(0, 100);
	auto& fighter_ = fighter({0, -100}, layers::HeroBodies);
	auto& box = make<Area>({60, -100}, Outline::capsule(10, 40), layers::EnemyHurtBoxes, 0);
	Ray& ray = fighter_.make_child<Ray>("Ray");
	ray.target = {100, 0};
	ray.mask = layers::All;
	ray.meets_areas = true;
	tree.step(step);
	// The mask also covers the fighter that carries the ray, but the ray passes over it. The
	// capsule's left side is at 60 - 10 = 50.
	EXPECT_EQ(ray.met(), &box);
	EXPECT_LT(ray.hit()->point.distance_to({50, -100}), 1e-9);
	// `met` returns the result of the last step, even if things have changed since. `refresh` casts the ray again.
	box.set_can_be_seen(false);
	EXPECT_EQ(ray.met(), &box);
	EXPECT_FALSE(ray.refresh());
	// The ray turns with its mirrored parent and now points left, away from the box.
	fighter_.set_scale({-1, 1});
	box.set_can_be_seen(true);
	EXPECT_FALSE(ray.refresh());
	box.set_position({-60, -100});
	EXPECT_TRUE(ray.refresh());

	Physics& physics = tree.physics();
	for (double x : {0.0, 0.25, -30.0})
		EXPECT_TRUE(physics.ray({x, -200}, {x, 50}, {.mask = layers::World})) << "at the floor's seam";
	// A ray that starts inside an outline hits at once, at its own start. Leaving out that piece
	// of floor lets it pass.
	auto inside = physics.ray({50, 50}, {50, -50});
	ASSERT_TRUE(inside);
	EXPECT_EQ(inside->fraction, 0);
	EXPECT_EQ(inside->point, Vec2(50, 50));
	const Collider* passed[] = {&right};
	EXPECT_FALSE(physics.ray({50, 50}, {50, -50}, {.without = passed}));

	// A ray against a single outline that isn't in the tree.
	auto place = Transform::from({1e7, 0}, std::numbers::pi / 2, {2, 2});
	// Turned by 90 degrees and doubled, the capsule reaches 30 px to each side and 10 px up and
	// down. The 200 px ray meets it after 100 px, at fraction 0.5, and misses it at a height of
	// 10.1.
	auto touch = ray_against(Outline::capsule(5, 30), place, {1e7 - 130, 0}, {1e7 + 70, 0});
	ASSERT_TRUE(touch);
	EXPECT_NEAR(touch->fraction, 0.5, 1e-6);
	EXPECT_FALSE(ray_against(Outline::capsule(5, 30), place, {1e7 - 130, 10.1}, {1e7 + 70, 10.1}));
}

TEST_F(Physics_, questions_answer_in_a_stable_order_up_to_a_cap) {
	std::vector<Area*> areas;
	// 37 and 40 have no common divisor, so the offsets 0 to 39 each occur once, but out of order.
	// This tells the order of creation from the order of place.
	for (int i = 0; i < 40; i++)
		areas.push_back(&make<Area>({1e7 + i * 37 % 40, 0}, Outline::circle(5), layers::EnemyHurtBoxes, 0));
	auto found = tree.physics().areas_in(Outline::rectangle({100, 10}), Transform::from({1e7 + 20, 0}, 0.1, {-1, 1}),
	                                     {.mask = layers::EnemyHurtBoxes, .asker = areas[1], .most = 32});
	ASSERT_EQ(found.size(), 32u);
	// The results come in order of creation. `areas[1]` asked and is left out, so every result
	// after the first is shifted by one.
	for (int i = 0; i < 32; i++) EXPECT_EQ(found[i].get(), areas[i ? i + 1 : 0]);
	EXPECT_TRUE(tree.physics().bodies_in(Outline::circle(1000), Transform::from({1e7, 0}, 0, {1, 1})).empty());
}

// Distances between any two shapes agree with Box2D, and a cast ends where the shapes touch.
TEST(Geometry, agrees_with_another_way_to_measure) {
	unsigned state = 1;
	auto random = [&](double low, double high) {
		// The unsigned state wraps around on overflow. Only its upper 24 bits are used, which
		// gives a fraction from 0 to just below 1.
		state = state * 1664525 + 1013904223;
		return low + (high - low) * (state >> 8) / double(1 << 24);
	};
	auto outline = [&] {
		switch (int(random(0, 4))) {
		case 0: return Outline::rectangle({random(1, 50), random(1, 50)});
		case 1: return Outline::circle(random(1, 30));
		case 2: return Outline::capsule(random(1, 20), random(1, 80));
		default:
			std::vector<Vec2> points(std::size_t(random(3, 8)));
			for (Vec2& point : points) point = {random(-30, 30), random(-30, 30)};
			points.push_back(lerp(points[0], points[1], 0.5)); // a point in the middle of a side
			return Outline::polygon(points);
		}
	};
	auto hull = [&] {
		double size = random(0.5, 2);
		// Half of the hulls are mirrored, and about half are scaled differently along the two
		// axes.
		Vec2 scale{random(0, 1) < 0.5 ? -size : size, random(0, 1) < 0.5 ? size : random(0.5, 2)};
		return Hull(outline(),
		            Transform::from({random(-9, 9), random(-9, 9)}, random(0, 1) < 0.3 ? 0 : random(-4, 4), scale));
	};
	// Box2D measures between the bare corner polygons, with `b` shifted by `way`, and the radii
	// are subtracted afterwards. If the polygons themselves overlap, it returns 0, so the result
	// says nothing about the depth.
	auto measured = [](const Hull& a, const Hull& b, Vec2 way) {
		b2Vec2 corners[2][Hull::most_corners];
		b2DistanceInput input;
		for (int i = 0; i < a.count; i++) corners[0][i].Set(float(a.corners[i].x), float(a.corners[i].y));
		for (int i = 0; i < b.count; i++) corners[1][i].Set(float(b.corners[i].x), float(b.corners[i].y));
		input.proxyA.Set(corners[0], a.count, 0);
		input.proxyB.Set(corners[1], b.count, 0);
		input.transformA.SetIdentity();
		input.transformB.Set({float(way.x), float(way.y)}, 0);
		input.useRadii = false;
		b2SimplexCache cache;
		// `b2Distance` reads the cache first, so it must be marked as empty.
		cache.count = 0;
		b2DistanceOutput output;
		b2Distance(&output, &cache, &input);
		return double(output.distance) - a.radius - b.radius;
	};
	int apart = 0, hits = 0;
	for (int i = 0; i < 20000; i++) {
		Hull a = hull(), b = hull();
		Vec2 way{random(-120, 120), random(-120, 120)}, motion{random(-300, 300), random(-300, 300)};
		Obstacle obstacle(a, b, way);
		auto nearest = obstacle.nearest({});
		double distance = measured(a, b, way);
		// Exact comparison is possible only while the bare polygons are apart. Otherwise it is
		// enough that the engine reports an overlap.
		if (distance > -a.radius - b.radius + 1e-3)
			ASSERT_NEAR(nearest.distance, distance, 1e-2) << i;
		else
			ASSERT_LT(nearest.distance, 1e-2) << i;
		if (nearest.distance < 0) {
			// Moving `a` out along the normal by the depth plus 0.01 must leave a gap of 0.01.
			// Moving `a` by a vector is the same as moving `b` by its opposite, hence the minus
			// sign.
			ASSERT_NEAR(measured(a, b, way - nearest.normal * (0.01 - nearest.distance)), 0.01, 1e-2) << i;
			continue;
		}
		apart++;
		if (auto touch = obstacle.cast({}, motion)) {
			hits++;
			// At the reported fraction of the motion the two must just touch, and the normal must
			// not point along the motion.
			ASSERT_NEAR(measured(a, b, way - motion * touch->fraction), 0, 1e-2) << i;
			ASSERT_LT(touch->normal.dot(motion), 1e-6) << i;
		} else {
			// If the cast finds nothing, samples along the whole way must show no overlap.
			for (double k = 0; k <= 1; k += 0.05) ASSERT_GT(measured(a, b, way - motion * k), -1e-2) << i;
		}
	}
	// Makes sure that the random cases really covered separate shapes and hits.
	EXPECT_GT(apart, 5000);
	EXPECT_GT(hits, 1000);
}

#include "engine/system/log.h"
#include "engine/time/routines.h"
#include "engine/time/timer.h"
#include "engine/time/tween.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"
#include <gtest/gtest.h>

namespace {
struct Listener : Object {
	int sum = 0;
	void add(int value) { sum += value; }
	void add_bound(int value, int bound) { sum += value * bound; }
	void count() { sum++; }
};
}

TEST(Signal_, a_connection_is_known_by_listener_operation_and_bound_values) {
	Signal<int> signal;
	Listener a, b;
	for (int time = 0; time < 2; time++) {
		signal.connect(a, &Listener::add);
		signal.connect(a, &Listener::add_bound, 10);
		signal.connect(a, &Listener::add_bound, 100);
		for (long i = 1; i < 3; i++) signal.connect(b, [&b, i] { b.sum += int(i); }); // two lambdas are two listeners
	}
	signal(1);
	EXPECT_EQ(a.sum, 111);
	EXPECT_EQ(b.sum, 3);
	signal.disconnect(a, &Listener::add_bound, 10);
	EXPECT_FALSE(signal.connected(a, &Listener::add_bound, 10));
	// A later `connect` of the same function replaces `connect_once`.
	signal.connect_once(b, &Listener::count);
	signal.connect(b, &Listener::count);
	signal(1), signal(1);
	EXPECT_EQ(a.sum, 111 + 2 * 101);
	EXPECT_EQ(b.sum, 3 + 2 * 4);
}

TEST(Signal_, listeners_and_the_signal_itself_may_go_and_come_while_it_is_emitted) {
	auto signal = std::make_unique<Signal<int>>();
	std::vector<std::unique_ptr<Listener>> listeners(4);
	for (auto& listener : listeners) listener = std::make_unique<Listener>();
	std::string log;
	// This listener emits the signal again, but must not be called a second time.
	signal->connect_once(*listeners[0], [&] { (*signal)(0); });
	signal->connect(*listeners[1], [&](int value) {
		log += "b" + std::to_string(value);
		listeners[2].reset();
		signal->connect(*listeners[3], [&](int value) { log += "d" + std::to_string(value); });
	});
	signal->connect(*listeners[2], [&] { log += "never"; });
	(*signal)(1);
	EXPECT_EQ(log, "b0b1") << "who connects in an emission is called from the next one on";
	log.clear();
	signal->connect(*listeners[3], [&] { signal.reset(); });
	signal->connect(*listeners[3], [&] { log += "too late"; });
	(*signal)(2);
	EXPECT_EQ(log, "b2d2");
}

namespace {
// A node whose coroutines record how their waits have ended.
class Actor : public Node2D {
public:
	std::string log;
	Signal<> plain;
	Signal<int, Node&> with_values;

	template <class Wait> Task<> tell(const char* name, Wait wait) {
		log += name;
		log += co_await wait() ? "+ " : "- ";
	}
	Task<> forever() {
		while (co_await next_frame()) {
		}
	}
};

class Time : public testing::Test {
protected:
	Tree tree;
	Actor &actor = tree.root().make_child<Actor>("actor"), &other = tree.root().make_child<Actor>("other");

	void frames(int count) { tree.step(count / 60.0); }
	template <class Wait> Routine tell(const char* name, Wait wait) { return actor.start(actor.tell(name, wait)); }
	std::string taken_log() { return std::exchange(actor.log, {}); }
};
}

TEST_F(Time, waits_end_when_what_they_wait_for_does) {
	tell("frame", [] { return next_frame(); });
	tell("seconds", [] { return wait_seconds(0.05); });
	tell("step", [] { return next_fixed_step(); });
	tell("signal", [this] { return wait_for(other.plain); });
	tell("routine", [this] { return wait_for(other.start(other.tell("", [] { return wait_seconds(0.1); }))); });
	tell("tween", [this] { return wait_for(tween(other).wait(0.08)); });
	EXPECT_EQ(taken_log(), "framesecondsstepsignalroutinetween") << "each up to its first wait";
	frames(1);
	EXPECT_EQ(taken_log(), "+ + ");
	other.plain();
	EXPECT_EQ(taken_log(), "+ ") << "inside the emission";
	frames(1);
	EXPECT_EQ(taken_log(), "");
	frames(1);
	EXPECT_EQ(taken_log(), "+ ") << "the seconds";
	frames(2);
	EXPECT_EQ(taken_log(), "+ ") << "the tween";
	frames(1);
	EXPECT_EQ(taken_log(), "+ ") << "the routine";
}

TEST_F(Time, waits_cut_short_answer_in_the_next_frame_even_in_a_pause) {
	auto emitter = std::make_unique<Signal<int>>();
	RoutineToken token;
	Tween running = tween(other).wait(9);
	Routine stopped = other.start(other.forever()), gone = other.start(other.forever());
	Routine stale = other.start(other.forever(), token);
	tell("1", [&] { return wait_for(*emitter); });
	tell("2", [&] { return wait_for(running); });
	tell("3", [&] { return wait_for(stopped); });
	tell("4", [&] { return wait_for(stale); });
	tell("5", [&] { return wait_for(gone); });
	taken_log();
	tree.hold_pause(tree.root());
	emitter.reset();
	running.stop();
	stopped.cancel();
	token.move_on();
	other.free_now();
	EXPECT_EQ(taken_log(), "");
	frames(1);
	EXPECT_EQ(taken_log(), "- - - - - ");
}

TEST_F(Time, a_routine_dies_with_its_place_in_the_tree) {
	struct Local {
		int& living;
		explicit Local(int& living) : living(living) { living++; }
		~Local() { living--; }
	};
	static int living;
	living = 0;
	struct Deep : Actor {
		Task<int> inner() {
			Local local(living);
			if (co_await wait_seconds(0.1)) log += "inner ";
			co_return 7;
		}
		Task<> outer() {
			Local local(living);
			log += std::to_string(co_await inner());
			detach().release(); // the coroutine runs on until its next wait, although its node has left the tree
			log += " alone ";
			if (!co_await next_frame()) log += "never ";
			log += "never ";
		}
	};
	auto& deep = other.make_child<Deep>("deep");
	deep.start(deep.outer());
	deep.reparent(actor);
	frames(3);
	EXPECT_EQ(living, 2);
	frames(3);
	EXPECT_EQ(deep.log, "inner 7 alone ");
	EXPECT_EQ(living, 0);

	deep.log.clear();
	actor.add(std::unique_ptr<Deep>(&deep));
	deep.start(deep.outer());
	deep.start(deep.tell("", [&] { return wait_for(deep.left_tree); }));
	Node outside;
	deep.reparent(outside);
	EXPECT_EQ(living, 0) << "destroyed where it waited";
	EXPECT_EQ(deep.log, "");
	frames(10);
}

TEST_F(Time, a_signal_answers_with_its_values) {
	struct Waits : Actor {
		int number = 0;
		Ref<Node> node;
		Task<> wait(Actor& other) {
			auto values = co_await wait_for(other.with_values);
			if (values) std::tie(number, node) = *values;
		}
	};
	auto& waits = actor.make_child<Waits>("waits");
	waits.start(waits.wait(other));
	other.with_values(3, actor);
	EXPECT_EQ(waits.number, 3);
	EXPECT_EQ(waits.node, &actor);
}

TEST_F(Time, speed_and_pause_count_as_each_time_says) {
	struct Case {
		TimeOptions options;
		PauseMode mode;
		// The game runs at double speed. These are the seconds that a timer of 10 s has left: at the end of a pause of
		// 1 s, and one second later.
		double left_in_pause, left_after;
	};
	const Case cases[] = {{{}, PauseMode::Inherit, 10, 8},
	                      {{false}, PauseMode::Inherit, 10, 9},
	                      {{}, PauseMode::AlwaysRuns, 8, 6},
	                      {{true, PauseRule::RunsOn}, PauseMode::Stops, 8, 6},
	                      {{false, PauseRule::Stops}, PauseMode::AlwaysRuns, 10, 9},
	                      {{true, PauseRule::RunsOn}, PauseMode::Disabled, 10, 10}};
	for (auto& c : cases) {
		auto& timer = other.make_child<Timer>("timer");
		timer.set_pause_mode(c.mode);
		timer.scaled = c.options.scaled;
		timer.pause_rule = c.options.pause;
		double moved = 10;
		tween(timer, c.options).run(10.0, 0.0, 10, [&](double left) { moved = left; });
		timer.start(10);
		tree.set_speed(2);
		tree.hold_pause(tree.root());
		frames(60);
		EXPECT_NEAR(timer.time_left(), c.left_in_pause, 1e-6);
		tree.release_pause(tree.root());
		frames(60);
		EXPECT_NEAR(timer.time_left(), c.left_after, 1e-6);
		EXPECT_NEAR(moved, c.left_after, 1e-6);
		timer.free_now();
	}
}

TEST_F(Time, a_timer_keeps_its_beat_and_can_be_changed_while_it_tells) {
	auto& timer = actor.make_child<Timer>("timer");
	int beats = 0;
	timer.timeout.connect(actor, [&] {
		if (++beats == 10) timer.start(0.5);
	});
	timer.start(0.005);
	frames(3);
	EXPECT_EQ(beats, 10);
	EXPECT_NEAR(timer.time_left(), 0.5, 1e-9);
	timer.once = true;
	frames(90);
	EXPECT_EQ(beats, 11);
	EXPECT_FALSE(timer.running());

	std::string log;
	after(actor, 0.1, [&] { log += "1", actor.free_now(); });
	after(actor, 0.2, [&] { log += "never"; });
	frames(30);
	EXPECT_EQ(log, "1");
}

TEST_F(Time, a_timer_in_fixed_time_is_over_in_the_same_step_at_every_speed) {
	for (double speed : {0.3, 1.0, 1.5, 3.0}) {
		auto& timer = other.make_child<Timer>("timer");
		timer.once = timer.fixed_time = true;
		std::uint64_t begin = tree.fixed_number(), end = 0;
		timer.timeout.connect(other, [&] { end = tree.fixed_number(); });
		tree.set_speed(speed);
		timer.start(0.25);
		frames(3);
		tree.hold_pause(tree.root());
		std::uint64_t before = tree.fixed_number();
		frames(7);
		std::uint64_t paused = tree.fixed_number() - before;
		tree.release_pause(tree.root());
		frames(90);
		EXPECT_EQ(end - begin - paused, 15u) << speed;
		timer.free_now();
	}
}

TEST_F(Time, a_tween_goes_step_by_step) {
	std::string log;
	actor.set_position({10, 10});
	Tween moving = tween(actor)
	                   .to("position", Vec2{20, 0}, 0.5)
	                   .to("tint.a", 0, 0.25)
	                   .from(0.5)
	                   .delay(0.25)
	                   .then()
	                   .wait(0.2)
	                   .call([&] { log += "call "; })
	                   .then()
	                   .to("position.y", 5, 0.1)
	                   .loop(2);
	tell("", [&] { return wait_for(moving); });
	frames(15);
	EXPECT_NEAR(actor.position().x, 15, 1e-6);
	EXPECT_NEAR(actor.position().y, 5, 1e-6);
	EXPECT_FLOAT_EQ(actor.tint.a, 0.5f);
	frames(15);
	EXPECT_EQ(actor.position(), (Vec2{20, 0}));
	EXPECT_FLOAT_EQ(actor.tint.a, 0);
	frames(18);
	EXPECT_EQ(actor.position(), (Vec2{20, 5}));
	frames(15);
	EXPECT_NEAR(actor.position().y, 2.5, 1e-6) << "the second round starts from where it is";
	EXPECT_EQ(taken_log(), "");
	frames(33);
	EXPECT_EQ(log, "call call ");
	EXPECT_EQ(taken_log(), "+ ");
	EXPECT_FALSE(moving.running());
}

TEST_F(Time, a_tween_takes_any_number_and_goes_on_without_what_does_not_fit) {
	LogCapture log;
	bool called = false;
	tween(actor).to("z", 10, 0.5).to("nothing", 1, 0.5).to("position", 3, 0.5).then().call([&] { called = true; });
	EXPECT_EQ(log.count(LogLevel::Error), 2);
	frames(15);
	EXPECT_EQ(actor.z, 5);
	frames(16);
	EXPECT_EQ(actor.position(), Vec2());
	EXPECT_TRUE(called);
}

TEST_F(Time, of_two_tweens_on_one_field_the_later_made_one_wins) {
	bool went_on = false;
	tween(actor).to("position", Vec2{100, 100}, 0.5).then().call([&] { went_on = true; });
	Tween late = tween(other).to(actor, "position.x", -10, 0.1).delay(0.1);
	frames(12);
	EXPECT_NEAR(actor.position().x, -10, 1e-9);
	double y = actor.position().y;
	frames(18);
	EXPECT_EQ(actor.position(), (Vec2{-10, y})) << "the first one has let go of the field";
	EXPECT_TRUE(went_on);
	tween(actor).to("rotation", 1, 1);
	frames(30);
	tween(actor).to("rotation", 0, 1).stop();
	frames(1);
	EXPECT_GT(actor.rotation(), 0.5);
}

TEST_F(Time, nothing_is_drawn_before_a_tween_shows_its_start) {
	double drawn = 1;
	tree.before_drawing.connect(other, [&] { drawn = actor.tint.a; });
	after(actor, 0, [&] { tree.defer(actor, [&] { tween(actor).to("tint.a", 1, 1).from(0); }); });
	frames(1);
	EXPECT_EQ(drawn, 0);
	frames(30);
	EXPECT_NEAR(drawn, 0.5, 1e-6);
}

TEST(Ease_, every_curve_goes_from_end_to_end_and_keeps_its_direction) {
	for (auto& name : enum_names(Ease())) {
		Ease ease = Ease(name.value);
		if (ease == Ease::Hold) continue;
		EXPECT_NEAR(eased(ease, 1e-9), 0, 1e-3) << name.name.c_str();
		EXPECT_NEAR(eased(ease, 1 - 1e-9), 1, 1e-3) << name.name.c_str();
	}
	EXPECT_DOUBLE_EQ(eased(Ease::QuadIn, 0.5), 0.25);
	EXPECT_DOUBLE_EQ(eased(Ease::QuadOut, 0.5), 0.75);
	EXPECT_DOUBLE_EQ(eased(Ease::CubicInOut, 0.25), 0.0625);
	EXPECT_DOUBLE_EQ(eased(Ease::CubicOutIn, 0.25), 0.4375);
	EXPECT_GT(eased(Ease::BackOut, 0.6), 1);
	EXPECT_GT(eased(Ease::ElasticOut, 0.15), 1);
}

// Timers, coroutines and everything else that runs by time may start, stop and free each other.
TEST(Time_, everything_may_happen_inside_everything) {
	struct Disorder {
		Tree& tree;
		std::uint32_t state;
		std::vector<Tween> tweens;
		std::vector<Routine> routines;
		RoutineToken token;
		int done = 0;

		int draw(int below) { return int((state = state * 1664525 + 1013904223) >> 8) % below; }
		Actor& any() {
			auto nodes = tree.group("actors");
			if (nodes.size() > 7) return static_cast<Actor&>(*nodes[draw(int(nodes.size()))]);
			auto& actor = (nodes.empty() ? tree.root() : *nodes[draw(int(nodes.size()))]).make_child<Actor>("actor");
			actor.join_group("actors");
			actor.start(wander(*this, actor));
			return actor;
		}
		static Task<> wander(Disorder& disorder, Actor& actor) {
			for (;;) {
				Actor& other = disorder.any();
				switch (disorder.draw(6)) {
				case 0: (void)co_await next_frame(); break;
				case 1: (void)co_await wait_seconds(0.05 * disorder.draw(3)); break;
				case 2: (void)co_await wait_for(other.plain); break;
				case 3: (void)co_await next_fixed_step(); break;
				case 4: (void)co_await wait_for(tween(other).to("position.x", 5, 0.1).loop(2)); break;
				case 5: (void)co_await wait_for(other.start(other.tell("", [] { return wait_seconds(0.1); }))); break;
				}
				disorder.act();
			}
		}
		void act() {
			done++;
			Actor &a = any(), &b = any();
			switch (draw(11)) {
			case 0: a.free_now(); break;
			case 1: a.free_later(); break;
			case 2: a.plain(); break;
			case 3: a.plain.connect(b, [this] { act(); }); break;
			case 4: after(a, 0.03, [this] { act(); }); break;
			case 5: tweens.push_back(tween(a).to(b, "position", Vec2{1, 1}, 0.1).then().call([this] { act(); })); break;
			case 6:
				if (!tweens.empty()) tweens[draw(int(tweens.size()))].stop();
				break;
			case 7: routines.push_back(a.start(wander(*this, a), token)); break;
			case 8:
				if (!routines.empty()) routines[draw(int(routines.size()))].cancel();
				break;
			case 9:
				if (draw(10) == 0) token.move_on();
				break;
			case 10:
				if (&a != &b && !a.is_ancestor_of(b)) a.reparent(b);
				break;
			}
		}
	};
	for (std::uint32_t seed = 1; seed <= 20; seed++) {
		Tree tree;
		Disorder disorder{tree, seed};
		for (int frame = 0; frame < 300; frame++) {
			if (frame % 50 == 0) disorder.draw(4) == 0 ? tree.hold_pause(tree.root()) : tree.release_pause(tree.root());
			disorder.act();
			tree.step(Tree::fixed_step);
		}
		EXPECT_GT(disorder.done, 300);
	}
}

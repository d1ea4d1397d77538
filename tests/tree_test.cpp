/*
 * Drives the node tree through its public calls and compares what happens with exact expectations.
 * In many tests Witness nodes write a mark per callback into one shared string, so an expected
 * text is a full sequence of calls; reading the string also empties it. Other tests check results
 * directly: order in groups, unique names, transforms, pauses, visibility. The last test expects
 * no fixed sequence: nodes change the tree at random from inside their own callbacks, and the tree
 * is compared with its invariants after each frame.
 */
#include "engine/system/counters.h"
#include "engine/system/log.h"
#include "engine/system/random.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"
#include <gtest/gtest.h>

namespace {
// Records its callbacks. In each of them it also runs what a test has set.
class Witness : public Node {
public:
	// The member is a reference to the caller's string, so that string must outlive the node.
	explicit Witness(Id name, std::string& log) : log(log) { set_name(name); }
	void enter() override { tell("+"); }
	void ready() override { tell("!"); }
	void exit() override { tell("-"); }
	void frame(double delta) override {
		Node::frame(delta); // the base function does nothing; the node must still be called in later frames
		tell("f");
	}
	void fixed(double) override { tell("s"); }

	std::string& log;
	// Keyed by the mark of the callback: "+", "!", "-", "f" or "s". The action runs after the mark
	// is written.
	std::map<std::string, std::function<void()>> then;

private:
	void tell(const char* what) {
		log += what + name().str() + " ";
		// Calls a copy, because an action may clear `then` while it runs, which would destroy the
		// function being executed.
		if (auto call = then.find(what); call != then.end()) std::function(call->second)();
	}
};

class Tree_ : public testing::Test {
protected:
	// Declared before the tree and therefore destroyed after it: nodes that are called while the
	// tree is torn down still have a string to write to.
	std::string log;
	Tree tree;

	std::unique_ptr<Witness> make(Id name) { return std::make_unique<Witness>(name, log); }
	// Returns node a with the children b and c; b has the child d.
	std::unique_ptr<Witness> branch() {
		auto a = make("a");
		// add() returns the node it was given, so the second add() puts d under b and not under a.
		a->add(make("b")).add(make("d"));
		a->add(make("c"));
		return a;
	}
	std::string taken_log() { return std::exchange(log, {}); }
};
}

TEST_F(Tree_, callbacks_come_in_tree_order) {
	Node& a = tree.root().add(branch());
	// Entering goes from parent to child, but ready comes to the children first: d before b, and a
	// last of all.
	EXPECT_EQ(taken_log(), "+a +b +d +c !d !b !c !a ");
	tree.step(1.0 / 60);
	// All fixed calls of a step come before its first frame call.
	EXPECT_EQ(taken_log(), "sa sb sd sc fa fb fd fc ");
	a.child("c")->move_to(0);
	// A lower priority goes ahead of the whole tree and not just of its siblings: d is called even
	// before its ancestor a.
	a.find("b/d")->set_priority(-1);
	tree.step(1.0 / 60);
	EXPECT_EQ(taken_log(), "sd sa sc sb fd fa fc fb ");
	auto held = a.detach();
	// Leaving is the reverse of the present tree order a c b d, whatever the priority of d.
	EXPECT_EQ(taken_log(), "-d -b -c -a ");
	tree.root().add(std::move(held));
	// There is no "!" this time: a node becomes ready once, and not again when it comes back.
	EXPECT_EQ(taken_log(), "+a +c +b +d ");
}

TEST_F(Tree_, callbacks_reach_a_node_that_is_the_second_base_of_its_class) {
	struct Ability {
		virtual ~Ability() = default;
		virtual void use() {}
	};
	// With Node as the second base, the address of the Node part differs from that of the whole
	// object. A callback made without adjusting the pointer would miss `frames`.
	struct Able : Ability, Node {
		void frame(double) override { frames++; }
		int frames = 0;
	};
	auto made = std::make_unique<Able>();
	Able& able = *made;
	tree.root().add(std::unique_ptr<Node>(std::move(made)));
	tree.frame(0);
	EXPECT_EQ(able.frames, 1);
}

TEST_F(Tree_, nodes_may_go_and_come_while_others_are_called) {
	auto held = branch();
	Witness &a = *held, &b = *a.child<Witness>("b"), &c = *a.child<Witness>("c");
	// These are kept to ask later whether the nodes are gone; the plain references b and c can't
	// tell that.
	Ref<Node> gone_b = b, gone_d = b.child("d");
	// The parent is removed from the tree while its child `b` is entering. The other child must not be called then.
	b.then["+"] = [&] { tree.root().child("a")->detach().release(); };
	tree.root().add(std::move(held));
	// d and c never entered, so they get no exit call either, and nobody becomes ready.
	EXPECT_EQ(taken_log(), "+a +b -b -a ");
	EXPECT_FALSE(c.in_tree());

	b.then.clear();
	// The action above released the detached branch from its owner, so only raw pointers led to
	// it. This gives it an owner again.
	tree.root().add(std::unique_ptr<Node>(&a));
	taken_log();
	a.then["f"] = [&] {
		a.then.clear();
		b.free_now();
		a.free_now(); // freed only at the end of the step, because code of `a` is still running
		a.add(make("e"));
	};
	tree.frame(0);
	// b and d leave at once and miss their frame call. e enters and becomes ready although its
	// parent is about to be freed, but is not called in the frame that is under way. c still gets
	// its call, and the rest leaves at the end.
	EXPECT_EQ(taken_log(), "fa -d -b +e !e fc -e -c -a ");
	EXPECT_EQ(gone_b.life(), Life::Gone);
	EXPECT_EQ(gone_d.life(), Life::Gone);
	EXPECT_TRUE(tree.root().children().empty());
}

TEST_F(Tree_, a_listener_that_frees_itself_lives_until_the_step_ends) {
	Ref<Node> panel = tree.root().make_child<Node>("panel");
	auto& button = panel->make_child<Node>("button");
	// The handler runs while the button leaves the tree, and asks after free_now() whether the
	// panel, which owns the connection, can still be reached.
	button.left_tree.connect(*panel, [&] { panel->free_now(), log += panel ? "alive " : "gone "; });
	button.free_now();
	EXPECT_EQ(taken_log(), "alive ");
	EXPECT_EQ(panel.life(), Life::Freeing);
	// Until it is really freed, the panel is already hidden from lookups, and its name is free:
	// the new node is called "panel" and not "panel2".
	EXPECT_FALSE(tree.root().child("panel"));
	EXPECT_EQ(tree.root().make_child<Node>("panel").name(), Id("panel"));
	tree.frame(0);
	EXPECT_EQ(panel.life(), Life::Gone);
}

TEST_F(Tree_, the_queue_runs_in_order_and_drops_calls_of_what_is_gone) {
	Node &a = tree.root().make_child<Node>("a"), &b = tree.root().make_child<Node>("b");
	// The call queued from inside goes behind "2" but still runs in the same frame. b is freed
	// before its turn, so its call is dropped.
	a.defer([&] { log += "1 ", a.defer([&] { log += "3 "; }), b.free_now(); });
	b.defer([&] { log += "never "; });
	a.defer([&] { log += "2 "; });
	// The queue must run even while the tree is paused.
	tree.hold_pause(tree.root());
	tree.frame(0);
	EXPECT_EQ(taken_log(), "1 2 3 ");
}

TEST_F(Tree_, groups_are_in_the_present_order) {
	auto names = [&] {
		std::string all;
		for (Node* node : tree.group("敌人")) all += node->name().str();
		return all;
	};
	Node& root = tree.root();
	for (Id name : {Id("a"), Id("b"), Id("c")}) root.make_child<Node>(name).join_group("敌人");
	EXPECT_EQ(names(), "abc");
	root.child("c")->move_to(0);
	root.make_child<Node>("d", 1).join_group("敌人");
	// c was moved to the front, then d was put in at index 1, hence c d a b and not the order of
	// joining.
	EXPECT_EQ(names(), "cdab");
	tree.each_in_group("敌人", [&](Node& node) {
		log += node.name().str();
		// Both changes happen during the walk, while c is visited. d is freed and must be skipped;
		// b has only moved below a and must still be visited, once.
		if (node.name() == Id("c")) root.child("d")->free_now(), root.child("b")->reparent(*root.child("a"));
	});
	EXPECT_EQ(taken_log(), "cab");
	EXPECT_EQ(names(), "cab");
	root.child("a")->leave_group("敌人");
	// b stays in the group although its parent has left: membership belongs to the node and not to
	// the branch.
	EXPECT_EQ(names(), "cb");
}

TEST_F(Tree_, a_branch_built_outside_is_searched_counted_and_called_like_any_other) {
	auto made = std::make_unique<Node2D>();
	made->set_name("a");
	// Queued before the node has a tree. The call must be kept and run in the first frame after
	// the node is added.
	made->defer([&] { log += "deferred"; });
	auto& c = made->make_child<Node>("b").make_child<Node2D>("c");
	c.join_group("敌人");
	EXPECT_EQ(c.ancestor<Node2D>(), made.get());
	// The search begins below the node: `made` is a Node2D itself but isn't the answer. The count
	// by kind further down does include its starting node, hence 2.
	EXPECT_EQ(made->first<Node2D>(), &c);
	EXPECT_EQ(made->first("c", Node::Order::BreadthFirst), &c);
	Node& a = tree.root().add(std::move(made));
	EXPECT_EQ(tree.first_in_group("敌人"), &c);
	EXPECT_EQ(tree.first_in_group("英雄"), nullptr);
	EXPECT_EQ(nodes_by_kind(a).at("Node2D"), 2);
	tree.frame(0);
	EXPECT_EQ(taken_log(), "deferred");
}

TEST_F(Tree_, world_transforms_are_right_at_every_moment) {
	auto& a = tree.root().make_child<Node2D>("a");
	// A plain node has no transform of its own, so b must follow a straight through it.
	auto& b = a.make_child<Node>("plain").make_child<Node2D>("b");
	a.set_position({100, 0});
	b.set_position({1, 0});
	EXPECT_EQ(b.world_position(), Vec2(101, 0));
	a.set_scale({-2, 2});
	// 100 + (-2) * 1 = 98.
	EXPECT_EQ(b.world_position(), Vec2(98, 0));
	b.reparent(tree.root());
	EXPECT_EQ(b.world_position(), Vec2(98, 0));
	// The mirroring must come back as a negative x scale. The same transform could also be written
	// as a half turn with a negative y scale, which would change the rotation.
	EXPECT_EQ(b.scale(), Vec2(-2, 2));
	EXPECT_EQ(b.rotation(), 0);
	b.reparent(a, Keep::LocalTransform);
	// The local position 98 is kept and read anew in the space of a, so the node jumps to -96.
	EXPECT_EQ(b.world_position(), Vec2(100 - 2 * 98, 0));
	b.set_free_standing(true);
	EXPECT_EQ(b.world_position(), b.position());
}

TEST_F(Tree_, names_stay_unique) {
	Node& root = tree.root();
	// The rows build on each other. A taken name gets the next free number: the second "槽" becomes
	// "槽2", a second "槽7" becomes "槽8", and the next "槽" takes 3, the lowest number still free. A
	// name made of digits only counts up in the same way.
	for (auto [wanted, got] : {std::pair{Id("槽"), Id("槽")},
	                           {Id("槽"), Id("槽2")},
	                           {Id("槽7"), Id("槽7")},
	                           {Id("槽7"), Id("槽8")},
	                           {Id("槽"), Id("槽3")},
	                           {Id("7"), Id("7")},
	                           {Id("7"), Id("8")}}) {
		auto& made = root.make_child<Node>(wanted);
		EXPECT_EQ(made.name(), got);
		EXPECT_EQ(root.find(made.path()), &made);
	}
	// "槽" is taken, so a number is sought again. The node's own name must not count as taken, or
	// it would end up as "槽4".
	root.child("槽2")->set_name("槽");
	EXPECT_TRUE(root.child("槽2"));
}

TEST_F(Tree_, a_search_passes_over_what_is_about_to_be_freed) {
	Node& root = tree.root();
	auto& old = root.make_child<Node>("weapon");
	old.make_child<Node>("blade");
	auto& fresh = root.make_child<Node>("holder").make_child<Node>("blade");
	for (auto order : {Node::Order::DepthFirst, Node::Order::BreadthFirst})
		EXPECT_NE(root.first("blade", order), &fresh);
	// The old branch is still in the tree, but from here on neither search order may enter it,
	// although only its top node was marked.
	old.free_later();
	for (auto order : {Node::Order::DepthFirst, Node::Order::BreadthFirst})
		EXPECT_EQ(root.first("blade", order), &fresh);
}

TEST_F(Tree_, fixed_steps_follow_the_game_speed) {
	struct Case {
		double speed, real;
		int frames, steps;
		double delta; // game seconds that the last frame must get
	};
	class Measure : public Node {
	public:
		void fixed(double) override { steps++; }
		void frame(double delta) override { last = delta; }
		int steps = 0;
		double last = 0;
	};
	// 600 frames of 1/60 s at speed 1.5 are 15 game seconds, thus 900 steps. A frame of 5 s would
	// need 300 steps but is cut to 8, and its delta is cut with it to 8/60; the speed doesn't
	// raise that limit.
	for (auto& it : {Case{1, 1.0 / 60, 600, 600, 1.0 / 60},
	                 {1.5, 1.0 / 60, 600, 900, 0.025},
	                 {0, 1, 3, 0, 0},
	                 {0.25, 1.0 / 60, 8, 2, 0.25 / 60},
	                 {1, 5, 1, 8, 8.0 / 60},
	                 {1.5, 5, 1, 8, 8.0 / 60}}) {
		// Hides the tree of the fixture, so that each case starts with no steps and no time left
		// over.
		Tree tree;
		auto& node = tree.root().add(std::make_unique<Measure>());
		tree.set_speed(it.speed);
		for (int i = 0; i < it.frames; i++) tree.frame(it.real);
		EXPECT_EQ(node.steps, it.steps) << it.speed;
		EXPECT_EQ(tree.fixed_number(), std::uint64_t(it.steps));
		EXPECT_NEAR(node.last, it.delta, 1e-12);
	}
}

TEST_F(Tree_, a_pause_stops_what_does_not_run_on) {
	Node& a = tree.root().add(branch());
	a.set_pause_mode(PauseMode::AlwaysRuns);
	a.child("b")->set_pause_mode(PauseMode::Stops);
	auto& c = *a.child("c");
	c.set_frame_enabled(false);
	taken_log();
	tree.hold_pause(tree.root());
	tree.step(1.0 / 60);
	// c inherits the mode of a and d that of b. c gets no frame call because that was switched off
	// for it alone.
	EXPECT_EQ(taken_log(), "sa sc fa ");
	EXPECT_FALSE(a.find("b/d")->runs());
	tree.release_pause(tree.root());
	c.set_frame_enabled(true);
	a.child("b")->set_branch_enabled(false);
	c.set_pause_mode(PauseMode::Disabled);
	tree.step(1.0 / 60);
	EXPECT_EQ(taken_log(), "sa fa ");
	a.child("b")->set_branch_enabled(true);
	c.reparent(*a.child("b")); // `c` keeps the pause mode that was set for it
	taken_log();
	tree.step(1.0 / 60);
	EXPECT_EQ(taken_log(), "sa sb sd fa fb fd ");
}

TEST_F(Tree_, pauses_until_nobody_holds_it_any_more) {
	// Never added to the tree, so its request must not count.
	Node outside;
	tree.hold_pause(outside);
	EXPECT_FALSE(tree.paused());

	Node &a = tree.root().add(branch()), &other = tree.root().make_child<Node>("other");
	Node &b = *a.child("b"), &d = *b.child("d");
	for (Node* owner : {&a, &a, &d, &other}) tree.hold_pause(*owner);
	tree.release_pause(a);
	tree.release_pause(a);
	// After this only d holds the pause: a has released as often as it asked, and a freed node no
	// longer counts.
	other.free_now();
	EXPECT_TRUE(tree.paused() && tree.holds_pause(d) && !tree.holds_pause(a));
	d.reparent(a); // the node still holds the pause after it has moved to another parent
	EXPECT_TRUE(tree.paused());
	// Takes d out as well, because d is now a child of a. A hold ends when its owner leaves the
	// tree and doesn't return with it.
	auto held = a.detach();
	EXPECT_FALSE(tree.paused());
	tree.root().add(std::move(held));
	EXPECT_FALSE(tree.paused());
	tree.hold_pause(d);
	d.free_later();
	tree.step(Tree::fixed_step);
	EXPECT_FALSE(tree.paused());
}

TEST_F(Tree_, hiding_a_node_tells_all_that_were_seen) {
	auto& layer = tree.root().make_child<Layer>("layer");
	auto& a = layer.make_child<Node2D>("a");
	auto& b = a.make_child<Node>("plain").make_child<Node2D>("b");
	auto& c = a.make_child<Node2D>("c");
	// Hidden by itself before anything is connected. It therefore has nothing to tell when the
	// layer is hidden, nor when it is switched on under the hidden layer, but does when the layer
	// returns.
	c.set_visible(false);
	for (auto node : {&a, &b, &c}) {
		node->became_visible.connect(*node, [node, this] { log += "+" + node->name().str(); });
		node->became_hidden.connect(*node, [node, this] { log += "-" + node->name().str(); });
	}
	layer.set_visible(false);
	EXPECT_EQ(taken_log(), "-a-b");
	c.set_visible(true);
	EXPECT_EQ(taken_log(), "");
	layer.set_visible(true);
	EXPECT_EQ(taken_log(), "+a+b+c");
	EXPECT_TRUE(b.visible() && b.visible_in_tree());
}

TEST_F(Tree_, an_interpolated_node_is_drawn_between_two_steps) {
	class Mover : public Node2D {
	public:
		void fixed(double) override { set_position(position() + Vec2{10, 0}); }
	};
	auto& node = tree.root().add(std::make_unique<Mover>());
	node.set_interpolated(true);
	// One and a half steps: the node has moved from 0 to 10, and the half step left over puts the
	// drawing midway, at 5.
	tree.frame(1.5 / 60);
	EXPECT_NEAR(node.drawn_transform().origin.x, 5, 1e-6);
	auto& carried = node.make_child<Node>("图形").make_child<Node2D>("弓");
	carried.set_position({3, 0});
	EXPECT_NEAR(carried.drawn_position().x, 8, 1e-6);
	tree.frame(1.0 / 60);
	EXPECT_NEAR(node.drawn_transform().origin.x, 15, 1e-6);
	node.set_position({500, 0});
	// Without the reset the drawing would slide from the old place to 500 instead of standing
	// there at once.
	node.reset_interpolation();
	EXPECT_EQ(node.drawn_transform().origin.x, 500);
	node.set_fixed_enabled(false);
	tree.frame(1.0 / 60);
	EXPECT_EQ(node.drawn_transform().origin.x, 500);
}

TEST_F(Tree_, a_singleton_is_found_by_its_class) {
	class Settling { // an interface, not a node class
	public:
		virtual ~Settling() = default;
	};
	class Game : public Node, public Settling {};
	Node& far = tree.root().add(branch());
	EXPECT_FALSE(singleton<Game>(far));
	auto& game = tree.root().add(std::make_unique<Game>());
	EXPECT_EQ(singleton<Game>(far), &game);
	EXPECT_EQ(singleton<Settling>(far), &game);
	// A node waiting to be freed is passed over, so the second Game is found although the first is
	// still in the tree.
	game.free_later();
	auto& next = tree.root().add(std::make_unique<Game>());
	EXPECT_EQ(singleton<Game>(far), &next);
	next.free_now();
	EXPECT_FALSE(singleton<Game>(far));
	Tree other;
	EXPECT_FALSE(singleton<Game>(other.root()));
}

namespace {
// Changes the tree at random in every call, and checks that each call is allowed at that time.
class Wild : public Node2D {
public:
	struct World {
		Random random;
		Tree* tree = nullptr;
		std::vector<Ref<Wild>> all;
		int calls = 0, depth = 0;
		double wildness = 0.15;
		// May return null, because the list keeps references to nodes freed since the last
		// clean-up. Callers must check.
		Wild* any() { return random.one_of(all).get(); }
	};
	explicit Wild(World& world) : world(world) {
		world.all.emplace_back(this);
		if (world.random.chance(0.5)) join_group("g");
	}
	void enter() override {
		EXPECT_FALSE(std::exchange(entered, true));
		// The root is no Wild. It is recognised by having no parent, and must be ruled out before
		// the cast.
		EXPECT_TRUE(!parent()->parent() || static_cast<Wild*>(parent())->entered);
		act();
	}
	void ready() override {
		EXPECT_TRUE(entered && !std::exchange(was_ready, true));
		// A child may be in the list without having entered, since callbacks change the tree
		// midway; only those in the tree must be ready.
		for (Node* child : children()) EXPECT_TRUE(!child->in_tree() || child->is_ready());
		act();
	}
	void exit() override {
		EXPECT_TRUE(std::exchange(entered, false) && in_tree());
		for (Node* child : children()) EXPECT_FALSE(static_cast<Wild*>(child)->entered);
		act();
	}
	void frame(double) override {
		EXPECT_TRUE(entered);
		act();
	}
	void fixed(double) override {
		EXPECT_TRUE(entered);
		act();
	}

	World& world;
	bool entered = false, was_ready = false;

private:
	void act() {
		world.calls++;
		// A change can call further callbacks, which end up here again. The depth limit bounds
		// that recursion.
		if (world.depth > 3 || !world.random.chance(world.wildness)) return;
		world.depth++;
		Wild *a = world.any(), *b = world.any();
		// Neither node may lie inside the other, or moving one to the other would close a ring.
		bool apart = a && b && a != b && !a->is_ancestor_of(*b) && !b->is_ancestor_of(*a);
		switch (world.random.whole(0, 9)) {
		case 0:
		case 1:
		case 2:
			if (a) a->add(std::make_unique<Wild>(world), int(world.random.whole(-1, 3)));
			break;
		case 3:
			if (a) a->free_later();
			break;
		case 4:
			if (a) a->free_now();
			break;
		case 5:
			if (apart) a->reparent(*b, Keep::WorldTransform, int(world.random.whole(-1, 2)));
			break;
		case 6:
			if (a) a->move_to(int(world.random.whole(0, 5)));
			break;
		case 7:
			if (apart)
				if (Ref<Wild> target = b; auto held = a->detach()) {
					// Detaching runs exit callbacks, which may have freed the target or moved it
					// into the held branch. The root takes the branch then.
					bool good = target && !held->is_ancestor_of(*target);
					(good ? *target : world.tree->root()).add(std::move(held));
				}
			break;
		case 8:
			if (a) a->in_group("g") ? a->leave_group("g") : a->join_group("g");
			break;
		case 9:
			if (a) a->set_position({world.random.real(-9, 9), 1}), a->set_priority(int(world.random.whole(-1, 1)));
			break;
		}
		world.depth--;
	}
};
}

TEST(TreeInDisorder, every_callback_may_change_anything) {
	LogCapture log; // hides warnings about nodes whose new parent was freed while they were moving
	for (std::uint64_t seed = 1; seed <= 40; seed++) {
		// Must be declared before the tree: the nodes refer to it until the tree has destroyed
		// them.
		Wild::World world{Random(seed)};
		Tree tree;
		world.tree = &tree;
		for (int frame = 0; frame < 60; frame++) {
			if (tree.counters().nodes_in_tree < 30) tree.root().add(std::make_unique<Wild>(world));
			// Above 200 nodes act() changes nothing, which keeps the tree from growing without
			// end.
			world.wildness = tree.counters().nodes_in_tree > 200 ? 0 : 0.15;
			tree.frame(1.0 / 60);
			std::erase_if(world.all, [](auto& node) { return !node; });

			std::vector<Node*> in_order;
			// Starts at 1 for the root, which each() doesn't visit but the counter includes.
			int count = 1;
			tree.root().each([&](Node& node) {
				auto& wild = static_cast<Wild&>(node);
				count++;
				EXPECT_TRUE(wild.entered && wild.was_ready && !wild.freeing());
				EXPECT_EQ(wild.parent()->children()[std::size_t(wild.index())], &wild);
				auto above = dynamic_cast<Wild*>(wild.parent());
				auto place = above ? above->to_world(wild.position()) : wild.position();
				EXPECT_LT(wild.world_position().distance_to(place), 1e-6);
				if (wild.in_group("g")) in_order.push_back(&node);
			});
			ASSERT_EQ(tree.group("g"), in_order) << "seed " << seed << ", frame " << frame;
			ASSERT_EQ(tree.counters().nodes_in_tree, count);
		}
		// Guards against a run that passes merely because hardly anything was called.
		EXPECT_GT(world.calls, 500);
	}
}

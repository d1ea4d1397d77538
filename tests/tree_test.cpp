#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"
#include <gtest/gtest.h>

namespace {
// Writes down what happens to it, and does what it is told to do then.
class Witness : public Node {
public:
	explicit Witness(Id name, std::string& log) : log(log) { set_name(name); }
	void enter() override { tell("+"); }
	void ready() override { tell("!"); }
	void exit() override { tell("-"); }
	void frame(double) override { tell("f"); }
	void fixed(double) override { tell("s"); }

	std::string& log;
	std::map<std::string, std::function<void()>> then;

private:
	void tell(const char* what) {
		log += what + name().str() + " ";
		if (auto call = then.find(what); call != then.end()) std::function(call->second)();
	}
};

class Tree_ : public testing::Test {
protected:
	std::string log;
	Tree tree;

	std::unique_ptr<Witness> make(Id name) { return std::make_unique<Witness>(name, log); }
	// a has b and c, b has d.
	std::unique_ptr<Witness> branch() {
		auto a = make("a");
		a->add(make("b")).add(make("d"));
		a->add(make("c"));
		return a;
	}
	std::string taken_log() { return std::exchange(log, {}); }
};
}

TEST_F(Tree_, callbacks_come_in_tree_order) {
	Node& a = tree.root().add(branch());
	EXPECT_EQ(taken_log(), "+a +b +d +c !d !b !c !a ");
	tree.step(1.0 / 60);
	EXPECT_EQ(taken_log(), "sa sb sd sc fa fb fd fc ");
	a.child("c")->move_to(0);
	a.find("b/d")->set_priority(-1);
	tree.step(1.0 / 60);
	EXPECT_EQ(taken_log(), "sd sa sc sb fd fa fc fb ");
	auto held = a.detach();
	EXPECT_EQ(taken_log(), "-d -b -c -a ");
	tree.root().add(std::move(held));
	EXPECT_EQ(taken_log(), "+a +c +b +d ");
}

TEST_F(Tree_, nodes_may_go_and_come_while_others_are_called) {
	auto held = branch();
	Witness &a = *held, &b = *a.child<Witness>("b"), &c = *a.child<Witness>("c");
	Ref<Node> gone_b = b, gone_d = b.child("d");
	// Its parent goes while it enters; its sibling is then never told.
	b.then["+"] = [&] { tree.root().child("a")->detach().release(); };
	tree.root().add(std::move(held));
	EXPECT_EQ(taken_log(), "+a +b -b -a ");
	EXPECT_FALSE(c.in_tree());

	b.then.clear();
	tree.root().add(std::unique_ptr<Node>(&a));
	taken_log();
	a.then["f"] = [&] {
		a.then.clear();
		b.free_now();
		a.free_now();  // its own code is running: at the end of the step
		a.add(make("e"));
	};
	tree.frame(0);
	EXPECT_EQ(taken_log(), "fa -d -b +e !e fc -e -c -a ");
	EXPECT_EQ(gone_b.life(), Life::Gone);
	EXPECT_EQ(gone_d.life(), Life::Gone);
	EXPECT_TRUE(tree.root().children().empty());
}

TEST_F(Tree_, the_queue_runs_in_order_and_drops_calls_of_what_is_gone) {
	Node &a = tree.root().make_child<Node>("a"), &b = tree.root().make_child<Node>("b");
	a.defer([&] { log += "1 ", a.defer([&] { log += "3 "; }), b.free_now(); });
	b.defer([&] { log += "never "; });
	a.defer([&] { log += "2 "; });
	tree.set_paused(true);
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
	EXPECT_EQ(names(), "cdab");
	tree.each_in_group("敌人", [&](Node& node) {
		log += node.name().str();
		if (node.name() == Id("c")) root.child("d")->free_now(), root.child("b")->reparent(*root.child("a"));
	});
	EXPECT_EQ(taken_log(), "cab");
	EXPECT_EQ(names(), "cab");
	root.child("a")->leave_group("敌人");
	EXPECT_EQ(names(), "cb");
}

TEST_F(Tree_, world_transforms_are_right_at_every_moment) {
	auto& a = tree.root().make_child<Node2D>("a");
	auto& b = a.make_child<Node>("plain").make_child<Node2D>("b");
	a.set_position({100, 0});
	b.set_position({1, 0});
	EXPECT_EQ(b.world_position(), Vec2(101, 0));
	a.set_scale({-2, 2});
	EXPECT_EQ(b.world_position(), Vec2(98, 0));
	b.reparent(tree.root());
	EXPECT_EQ(b.world_position(), Vec2(98, 0));
	EXPECT_LT(b.scale().x * b.scale().y, 0);
	b.reparent(a, Keep::LocalTransform);
	EXPECT_EQ(b.world_position(), Vec2(100 - 2 * 98, 0));
	b.set_free_standing(true);
	EXPECT_EQ(b.world_position(), b.position());
}

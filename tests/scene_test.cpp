/*
 * Checks that a JSON description becomes a working branch of nodes, that mistakes in it are
 * reported with their place, and that a tree changes scenes at the right moment. The tests pass
 * their texts to scene(), where a Reader collects the errors and a PackedScene comes out; make()
 * or the tree then turns that into nodes. The scene changes depend on order: the old scene leaves
 * at once, while the new one arrives only when the tree runs.
 */
#include "engine/data/resources.h"
#include "engine/system/json.h"
#include "engine/system/log.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "engine/ui/input_event.h"
#include <gtest/gtest.h>

namespace {
struct TestAim {
	double share = 1;
	Ref<Node> at;
	Res<Resource> with;
	STRUCT_FIELDS(TestAim, share, at, with)
};

class TestFighter : public Node2D {
public:
	int health = 10;
	Ref<TestFighter> friend_;
	std::vector<TestAim> aims;
	std::string seen;
	// Written down on entering, so a test can tell whether the fields were filled by then: "7 at
	// 3" for the branch below, not the default health of 10.
	void enter() override { seen = std::to_string(health) + " at " + std::to_string(int(position().x)); }
	FIELDS(TestFighter, Node2D, health, friend_, aims)
};
DEFINE_FIELDS(TestAim)
DEFINE_FIELDS(TestFighter)

// Records errors together with their places.
struct Reader : FieldReader {
	std::vector<std::string> errors;
	Res<Resource> arrow = make_resource<Resource>();
	Resource* resource(const Value& path, const ClassInfo&) override {
		if (path == Value("箭")) return &arrow.edit();
		return error("there is no " + *path.as_text()), nullptr;
	}
	void node(const Value&, void*, const FieldType&) override {}
	void error(std::string text) override {
		std::string place;
		for (auto& step : _way) place += step.text() + "/";
		errors.push_back(place + " " + text);
	}
};

// The list of errors is empty by default, so an unexpected one fails the test. The text has to be
// valid JSON, because the parsed result is dereferenced directly.
Res<PackedScene> scene(const char* json, std::vector<std::string> errors = {}) {
	auto scene = new PackedScene;
	Reader reader;
	scene->read(*parse_json(json), reader);
	EXPECT_EQ(reader.errors, errors);
	return Res<PackedScene>(scene);
}

// Paths start from the node that holds the field: "../.." leads from 弟 over 手 to the fighter, and
// "." is 弟 itself.
const char* const pair = R"({"类": "TestFighter", "health": 7, "position": [3, 4], "组": ["敌人"], "friend_": "手/弟",
	"子": {"手": {"类": "Node", "基于": "objects/手", "子":
		{"弟": {"类": "TestFighter", "friend_": "../..", "aims": [{"at": "..", "with": "箭"}, {"share": 0.5, "at": "."}]}}}}})";
}

TEST(PackedScene, a_branch_and_its_copy_point_into_themselves) {
	Tree tree;
	auto packed = scene(pair);
	std::unique_ptr<Node> made = packed->make();
	// Copied before either branch is in the tree. References in the copy must lead to its own
	// nodes, not to those of the first branch.
	std::unique_ptr<Node> copy = made->copy();
	for (auto branch : {&made, &copy}) {
		auto& fighter = static_cast<TestFighter&>(tree.root().add(std::move(*branch)));
		EXPECT_EQ(fighter.seen, "7 at 3");
		auto hand = fighter.child("手");
		auto brother = hand->child<TestFighter>("弟");
		EXPECT_EQ(hand->scene_path(), Id("objects/手"));
		EXPECT_EQ(fighter.friend_, brother);
		EXPECT_EQ(brother->friend_, &fighter);
		ASSERT_EQ(brother->aims.size(), 2u);
		EXPECT_EQ(brother->aims[0].at, hand);
		EXPECT_TRUE(brother->aims[0].with);
		EXPECT_EQ(brother->aims[1].at, brother);
		EXPECT_EQ(brother->aims[1].share, 0.5);
	}
	EXPECT_EQ(tree.group_size("敌人"), 2);
}

// The expected errors don't follow the order of the text. Paths to nodes come last, since a child
// such as "手" has to exist before it can be found.
TEST(PackedScene, mistakes_are_told_with_their_place) {
	scene(R"({"类": "TestFighter", "friend_": "手", "aims": [{"at": "weg"}], "组": [3], "子":
		{"手": {"类": "Node", "friend_": ".."}, "弟": {"类": "TestFighter", "aims": [{"at": "..", "with": "剑"}]}, "fuss": {"类": "Resource"}}})",
	      {"组/0/ expected a name, found a whole number", "子/手/friend_/ Node has no field \"friend_\"",
	       "子/弟/aims/0/with/ there is no 剑", "子/fuss/ \"Resource\" is no class of nodes that can be made",
	       "friend_/ \"手\" is a Node, which does not fit here", "aims/0/at/ there is no node \"weg\" in this scene"});
}

TEST(Scenes, the_old_one_leaves_at_once_and_the_new_one_enters_with_the_queue) {
	TreeSetup setup;
	setup.resources = std::make_shared<Resources>();
	setup.resources->add("场景/甲", scene(R"({"类": "TestFighter"})"));
	setup.resources->add("场景/乙", scene(pair));
	setup.resources->add("a text", make_resource<Resource>());
	Tree tree(std::move(setup));
	EXPECT_EQ(make_scene<TestFighter>(tree, "场景/乙")->health, 7);
	{
		LogCapture log;
		EXPECT_FALSE(make_scene<Layer>(tree, "场景/乙"));
		EXPECT_EQ(log.count(LogLevel::Error), 1);
	}
	EXPECT_EQ(tree.change_scene("场景/丙"), SceneError::NotFound);
	EXPECT_EQ(tree.change_scene("a text"), SceneError::NotAScene);
	EXPECT_EQ(tree.change_scene("场景/甲"), SceneError::None);
	tree.step(0.1);
	Ref<Node> old = tree.current_scene();
	ASSERT_TRUE(old);

	// The old scene's own code changes to the new scene, and still runs for a moment after that.
	old->defer([&] {
		// Queued while the old scene is still in the tree. The change on the next line must drop
		// it.
		old->defer([] { ADD_FAILURE() << "there is no tree for this"; });
		tree.change_scene("场景/甲");
		// The later of two requests wins: the test ends with 手, which only 乙 contains, and a
		// single child under the root.
		EXPECT_EQ(tree.change_scene("场景/乙"), SceneError::None);
		EXPECT_EQ(old.life(), Life::Freeing);
		EXPECT_FALSE(old->in_tree());
		EXPECT_FALSE(tree.current_scene());
	});
	bool current_in_enter = false;
	auto entered = [&](Node& node) {
		current_in_enter |= &node == tree.current_scene();
		EXPECT_FALSE(old);
	};
	tree.node_added.connect(tree.root(), entered);
	tree.frame(0);
	EXPECT_EQ(old.life(), Life::Gone);
	ASSERT_TRUE(tree.current_scene());
	EXPECT_TRUE(tree.current_scene()->child("手"));
	EXPECT_EQ(tree.root().children().size(), 1u);
	EXPECT_TRUE(current_in_enter);
}

// A button changes the scene. At the same moment a node that outlives the old scene emits a signal to which the old
// scene is connected.
TEST(Scenes, one_that_was_left_hears_nothing_more) {
	struct Stays : Node {
		Signal<> news;
		void input(InputEvent&) override {
			tree()->change_scene("场景");
			// The scene has left the tree by now. If it still heard this, or the news from
			// frame(), heard would go beyond 1.
			news();
		}
		void frame(double) override { news(); }
	};
	TreeSetup setup;
	setup.resources = std::make_shared<Resources>();
	setup.resources->add("场景", scene(R"({"类": "TestFighter"})"));
	Tree tree(std::move(setup));
	auto& stays = tree.root().make_child<Stays>("stays");
	tree.change_scene("场景");
	// The new scene only arrives with a frame, and current_scene() is dereferenced below.
	tree.frame(0);
	int heard = 0;
	stays.news.connect(*tree.current_scene(), [&] { heard++; });
	tree.frame(0);
	EXPECT_EQ(heard, 1);
	tree.push_input(std::make_unique<InputEvent>());
	tree.frame(0);
	EXPECT_EQ(heard, 1);
}

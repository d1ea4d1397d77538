#include "engine/data/resources.h"
#include "engine/system/json.h"
#include "engine/system/log.h"
#include "engine/time/animation_player.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"
#include <gtest/gtest.h>

namespace {
struct Reader : fields_detail::ValueOnly {
	std::string errors;
	void error(std::string text) override { errors += text + "\n"; }
};

Res<AnimationClip> clip(const char* json) {
	auto made = make_resource<AnimationClip>();
	Reader reader;
	EXPECT_TRUE(made.edit().read(*parse_json(json), reader)) << reader.errors;
	made.edit().loaded();
	return made;
}

// The node that the clips move and whose functions they call. It records the calls.
class Weapon : public Node2D {
public:
	int frame = 0;
	std::string label;
	Res<Resource> look;
	Ref<Node> target;
	std::string log;
	std::function<void()> then;
	void hit(int strength) {
		log += std::to_string(strength) + " ";
		if (auto call = then) call();
	}
	FIELDS(Weapon, Node2D, frame, label, look, target)
};
DEFINE_FIELDS(Weapon, field_operation<&Weapon::hit>("hit"))

class Animation : public testing::Test {
protected:
	Tree tree;
	Node& fighter = tree.root().make_child<Node>("fighter");
	Weapon& weapon = fighter.make_child<Node>("graphics").make_child<Weapon>("weapon");
	AnimationPlayer& player = fighter.make_child<AnimationPlayer>("player");

	Animation() {
		player.set_clip("swing", clip(R"({"length": 0.5, "values": {
			"graphics/weapon:rotation": {"0": 1, "0.2": 3, "0.4": [2, "QuadIn"]},
			"graphics/weapon:position": {"0.1": [1, 2]},
			"graphics/weapon:position.y": {"0": 0, "0.5": 5},
			"graphics/weapon:frame": {"0": 4, "0.2": 8},
			"graphics/weapon:label": {"0": "a", "0.3": "b"}},
			"calls": [[0.5, "graphics/weapon:hit", 4], [0, "graphics/weapon:hit", 1], [0.2, "graphics/weapon:hit", 2], [0.21, "graphics/weapon:hit", 3]]})"));
		player.finished.connect(weapon, [this](Id name) { weapon.log += "end of " + name.str() + " "; });
	}
	void frames(int count) { tree.step(count / 60.0); }
	std::string taken_log() { return std::exchange(weapon.log, {}); }
};
}

TEST_F(Animation, values_follow_their_keys) {
	ASSERT_TRUE(player.play_posed("swing"));
	EXPECT_EQ(weapon.rotation(), 1);
	EXPECT_EQ(weapon.frame, 4);
	frames(6);
	EXPECT_NEAR(weapon.rotation(), 2, 1e-6);
	EXPECT_NEAR(weapon.position().y, 1, 1e-6);
	EXPECT_EQ(weapon.frame, 4) << "whole numbers jump";
	weapon.label = "changed by others";
	frames(12);
	EXPECT_NEAR(weapon.rotation(), 2.75, 1e-6);
	EXPECT_EQ(weapon.frame, 8);
	EXPECT_EQ(weapon.label, "b");
	player.seek(0.1);
	EXPECT_EQ(weapon.label, "a");
	player.jump_to_end();
	EXPECT_EQ(weapon.position(), (Vec2{1, 5}));
	EXPECT_EQ(taken_log(), "1 2 3 ") << "posing and seeking call nothing";
	EXPECT_FALSE(player.playing());
	EXPECT_EQ(player.current(), Id("swing"));
}

TEST_F(Animation, one_played_again_sets_everything_anew_and_a_pause_holds_it) {
	player.set_clip("hide", clip(R"({"values": {"graphics/weapon:visible": {"0": false}}})"));
	player.set_clip(
	    "show",
	    clip(R"({"values": {"graphics/weapon:visible": {"0": true}, "graphics/weapon:rotation": {"0": 0, "1": 1}}})"));
	for (int time = 0; time < 2; time++) {
		player.play("hide");
		frames(1);
		EXPECT_FALSE(weapon.visible());
		player.play("show");
		frames(30);
		EXPECT_TRUE(weapon.visible());
	}
	player.pause();
	frames(60);
	EXPECT_NEAR(weapon.rotation(), 0.5, 1e-6);
	player.resume();
	frames(15);
	EXPECT_NEAR(weapon.rotation(), 0.75, 1e-6);
}

TEST_F(Animation, calls_come_in_order_and_then_the_end) {
	player.fixed_time = true;
	player.play("swing");
	frames(12);
	EXPECT_EQ(taken_log(), "1 2 ");
	frames(17);
	EXPECT_EQ(taken_log(), "3 ");
	frames(1);
	EXPECT_EQ(taken_log(), "4 end of swing ");

	// Without `fixed_time`, a single long frame can play the whole clip and make all its calls. Played backwards, the
	// clip makes them in reverse order.
	player.fixed_time = false;
	player.speed = 100;
	player.play("swing");
	frames(1);
	player.play("swing", -1);
	frames(1);
	EXPECT_EQ(taken_log(), "1 2 3 4 end of swing 4 3 2 1 end of swing ");
	EXPECT_EQ(player.time_of_call("swing", "hit"), 0);
}

TEST_F(Animation, a_call_may_turn_to_something_else) {
	player.set_clip("next", clip(R"({"length": 1, "calls": [[0, "graphics/weapon:hit", 9]]})"));
	player.speed = 100;
	weapon.then = [this] {
		weapon.then = nullptr;
		player.play("next");
	};
	player.play("swing");
	frames(1);
	EXPECT_EQ(taken_log(), "1 ");
	frames(1);
	EXPECT_EQ(taken_log(), "9 end of next ");
	weapon.then = [this] { fighter.free_now(); };
	player.play("swing");
	frames(1);
	EXPECT_EQ(tree.root().child("fighter"), nullptr);
}

TEST_F(Animation, a_loop_calls_in_every_round) {
	player.set_clip("loop", clip(R"({"loop": true, "values": {"graphics/weapon:rotation": {"0": 0, "0.1": 1}},
		"calls": [[0, "graphics/weapon:hit", 1], [0.05, "graphics/weapon:hit", 2]]})"));
	player.play("loop");
	frames(9);
	EXPECT_EQ(taken_log(), "1 2 1 2 ");
	EXPECT_NEAR(weapon.rotation(), 0.5, 1e-6);
	player.speed = 15; // the next frame plays two and a half rounds of the clip
	frames(1);
	EXPECT_EQ(taken_log(), "1 2 1 2 1 ");
	tree.hold_pause(tree.root());
	frames(5);
	EXPECT_EQ(taken_log(), "");
}

TEST_F(Animation, routines_can_wait_for_the_natural_end_or_for_any) {
	struct Waiting : Node {
		std::string log;
		Task<> wait(AnimationPlayer& player) { log += co_await wait_for_end(player) ? "end+ " : "end- "; }
		Task<> wait_over(AnimationPlayer& player) { log += co_await wait_until_over(player) ? "over+ " : "over- "; }
		std::string all(AnimationPlayer& player, std::function<void()> then, int frames) {
			log.clear();
			start(wait(player));
			start(wait_over(player));
			then();
			tree()->step(frames / 60.0);
			return log;
		}
	};
	auto& waiting = tree.root().make_child<Waiting>("waiting");
	auto nothing = [] {};
	EXPECT_EQ(waiting.all(player, nothing, 1), "over+ end- ") << "nothing plays";
	player.play("swing");
	EXPECT_EQ(waiting.all(player, nothing, 29), "");
	frames(1);
	EXPECT_EQ(waiting.log, "end+ over+ ");
	player.play("swing");
	EXPECT_EQ(waiting.all(
	              player, [this] { player.play("swing"); }, 1),
	          "end- over+ ");
	EXPECT_EQ(waiting.all(
	              player, [this] { player.free_now(); }, 1),
	          "end- over- ");
}

TEST_F(Animation, keys_may_name_resources_and_nodes) {
	auto sword = make_resource<Resource>();
	tree.resources().add("图片/剑", sword);
	player.set_clip("draw", clip(R"({"values": {"graphics/weapon:look": {"0": "图片/剑", "0.5": null},
		"graphics/weapon:target": {"0": "graphics", "0.5": null}}})"));
	player.play_posed("draw");
	EXPECT_EQ(weapon.look, sword);
	EXPECT_EQ(weapon.target, weapon.parent());
	player.jump_to_end();
	EXPECT_FALSE(weapon.look || weapon.target);
	player.set_clip(
	    "wrong",
	    clip(R"({"values": {"graphics/weapon:look": {"0": "图片/刀"}, "graphics/weapon:target": {"0": "x"}}})"));
	EXPECT_EQ(player.problems().size(), 2u);
}

TEST_F(Animation, what_does_not_fit_is_told_once_and_the_rest_plays) {
	player.set_clip(
	    "odd",
	    clip(
	        R"({"values": {"graphics:rotation": {"0": 1}, "nobody:rotation": {"0": 1}, "graphics/weapon:frame": {"0": 3}},
		"calls": [[0, "graphics/weapon:miss"]]})"));
	EXPECT_EQ(player.problems().size(), 3u);
	LogCapture log;
	player.play_posed("odd");
	player.play_posed("odd");
	EXPECT_EQ(log.count(LogLevel::Warning), 3);
	EXPECT_EQ(weapon.frame, 3);

	// `edit` changes a private copy, so other players that share the clip keep the old one.
	auto shared = player.clip("swing");
	player.edit("swing").values[0].keys[0].value = 7;
	player.play_posed("swing");
	EXPECT_EQ(weapon.rotation(), 7);
	EXPECT_EQ(shared->values[0].keys[0].value, Value(1));

	Reader reader;
	EXPECT_FALSE(make_resource<AnimationClip>().edit().read(
	    *parse_json(R"({"long": 1, "values": {"a:b": {"x": 1}}, "calls": [[1]]})"), reader));
	EXPECT_EQ(std::ranges::count(reader.errors, '\n'), 3) << reader.errors;
}

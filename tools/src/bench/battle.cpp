/*
 * Builds a field of a hundred equal fighters from JSON text and times three things: plain frames,
 * frames in which fighters are replaced, and walks through a whole group. Scene and animation are
 * parsed once per battle and shared by its fighters. The battle keeps its fighters in a queue in
 * the order of their making, so that the oldest leaves first and their number stays the same.
 */
#include "engine/draw/sprite.h"
#include "engine/physics/moving_body.h"
#include "engine/physics/physics.h"
#include "engine/physics/ray.h"
#include "engine/system/json.h"
#include "engine/time/animation_player.h"
#include "engine/time/timer.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/bench.h"

// Measures whole frames without a screen. A hundred fighters walk, look around and are animated. Each fighter has
// thirty nodes.
namespace {
// One round of the group benchmark asks `asked` times and visits each fighter every time: 100 ×
// 100 = 10,000 visits.
constexpr int fighters = 100, asked = 100;

class BenchFighter : public MovingBody {
public:
	void ready() override { start(decide()); }
	void fixed(double delta) override {
		// The sideways speed is set afresh in each step, while the fall speed carries over and
		// grows by gravity.
		velocity = {50, velocity.y + Physics::gravity * delta};
		slide();
	}
	Task<> decide() {
		// The body is empty on purpose: what is measured is a coroutine that wakes every quarter
		// of a second.
		while (co_await wait_seconds(0.25)) {
		}
	}
	FIELDS(BenchFighter, MovingBody)
};
DEFINE_FIELDS(BenchFighter)

class BenchComponent : public Node {
public:
	void frame(double delta) override { time += delta; }
	double time = 0;
	FIELDS(BenchComponent, Node)
};
DEFINE_FIELDS(BenchComponent)

constexpr auto scene_text = R"({"类": "BenchFighter", "组": ["敌人"], "layer": 4, "position": [0, 40], "子": {
	"shape": {"类": "Shape"}, "ray": {"类": "Ray"}, "timer": {"类": "Timer", "autostart": true},
	"Stats": {"类": "BenchComponent"}, "move": {"类": "BenchComponent"}, "status": {"类": "BenchComponent"},
	"HurtBox": {"类": "Area", "layer": 16, "mask": 0, "watches": false, "子": {"shape": {"类": "Shape"}}},
	"attack": {"类": "Area", "layer": 0, "mask": 8, "子": {"shape": {"类": "Shape"}}},
	"range": {"类": "Area", "layer": 0, "mask": 2, "子": {"shape": {"类": "Shape", "size": [300, 80]}}},
	"graphics": {"类": "Node2D", "子": {"body": {"类": "Sprite"}, "head": {"类": "Sprite"}, "legs": {"类": "Sprite"},
		"feet": {"类": "Sprite"}, "cape": {"类": "Sprite"}, "shadow": {"类": "Sprite"},
		"weapon": {"类": "Node2D", "子": {"blade": {"类": "Sprite"}, "grip": {"类": "Sprite"}}}}},
	"bar": {"类": "Node2D", "子": {"frame": {"类": "Node2D"}, "filling": {"类": "Node2D"}, "text": {"类": "Node2D"}}},
	"player": {"类": "AnimationPlayer", "autoplay": "walk"}}})";

// The part before each colon is the path of a node in `scene_text`, so renaming a node there means
// renaming it here.
constexpr auto walk_text =
    R"({"loop": true, "values": {"graphics/body:position": {"0": [0, 0], "0.3": [1, 2], "0.6": [0, 0]},
	"graphics/weapon:rotation": {"0": 0, "0.5": 1}, "graphics/head:position.y": {"0": 0, "0.5": 1},
	"graphics/legs:rotation": {"0": 0, "0.5": 1}, "graphics:scale": {"0": [1, 1], "0.5": [1, 1.1], "0.6": [1, 1]}}})";

template <class T> Res<T> read(const char* text) {
	struct Strict : fields_detail::ValueOnly {
		// A mistake in the texts above throws, so that no benchmark measures a scene that was only
		// partly read.
		void error(std::string text) override { throw std::runtime_error(text); }
	} reader;
	auto made = make_resource<T>();
	made.edit().read(*parse_json(text), reader);
	made.edit().loaded();
	return made;
}

class Battle {
public:
	Battle() {
		// The clips must be there before the first fighter is made, since add_fighter hands them
		// out.
		_clips.edit().clips["walk"] = read<AnimationClip>(walk_text);
		auto& floor = tree.root().make_child<StaticBody>("floor");
		floor.set_position({0, 100});
		// Far wider than the 5940 units over which the fighters start, because they keep walking
		// to one side.
		floor.make_child<Shape>("shape").set_size({1e5, 40});
		for (int i = 0; i < fighters; i++) add_fighter();
		tree.step(1);
	}
	// Needs a fighter in the queue, which the constructor ensures. One goes and one comes, so the
	// queue keeps its length.
	void replace_oldest() {
		_all.front()->free_later();
		_all.pop_front();
		add_fighter();
	}
	Tree tree;

private:
	Res<PackedScene> _scene = read<PackedScene>(scene_text);
	Res<AnimationSet> _clips = make_resource<AnimationSet>();
	std::deque<Ref<Node>> _all;
	int _made = 0;

	void add_fighter() {
		auto fighter = _scene->make<BenchFighter>();
		// Computed from left to right: the first fighter starts at 0, the second at 60, the
		// hundredth at 5940, and the next one at 0 again.
		fighter->set_position({_made++ % fighters * 60.0, 40});
		// Set before the fighter joins the tree, since its player starts "walk" by itself and has
		// to find that clip.
		fighter->child<AnimationPlayer>("player")->clips = _clips;
		_all.push_back(tree.root().add(std::move(fighter)));
	}
};

void quiet_battle(benchmark::State& state) {
	Battle battle;
	auto before = allocations();
	for (auto _ : state) battle.tree.frame(Tree::fixed_step);
	state.counters["allocations"] = double(allocations() - before);
}

void battle_in_which_five_fighters_come_and_go_each_frame(benchmark::State& state) {
	Battle battle;
	for (auto _ : state) {
		for (int i = 0; i < 5; i++) battle.replace_oldest();
		battle.tree.frame(Tree::fixed_step);
	}
}

void hundred_questions_for_a_group_of_hundred(benchmark::State& state) {
	Battle battle;
	double sum = 0;
	// The group is asked for anew each time, because the question itself is to be measured. The
	// cast holds since only the fighters' root nodes carry this group.
	for (auto _ : state)
		for (int i = 0; i < asked; i++)
			for (Node* node : battle.tree.group("敌人")) sum += static_cast<Node2D*>(node)->position().x;
	// Uses the sum, so that the compiler can't drop the loops.
	benchmark::DoNotOptimize(sum);
}

BENCHMARK(quiet_battle);
BENCHMARK(battle_in_which_five_fighters_come_and_go_each_frame);
BENCHMARK(hundred_questions_for_a_group_of_hundred);
}

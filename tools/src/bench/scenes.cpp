/*
 * Times making a fighter from a packed scene, copying one, and adding one to a tree and freeing
 * it. fighter() builds nested dictionaries and has a PackedScene read them, so no scene file is
 * needed. Allocating the same number of bare nodes is the yardstick for making.
 */
#include "engine/core/resource.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/bench.h"

namespace {
class BenchPart : public Node2D {
public:
	int health = 10;
	double speed = 1;
	std::string title;
	std::vector<double> values;
	Ref<Node> target;
	FIELDS(BenchPart, Node2D, health, speed, title, values, target)
};
DEFINE_FIELDS(BenchPart)

struct Quiet : fields_detail::ValueOnly {
	// An error is printed and nothing more; a wrong scene is noticed by the node count in
	// making_a_fighter_of_thirty_nodes.
	void error(std::string text) override { std::fprintf(stderr, "%s\n", text.c_str()); }
};

constexpr int parts = 30;

// A fighter of thirty nodes in three levels; each node has five fields, and some nodes refer to each other.
Res<PackedScene> fighter() {
	auto part = [](int number) {
		Value::Dict fields{{"类", "BenchPart"}, {"health", number},
		                   {"speed", 2.5},      {"position", Value::List{1.0, 2.0}},
		                   {"rotation", 0.5},   {"values", Value::List{1, 2, 3}}};
		// This holds for parts 1, 11 and 21, which are all arms, so the path leads from there to
		// the top node.
		if (number % 10 == 1) fields.set("target", "..");
		return fields;
	};
	Value::Dict top = part(0), children;
	// Arms start at 1, 6, 11, 16, 21 and 26. Five have four fingers, and the last has only 27, 28
	// and 29, which gives 1 + 6 + 23 = 30 nodes.
	for (int i = 1; i < parts; i += 5) {
		Value::Dict arm = part(i), fingers;
		for (int k = 1; k < 5 && i + k < parts; k++) fingers.set("手指" + std::to_string(k), part(i + k));
		arm.set("子", std::move(fingers));
		children.set("手" + std::to_string(i), std::move(arm));
	}
	top.set("子", std::move(children));
	top.set("组", Value::List{"敌人"});
	auto scene = new PackedScene;
	Quiet reader;
	scene->read(std::move(top), reader);
	return Res<PackedScene>(scene);
}

// Making a scene is compared with this.
void allocating_thirty_nodes(benchmark::State& state) {
	std::array<std::unique_ptr<Node>, parts> nodes;
	// From the second pass on, each assignment also frees an old node, so destruction is timed
	// too, as in the loops that assign to `made`.
	for (auto _ : state)
		for (auto& node : nodes) node = std::make_unique<BenchPart>();
}

void making_a_fighter_of_thirty_nodes(benchmark::State& state) {
	auto scene = fighter();
	if (scene->node_count() != parts) state.SkipWithError("the scene has other nodes");
	std::unique_ptr<Node> made;
	for (auto _ : state) made = scene->make();
}

void copying_a_fighter(benchmark::State& state) {
	auto original = fighter()->make();
	std::unique_ptr<Node> made;
	for (auto _ : state) made = original->copy();
}

void a_fighter_enters_and_is_freed(benchmark::State& state) {
	auto scene = fighter();
	Tree tree;
	tree.frame(0);
	// Freeing the fighter in the same pass keeps the tree from growing with the number of
	// iterations.
	for (auto _ : state) tree.root().add(scene->make()).free_now();
}
}

BENCHMARK(allocating_thirty_nodes);
BENCHMARK(making_a_fighter_of_thirty_nodes);
BENCHMARK(copying_a_fighter);
BENCHMARK(a_fighter_enters_and_is_freed);
const Comparison making("making_a_fighter_of_thirty_nodes", "allocating_thirty_nodes", 20);

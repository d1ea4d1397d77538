/*
 * Times one fixed step of a tree with a hundred slimes on a long floor, without painting, and
 * reports the average number of allocations in a step.
 */
#include "engine/physics/body.h"
#include "engine/tree/packed_scene.h"
#include "tools/src/bench/stage.h"

// Slimes that hop along and look for somebody to bump into.
namespace {
void step_of_hundred_slimes(benchmark::State& state) {
	Stage stage(false);
	Tree& tree = stage.tree();
	auto& floor = tree.root().make_child<StaticBody>("地面");
	floor.make_child<Shape>("形").set_size({1e7, 100});
	// The floor is 100 high, so its top lies at y = 0, just below the slimes' start at -0.05.
	floor.set_position({0, 50});
	for (int i = 0; i < 100; i++) {
		auto slime = make_scene<Node2D>(tree, "objects/character/史莱姆");
		slime->set_position({i * 60.0, -0.05});
		slime->set_scale({3, 3});
		tree.root().add(std::move(slime));
	}
	tree.step(5);
	auto before = allocations();
	for (auto _ : state) tree.frame(Tree::fixed_step);
	state.counters["allocations"] = double(allocations() - before) / double(state.iterations());
}

BENCHMARK(step_of_hundred_slimes);
}

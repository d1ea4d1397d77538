#include "engine/data/resources.h"
#include "engine/draw/picture.h"
#include "engine/physics/body.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/allocations.h"
#include <benchmark/benchmark.h>

// They hop along, looking for somebody to bump into.
namespace {
void step_of_hundred_slimes(benchmark::State& state) {
	TreeSetup setup;
	setup.resources = std::make_shared<Resources>(DataFile::of_program());
	add_pictures(*setup.resources);
	Tree tree(std::move(setup));
	auto& floor = tree.root().make_child<StaticBody>("地面");
	floor.make_child<Shape>("形").set_size({1e7, 100});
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

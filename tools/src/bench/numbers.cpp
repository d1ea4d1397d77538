#include "engine/tree/packed_scene.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"
#include "外部资源/伤害跳字.h"

// Two hundred fighters are hit in every frame, and the numbers above them change each time. A few fighters are healed
// or give experience.
namespace {
void hit(伤害跳字& layer, int frame) {
	for (int i = 0; i < 200; i++) {
		Vec2 place{double(i * 37 % 360), double(300 + i % 5 * 20)};
		layer.create_hit_effect((frame * 31 + i * 7) % 5000, place, i % 8 == 7, i % 16 == 3);
		if (i % 50 == 0) layer.create_heal_effect(i + frame % 90, place);
		if (i % 10 == 0) layer.create_exp_effect(i + 1, place);
	}
}

void two_hundred_fighters_hit(benchmark::State& state, bool painted) {
	Stage stage(painted);
	auto& layer = static_cast<伤害跳字&>(stage.tree().root().add(make_scene(stage.tree(), "外部资源/伤害跳字")));
	int frame = 0;
	auto play = [&] {
		hit(layer, frame++);
		stage.frame();
	};
	while (frame < 2000) play(); // until every reused label has shown the longest text
	auto before = allocations();
	for (auto _ : state) play();
	state.counters["allocations"] = double(allocations() - before);
}
}

BENCHMARK_CAPTURE(two_hundred_fighters_hit, on_paper, false)
    ->Name("numbers_of_200_hits")
    ->Unit(benchmark::kMicrosecond);
const Comparison numbers("numbers_of_200_hits", "hundred_battle_numbers_drawn", 1);

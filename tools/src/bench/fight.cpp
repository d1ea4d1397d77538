#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// A fight has to run at 60 frames a second with the software renderer, in a window of 360 × 780. What counts is the
// time of all cores together, so that what else the machine does hardly matters.
namespace {
void fight(benchmark::State& state, bool painted) {
	Stage stage(painted);
	stage.tree().change_scene("试验/战斗/史莱姆王");
	for (int i = 0; i < 300; i++) stage.frame(); // until blows are dealt
	for (auto _ : state) stage.frame();
}

void a_sixtieth_of_a_second(benchmark::State& state) {
	auto used = [] { return double(std::clock()) / CLOCKS_PER_SEC; };
	for (auto _ : state)
		for (double end = used() + 1.0 / 60; used() < end;) {
		}
}
}

BENCHMARK_CAPTURE(fight, painted, true)->Name("fight/frame")->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(fight, on_paper, false)->Name("fight/frame_without_painting")->Unit(benchmark::kMillisecond);
BENCHMARK(a_sixtieth_of_a_second)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
const Comparison smooth("fight/frame/process_time", "a_sixtieth_of_a_second/process_time", 1);

#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// The demo has to run at 60 frames a second with the software renderer, in a window of 360 × 780. What counts is the
// time of all cores together, so that what else the machine does hardly matters.
namespace {
void demo(benchmark::State& state, bool painted) {
	Stage stage(painted);
	stage.tree().change_scene("试验/展示");
	for (int i = 0; i < 300; i++) stage.frame(); // until the fight is on
	for (auto _ : state) stage.frame();
}

void a_sixtieth_of_a_second(benchmark::State& state) {
	auto used = [] { return double(std::clock()) / CLOCKS_PER_SEC; };
	for (auto _ : state)
		for (double end = used() + 1.0 / 60; used() < end;) {
		}
}
}

BENCHMARK_CAPTURE(demo, painted, true)->Name("demo/frame")->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(demo, on_paper, false)->Name("demo/frame_without_painting")->Unit(benchmark::kMillisecond);
BENCHMARK(a_sixtieth_of_a_second)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
const Comparison smooth("demo/frame/process_time", "a_sixtieth_of_a_second/process_time", 1);

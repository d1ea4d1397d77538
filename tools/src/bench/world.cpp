#include "engine/draw/camera.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// What the battle's endless world costs while the camera moves through it at a party's pace: frames with the world are
// compared with frames without it.
namespace {
void move_through(benchmark::State& state, bool painted, bool shown) {
	Stage stage(painted);
	stage.tree().change_scene("试验/世界");
	stage.frame();
	Node& scene = *stage.tree().current_scene();
	scene.first("战士1")->free_now();
	auto& world = static_cast<CanvasNode&>(*scene.first("循环场景"));
	auto& camera = *scene.first<Camera>();
	camera.set_frame_enabled(false);
	world.set_visible(shown);
	if (!shown) world.set_pause_mode(PauseMode::Disabled);
	auto walk = [&] { camera.set_position(camera.position() + Vec2{4, 0}); };
	stage.prepare(2000, walk); // until all tufts of grass have appeared
	for (auto _ : state) {
		walk();
		stage.frame();
	}
}

BENCHMARK_CAPTURE(move_through, 1, true, true)->Name("world_in_motion")->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(move_through, 2, true, false)->Name("hidden_world")->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(move_through, 3, false, true)->Name("world_without_a_screen");
BENCHMARK_CAPTURE(move_through, 4, false, false)->Name("hidden_world_without_a_screen");
const Comparison drawn("world_in_motion/process_time", "a_sixtieth_of_a_second/process_time", 1);
}

#include "code/singletons.h"
#include "code/核心/game.h"
#include "engine/draw/camera.h"
#include "engine/draw/view.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// What the battle's effects cost with the software renderer, each against the same picture without it. The time of all
// cores counts.
namespace {
using Change = void (*)(Node& scene);

void frames_of(benchmark::State& state, const char* scene, Change change) {
	Stage stage(true);
	add_singletons(stage.tree().root());
	stage.tree().change_scene(Id(std::string_view(scene)));
	for (int i = 0; i < 60; i++) stage.frame();
	if (change) change(*stage.tree().current_scene());
	stage.run(state);
}

void without_mask(Node& scene) {
	auto& manager = *scene.child("前景遮挡管理器");
	manager.set_frame_enabled(false);
	manager.first<View>()->refresh = Refresh::Never;
}

void with_all_in_sight(Node& scene) {
	auto& camera = *scene.first<Camera>();
	camera.set_position(camera.position() - Vec2{260, 0});
}

void with_light_filter(Node& scene) { singleton<Game>(scene)->设置轻量crt效果启用(true); }

constexpr auto hidden = "试验/战场/前景遮挡", left_behind = "试验/战场/后排视野镜";
}

BENCHMARK_CAPTURE(frames_of, occluded, hidden, nullptr)->Name("fighters_behind_foreground")->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(frames_of, plain, hidden, without_mask)->Name("without_a_mask")->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(frames_of, out, left_behind, nullptr)->Name("hero_in_a_window")->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(frames_of, in, left_behind, with_all_in_sight)->Name("hero_in_sight")->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(frames_of, filtered, left_behind, with_light_filter)->Name("old_screen")->MeasureProcessCPUTime();

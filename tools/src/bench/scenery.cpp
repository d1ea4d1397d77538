/*
 * Loads a battle scene into a Stage, optionally alters it through a `Change` function, and times
 * its frames. The benchmarks differ by such a change, and the Comparisons pair their results by
 * registered name.
 */
#include "code/战场/屏幕滤镜.h"
#include "code/核心/game.h"
#include "engine/draw/view.h"
#include "engine/tree/packed_scene.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// What the battle's effects cost with the software renderer, each compared with the same picture without the effect.
// The time of all processor cores counts.
namespace {
using Change = void (*)(Node& scene);

// The scene is altered after one frame, because `change` needs a current scene to work on. When
// painting, prepare(60) then paints just the last three of its frames, and the timed loop goes on
// painting.
void frames(benchmark::State& state, bool painted, const char* scene, Change change) {
	Stage stage(painted);
	stage.tree().root().make_child<Game>("Game");
	stage.tree().change_scene(Id(std::string_view(scene)));
	stage.frame();
	if (change) change(*stage.tree().current_scene());
	stage.prepare(60);
	for (auto _ : state) stage.frame();
}

void without_mask(Node& scene) {
	// The scene must hold this node with a View below it, since both results are dereferenced at
	// once.
	Node& manager = *scene.first("前景遮挡管理器");
	manager.set_frame_enabled(false);
	manager.first<View>()->refresh = Refresh::Never;
}
void without_window(Node& scene) { singleton<Game>(scene)->后排视野镜开关变化(false); }
void with_light_filter(Node& scene) { scene.first<轻量crt滤镜>()->设置效果启用(true); }

void crowd(Node& scene) {
	Node& world = *scene.first("物理中心点");
	for (int i = 0; i < 60; i++) {
		auto slime = make_scene<Node2D>(*scene.tree(), "objects/character/史莱姆");
		// The slimes overlap in a row: the first stands at x = 200, the last at 200 + 12 * 59 =
		// 908.
		slime->set_position({200.0 + 12 * i, 390});
		slime->set_scale({3, 3});
		world.add(std::move(slime));
	}
}
void crowd_without_order(Node& scene) {
	crowd(scene);
	without_mask(scene);
}

constexpr auto leaves = "试验/战场/前景遮挡", battle = "试验/战场/视野镜";

// The number is only the capture's label, which Name replaces.
BENCHMARK_CAPTURE(frames, 1, true, leaves, nullptr)->Name("fighters_behind_leaves")->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(frames, 2, true, leaves, without_mask)->Name("fighters_before_leaves")->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(frames, 3, true, battle, nullptr)->Name("battle_with_a_hero_in_a_window")->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(frames, 4, true, battle, without_window)->Name("battle_without_a_window")->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(frames, 5, true, battle, with_light_filter)->Name("battle_on_an_old_screen")->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(frames, 6, false, battle, crowd)->Name("crowd_in_drawing_order");
BENCHMARK_CAPTURE(frames, 7, false, battle, crowd_without_order)->Name("crowd_in_any_order");
// MeasureProcessCPUTime adds "/process_time" to a benchmark's name, so the suffix belongs here.
// The two crowds don't use it and are named without a suffix.
const Comparison mask("fighters_behind_leaves/process_time", "fighters_before_leaves/process_time", 2);
const Comparison window("battle_with_a_hero_in_a_window/process_time", "battle_without_a_window/process_time", 1.5);
const Comparison filter("battle_on_an_old_screen/process_time", "a_sixtieth_of_a_second/process_time", 1);
const Comparison order("crowd_in_drawing_order", "crowd_in_any_order", 1.5);
}

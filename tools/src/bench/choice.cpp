#include "engine/tree/packed_scene.h"
#include "engine/ui/control.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

namespace {
// The party stands before a board at the roadside, and nobody presses anything.
void quiet_frame_with_a_choice_open(benchmark::State& state) {
	Stage stage{false};
	stage.tree().change_scene("试验/站点/怪物悬赏令");
	stage.prepare(1);
	// Remove the heroes' panel: it updates its numbers now and then, which would be measured, too.
	stage.tree().current_scene()->first("人物面板节点")->free_now();
	stage.prepare(8 * 60);
	auto panel = stage.tree().current_scene()->first("通用事件界面");
	if (!dynamic_cast<Control&>(*panel).visible()) return state.SkipWithError("it did not open");
	stage.run(state);
}
BENCHMARK(quiet_frame_with_a_choice_open)->Unit(benchmark::kMicrosecond);
}

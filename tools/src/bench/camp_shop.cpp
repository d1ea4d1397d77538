#include "code/singletons.h"
#include "engine/tree/packed_scene.h"
#include "objects/组件/营地/商店大类格子.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

namespace {
// The longest list of the permanent shop is open, and nobody touches it.
void quiet_frame_in_the_camps_shop(benchmark::State& state) {
	Stage stage{false};
	add_singletons(stage.tree().root());
	stage.tree().root().child("Event_system")->free_now(); // looks for a fight now and then
	stage.tree().change_scene("试验/营地/商店");
	stage.prepare(1);
	stage.tree().current_scene()->first<商店大类格子>()->打开目标面板();
	stage.prepare(60);
	stage.run(state);
}
BENCHMARK(quiet_frame_in_the_camps_shop)->Unit(benchmark::kMicrosecond);
}

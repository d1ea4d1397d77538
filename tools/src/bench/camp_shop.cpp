#include "code/singletons.h"
#include "engine/tree/packed_scene.h"
#include "objects/组件/营地/商店大类格子.h"
#include "objects/组件/营地/菜单页签.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

namespace {
// The longest list of the permanent shop is open, nobody touches it, and the mascot has stopped talking.
void quiet_frame_in_the_camps_shop(benchmark::State& state) {
	Stage stage{false};
	add_singletons(stage.tree().root());
	stage.tree().change_scene("objects/screen/main_screen");
	stage.prepare(1);
	auto& camp = *stage.tree().current_scene();
	camp.first<菜单页签>()->选择菜单页签(菜单页::商店);
	dynamic_cast<商店大类格子&>(*camp.first("成长")).打开目标面板();
	stage.prepare(720);
	stage.run(state);
}
BENCHMARK(quiet_frame_in_the_camps_shop)->Unit(benchmark::kMicrosecond);
}

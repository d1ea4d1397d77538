#include "code/singletons.h"
#include "objects/组件/营地/菜单页签.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

namespace {
// Frames of one page of the camp, while nobody touches anything. They come after the first banter and long before the
// next.
void quiet_frame_in_the_camp(benchmark::State& state) {
	Stage stage{false};
	add_singletons(stage.tree().root());
	stage.tree().change_scene("objects/screen/main_screen");
	stage.prepare(1);
	stage.tree().current_scene()->first<菜单页签>()->选择菜单页签(菜单页(state.range(0)));
	stage.prepare(720);
	stage.run(state);
}
BENCHMARK(quiet_frame_in_the_camp)
    ->DenseRange(std::int64_t(菜单页::接入), std::int64_t(菜单页::整备))
    ->Iterations(2000)
    ->Unit(benchmark::kMicrosecond);
}

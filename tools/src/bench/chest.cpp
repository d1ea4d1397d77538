/*
 * Times two sides of a reward chest: choosing its cards, and a frame of the interface while the
 * open chest waits. Both benchmarks add the singletons first, because the item catalogue is looked
 * up among them, and both use the same reward profile.
 */
#include "code/singletons.h"
#include "code/物品/item_dic.h"
#include "code/站点/chest_reward_data.h"
#include "code/站点/chest_reward_profile_data.h"
#include "engine/tree/packed_scene.h"
#include "objects/组件/战斗/主视口窗.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

namespace {
auto best_chest(Tree& tree) {
	return tree.resources().load<ChestRewardProfileData>("objects/event/宝箱奖励/悬赏_后期");
}

// Chooses the five cards of a chest from everything that the game has.
void drawing_a_chest_of_five(benchmark::State& state) {
	Stage stage{false};
	add_singletons(stage.tree().root());
	auto& catalogue = *singleton<ItemDic>(stage.tree().root());
	auto chest = best_chest(stage.tree());
	std::int64_t seed = 0;
	// Each round takes another seed, so the time covers many different draws instead of one.
	for (auto _ : state) benchmark::DoNotOptimize(chest->生成奖励(catalogue, seed++));
}

// The chest is open, and the player does nothing yet.
void quiet_frame_with_an_open_chest(benchmark::State& state) {
	Stage stage{false};
	auto& tree = stage.tree();
	add_singletons(tree.root());
	auto scene = tree.resources().load<PackedScene>("objects/组件/主视口窗");
	auto& hud = tree.root().add(scene->make<主视口窗>());
	// Without an open chest the frames would measure the wrong thing, so the benchmark reports an
	// error instead.
	if (!hud.播放宝箱开启界面(best_chest(tree)->生成奖励(*singleton<ItemDic>(tree.root()), 1), {}))
		return state.SkipWithError("there is no chest panel");
	stage.prepare(300);
	stage.run(state);
}

BENCHMARK(drawing_a_chest_of_five)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime();
BENCHMARK(quiet_frame_with_an_open_chest)->Unit(benchmark::kMicrosecond);
// Google Benchmark appends `/process_time` to benchmarks that measure the CPU time of the process,
// so the names need it here.
const Comparison draw("drawing_a_chest_of_five/process_time", "a_sixtieth_of_a_second/process_time", 0.1);
}

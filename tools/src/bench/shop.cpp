/*
 * Times a shop in two states: refreshing its goods, and an idle frame with the purchase screen
 * open. Both use open_shop() on a Stage that paints nothing, and both are compared with a sixtieth
 * of a second.
 */
#include "code/singletons.h"
#include "code/商店/shop_controller.h"
#include "code/核心/global_data.h"
#include "engine/tree/packed_scene.h"
#include "objects/组件/战斗/主视口窗.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

namespace {
ShopController& open_shop(Tree& tree) {
	add_singletons(tree.root());
	// Refreshing must not run out of gold, however many iterations the benchmark chooses.
	singleton<GlobalData>(tree.root())->set_coin(std::numeric_limits<std::int64_t>::max());
	auto merchant = std::make_unique<ShopController>();
	merchant->配置商品规则(tree.resources().load<ShopStageProfileData>("objects/商店/阶段/商铺1_后期"), {});
	// The tree owns the merchant, so the reference is valid only while he stays in it.
	return tree.root().add(std::move(merchant));
}

// The merchant changes his goods while the party stands before him.
void merchant_changes_his_goods(benchmark::State& state) {
	Stage stage{false};
	auto& shop = open_shop(stage.tree());
	for (auto _ : state)
		if (!shop.尝试刷新商品槽()) return state.SkipWithError("there is no gold left");
}

// Nobody touches the merchant's screen.
void quiet_frame_before_the_merchant(benchmark::State& state) {
	Stage stage{false};
	auto& tree = stage.tree();
	auto& shop = open_shop(tree);
	auto& screen = tree.root().add(make_scene<主视口窗>(tree, "objects/组件/主视口窗"));
	screen.播放商店购买界面(tree.root().make_child<Node2D>("hero"), shop);
	// At 1/60 second a frame, this lets two seconds pass after the screen is opened. Stage::run
	// adds three more frames before it counts.
	stage.prepare(120);
	stage.run(state);
}

BENCHMARK(quiet_frame_before_the_merchant)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime();
BENCHMARK(merchant_changes_his_goods)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime();
const Comparison change("merchant_changes_his_goods/process_time", "a_sixtieth_of_a_second/process_time", 0.1);
const Comparison quiet("quiet_frame_before_the_merchant/process_time", "a_sixtieth_of_a_second/process_time", 0.05);
}

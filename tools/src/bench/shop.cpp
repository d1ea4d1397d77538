#include "code/singletons.h"
#include "code/商店/shop_controller.h"
#include "code/核心/global_data.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// The merchant changes his goods while the party stands before him.
namespace {
void merchant_changes_his_goods(benchmark::State& state) {
	Stage stage{false};
	auto& tree = stage.tree();
	add_singletons(tree.root());
	singleton<GlobalData>(tree.root())->set_coin(std::numeric_limits<std::int64_t>::max());
	auto merchant = std::make_unique<ShopController>();
	merchant->配置商品规则(tree.resources().load<ShopStageProfileData>("objects/商店/阶段/商铺1_后期"), {});
	auto& shop = tree.root().add(std::move(merchant));
	for (auto _ : state)
		if (!shop.尝试刷新商品槽()) return state.SkipWithError("there is no gold left");
}

BENCHMARK(merchant_changes_his_goods)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime();
const Comparison change("merchant_changes_his_goods/process_time", "a_sixtieth_of_a_second/process_time", 0.1);
}

#include "code/物品/item_dic.h"
#include "code/站点/chest_reward_data.h"
#include "code/站点/chest_reward_profile_data.h"
#include "engine/data/resources.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/bench.h"

namespace {
// Five of everything that the game has.
void drawing_a_chest_of_five(benchmark::State& state) {
	TreeSetup setup;
	setup.resources = std::make_shared<Resources>(DataFile::of_program());
	Tree tree(std::move(setup));
	auto scene = tree.resources().load<PackedScene>("ItemDic");
	auto& catalogue = tree.root().add(scene->make<ItemDic>());
	auto chest = tree.resources().load<ChestRewardProfileData>("objects/event/宝箱奖励/悬赏_后期");
	std::int64_t seed = 0;
	for (auto _ : state) benchmark::DoNotOptimize(chest->生成奖励(catalogue, seed++));
}
BENCHMARK(drawing_a_chest_of_five);
}

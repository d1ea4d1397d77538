#include "code/save_system/save_manager.h"
#include "engine/system/files.h"
#include "engine/tree/tree.h"
#include <benchmark/benchmark.h>
#include <filesystem>

namespace {
// A game whose player has seen everything and played 500 runs, with its files in a folder.
class LongPlayed {
public:
	explicit LongPlayed(const std::filesystem::path& parent) : _folder((parent / "bench_save.XXXXXX").string()) {
		if (!mkdtemp(_folder.data())) return;
		TreeSetup setup;
		setup.files = std::make_unique<Files>(_folder);
		_tree = std::make_unique<Tree>(std::move(setup));
		saves = &_tree->root().make_child<SaveManager>("SaveManager");
		std::vector<std::string> found, days;
		for (int i = 0; i < 400; i++) found.push_back("发现的物品或敌人" + std::to_string(i));
		长期玩家数据改动 change;
		change.已结算本局奖励标识.emplace();
		for (int i = 0; i < 500; i++) change.已结算本局奖励标识->push_back(std::to_string(1788000000 + i * 3001) + "-" + std::to_string(i * 4001));
		change.商品等级.emplace();
		for (int i = 0; i < 60; i++) (*change.商品等级)[Id("growth_goods_" + std::to_string(i))] = 5;
		if (!saves->保存长期图鉴发现标识(found) || !saves->保存长期玩家数据(change)) saves = nullptr;
	}
	~LongPlayed() { std::filesystem::remove_all(_folder); }

	SaveManager* saves = nullptr;

private:
	std::string _folder;
	std::unique_ptr<Tree> _tree;
};

长期玩家数据改动 earned(std::int64_t number) {
	长期玩家数据改动 change;
	change.渡鸦铜币数量 = number;
	return change;
}
长期玩家数据改动 blessing(std::int64_t number) {
	长期玩家数据改动 change;
	change.圣女祈福冷却剩余秒数 = number;
	return change;
}

void measure(benchmark::State& state, const std::filesystem::path& parent, 长期玩家数据改动 (*change)(std::int64_t)) {
	LongPlayed game(parent);
	if (!game.saves) return state.SkipWithError("nothing can be written there");
	std::vector<double> times;
	std::int64_t number = 0;
	for (auto _ : state) {
		auto start = std::chrono::steady_clock::now();
		if (!game.saves->保存长期玩家数据(change(++number))) return state.SkipWithError("a write failed");
		times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
	}
	std::ranges::sort(times);
	state.counters["median_ms"] = times[times.size() / 2];
	state.counters["worst_ms"] = times.back();
}

void writing_the_profile(benchmark::State& state) { measure(state, std::filesystem::temp_directory_path(), earned); }
// In the middle of a fight.
void writing_the_profile_without_waiting(benchmark::State& state) {
	measure(state, std::filesystem::temp_directory_path(), blessing);
}
// What the game itself takes.
void writing_the_profile_into_memory(benchmark::State& state) { measure(state, "/dev/shm", earned); }
}

BENCHMARK(writing_the_profile)->Iterations(500)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(writing_the_profile_without_waiting)->Iterations(500)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(writing_the_profile_into_memory)->Iterations(500)->UseRealTime()->Unit(benchmark::kMillisecond);

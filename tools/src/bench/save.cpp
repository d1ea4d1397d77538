#include "code/save_system/save_manager.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/folder.h"

// Measures how long one write of the profile takes. The player has seen everything and played 500 runs. Writes to the
// disk have no limit, since the disk may have other work. The median of writes to memory may be at most a quarter of a
// frame.

namespace {
constexpr double quarter_frame = 1000.0 / 60 / 4; // ms

class LongPlayed {
public:
	explicit LongPlayed(const std::filesystem::path& parent) : _folder(parent) {
		TreeSetup setup;
		setup.files = std::make_unique<Files>(_folder.path);
		_tree = std::make_unique<Tree>(std::move(setup));
		auto& made = _tree->root().make_child<SaveManager>("SaveManager");
		std::vector<std::string> found, settled;
		for (int i = 0; i < 400; i++) found.push_back("发现的物品或敌人" + std::to_string(i));
		for (int i = 0; i < 500; i++)
			settled.push_back(std::to_string(1788000000 + i * 3001) + "-" + std::to_string(i * 4001));
		长期玩家数据改动 change;
		change.已结算本局奖励标识 = settled;
		change.商品等级.emplace();
		for (int i = 0; i < 60; i++) (*change.商品等级)[Id("growth_goods_" + std::to_string(i))] = 5;
		if (made.保存长期图鉴发现标识(found) && made.保存长期玩家数据(change)) saves = &made;
	}

	SaveManager* saves = nullptr; // null if the folder can't be written to

private:
	Folder _folder;
	std::unique_ptr<Tree> _tree;
};

void measure(benchmark::State& state, const std::filesystem::path& parent, bool in_a_fight) {
	LongPlayed game(parent);
	if (!game.saves) return state.SkipWithError("nothing can be written there");
	std::vector<double> times;
	for (auto _ : state) {
		auto start = std::chrono::steady_clock::now();
		长期玩家数据改动 change;
		(in_a_fight ? change.圣女祈福冷却剩余秒数 : change.渡鸦铜币数量) = std::int64_t(times.size());
		if (!game.saves->保存长期玩家数据(change)) return state.SkipWithError("a write failed");
		times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
	}
	std::ranges::sort(times);
	double median = times[times.size() / 2];
	if (parent == Folder::memory && median > quarter_frame)
		return state.SkipWithError("more than a quarter of a frame");
	state.SetLabel(formatted("median %.2f ms, worst %.2f ms", median, times.back()));
}

void profile_write(benchmark::State& state) { measure(state, Folder::disk, false); }
void profile_write_in_a_fight(benchmark::State& state) { measure(state, Folder::disk, true); }
void profile_write_without_disk(benchmark::State& state) { measure(state, Folder::memory, false); }

BENCHMARK(profile_write)->Iterations(200);
BENCHMARK(profile_write_in_a_fight)->Iterations(200);
BENCHMARK(profile_write_without_disk)->Iterations(200);
}

#include "code/singletons.h"
#include "objects/组件/营地/图鉴面板.h"
#include "objects/组件/营地/菜单页签.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

namespace {
// The camp of a player who has found everything.
class Codex {
public:
	Codex() {
		auto& tree = stage.tree();
		add_singletons(tree.root());
		auto& codex = *singleton<CodexSystem>(tree.root());
		tree.change_scene("objects/screen/main_screen");
		stage.prepare(1);
		tree.current_scene()->first<菜单页签>()->选择菜单页签(菜单页::图鉴);
		for (auto& category : tree.current_scene()->first<图鉴面板>()->分类格子) {
			auto entries = codex.获取分类条目(category->分类);
			for (auto& entry : entries) codex.发现条目(entry.标识);
			if (entries.size() <= longest) continue;
			longest = entries.size();
			opens_longest = category;
		}
		stage.prepare(60);
	}
	Stage stage{true};
	std::size_t longest = 0;
	Ref<Button> opens_longest;
};

// Opens the list for the first time, when its cells don't exist yet.
void opening_the_longest_list_of_the_codex(benchmark::State& state) {
	for (auto _ : state) {
		state.PauseTiming();
		auto codex = std::make_unique<Codex>();
		state.ResumeTiming();
		codex->opens_longest->press();
		codex->stage.frame();
		state.PauseTiming();
		codex.reset();
		state.ResumeTiming();
	}
}

void quiet_frame_with_an_open_codex(benchmark::State& state) {
	Codex codex;
	codex.opens_longest->press();
	codex.stage.prepare(60);
	codex.stage.run(state);
}

BENCHMARK(opening_the_longest_list_of_the_codex)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->Iterations(1);
BENCHMARK(quiet_frame_with_an_open_codex)->Unit(benchmark::kMillisecond);
const Comparison opening("opening_the_longest_list_of_the_codex/iterations:1/process_time",
                         "a_sixtieth_of_a_second/process_time", 1);
}

#include "code/save_system/battle_save_bridge.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/folder.h"
#include "tools/src/whole_run/stretch.h"

// Measures the game while the automatic player of tools/whole_run plays it. Both heroes wear and carry all that they
// can.
namespace {
// Plays a run for this many seconds of game time, then calls `then`. Returns false if the run ended earlier.
bool play_for(double seconds, std::function<void(Tree&)> then = {}) {
	Folder folder;
	Stretch stretch{.difficulty = "monster_nest_duo",
	                .seed = 3,
	                .user_folder = folder.path,
	                .miracles = 5,
	                .equipment = true,
	                .seconds = seconds,
	                .when_left = std::move(then)};
	return play(stretch)["ending"] == Value("left");
}

void five_minutes_of_a_whole_run(benchmark::State& state) {
	for (auto _ : state)
		if (!play_for(300)) state.SkipWithError("the run was over before");
}

void checkpoint_late_in_a_run(benchmark::State& state) {
	bool good = true;
	bool late = play_for(500, [&](Tree& tree) {
		auto& run = *tree.current_scene()->first<BattleSaveBridge>();
		for (auto _ : state) good = run.保存当前进度() && good;
	});
	if (!late || !good) state.SkipWithError("nothing was saved");
}

BENCHMARK(five_minutes_of_a_whole_run)->Iterations(1)->MeasureProcessCPUTime();
BENCHMARK(checkpoint_late_in_a_run)->Iterations(200)->MeasureProcessCPUTime();
constexpr auto sixtieth = "a_sixtieth_of_a_second/process_time";
const Comparison run("five_minutes_of_a_whole_run/iterations:1/process_time", sixtieth, 60);
const Comparison checkpoint("checkpoint_late_in_a_run/iterations:200/process_time", sixtieth, 0.25);
}

#include "engine/data/seal.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/folder.h"
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

// Measures the game's program from its start to its first picture, and its exit. The player is new, one processor core
// draws, and no compiled shaders are cached. Only the program's own processor time counts.
namespace {
void set_surroundings(const std::string& folder) {
	for (auto [name, value] : {std::pair{"XDG_DATA_HOME", folder.c_str()},
	                           {"SDL_VIDEODRIVER", "offscreen"},
	                           {"ALSOFT_DRIVERS", "null"},
	                           {"LIBGL_ALWAYS_SOFTWARE", "1"},
	                           {"MESA_SHADER_CACHE_DISABLE", "true"},
	                           {"LP_NUM_THREADS", "0"}})
		setenv(name, value, 1);
}

void from_the_start_to_the_first_picture(benchmark::State& state) {
	const auto program = beside_program("game");
	for (auto _ : state) {
		Folder folder;
		const pid_t game = fork();
		if (game == 0) {
			set_surroundings(folder.path);
			execl(program.c_str(), "game", "--", "--first-picture", nullptr);
			_exit(127);
		}
		int status = -1;
		rusage used{};
		if (game < 0 || wait4(game, &status, 0, &used) != game || status != 0)
			state.SkipWithError("the game did not start");
		auto seconds = [](const timeval& time) { return double(time.tv_sec) + double(time.tv_usec) * 1e-6; };
		state.SetIterationTime(seconds(used.ru_utime) + seconds(used.ru_stime));
	}
}

BENCHMARK(from_the_start_to_the_first_picture)->Iterations(1)->UseManualTime();
const Comparison start("from_the_start_to_the_first_picture/iterations:1/manual_time",
                       "a_sixtieth_of_a_second/process_time", 60);
}

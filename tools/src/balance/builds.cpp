#include "code/战斗/主角色.h"
#include "code/技能系统/core_data.h"
#include "code/技能系统/核心/core_controller.h"
#include "engine/data/resources.h"
#include "engine/system/text.h"
#include "engine/tree/packed_scene.h"
#include "tools/src/balance/tables.h"

namespace {
// The difficulty in which a hero's builds are tried.
struct Trial {
	Id hero;
	std::string difficulty;
};
const Trial trials[]{{角色标识::战士, "monster_nest"}, {角色标识::游侠, "monster_nest_duo"}};

struct Build {
	std::string name, core, id; // `id`: as tools/whole_run --build expects it
	double wins = 0;            // in percent
};

std::vector<Build> builds_of(Id hero) {
	auto data = game_data();
	auto scene = data->load<PackedScene>(Id("objects/角色/" + hero.str()))->make<主角色>();
	std::vector<Build> builds;
	for (auto& core : scene->child<CoreController>("CoreController")->角色允许核心列表) {
		builds.emplace_back(core->显示名称, core->显示名称, core->标识.str());
		for (auto& branch : core->获取合法进阶选项())
			builds.emplace_back(branch->显示标题, core->显示名称, core->标识.str() + "/" + branch->分支标识.str());
	}
	return builds;
}
}

// Prints how often the experienced player wins with each core and each of its branches. He learns the skills that
// charge the core.
void builds(const Request& request) {
	const int runs = request.runs > 0 ? request.runs : 200;
	std::puts("| difficulty | build | wins | behind the best |\n|---|---|---|---|");
	for (auto& trial : trials) {
		auto builds = builds_of(trial.hero);
		for (auto& build : builds) {
			auto played = play(runs, trial.difficulty, "experienced",
			                   formatted("--build %s --begin-with core=%s", build.id.c_str(), build.core.c_str()));
			build.wins = 100.0 * double(std::ranges::count_if(played, is_won)) / double(played.size());
		}
		std::ranges::sort(builds, std::greater(), &Build::wins);
		for (auto& build : builds)
			std::printf("| %s | %s | %.0f %% | %.0f |\n", trial.difficulty.c_str(), build.name.c_str(), build.wins,
			            builds.front().wins - build.wins);
		std::fflush(stdout);
	}
}

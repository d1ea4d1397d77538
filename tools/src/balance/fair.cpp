/*
 * Turns batches of simulated runs into one Markdown row for each pair of difficulty and player.
 * Each batch is split into won and lost runs: the won ones give times and loot, the lost ones the
 * fight that ends most of them. Measured values stand beside fixed targets, which are looked up by
 * the difficulty's id. The heading is printed once, before the first batch is played, so its
 * columns must be kept in step with the row, which is written in pieces.
 */
#include "tools/src/balance/tables.h"

namespace {
struct Target {
	double minutes, fresh, experienced; // `fresh` and `experienced`: wins in percent
};
// The novice run only has to be short and nearly always won.
const std::map<std::string, Target> targets{{"slime_king_trace", {15, 83, 100}},
                                            {"wild_dragon", {14, 55, 98}},
                                            {"monster_nest", {15, 40, 93}},
                                            {"monster_tide", {17, 32, 94}},
                                            {"goblin_settlement", {17, 15, 79}},
                                            {"monster_nest_duo", {21, 8, 65}},
                                            {"novice", {6, 98, 100}}};

struct Fight {
	std::string name;
	int losses = 0;
	bool boss = false;
};

// Counts by full path, so two fights whose paths differ only in the folder stay apart although
// they print the same name.
Fight deadliest(const Runs& lost) {
	std::map<std::string, Fight> fights;
	for (auto& run : lost) {
		const std::string path = run.get("lost_in", "?");
		auto& fight = fights[path];
		// Without a slash, rfind gives npos, and npos + 1 wraps to 0, so the whole text is kept,
		// as for "?".
		fight.name = path.substr(path.rfind('/') + 1);
		fight.losses++;
		fight.boss = fight.boss || run.get("boss", false);
	}
	// Starts at 0 losses, which tells the caller that no run was lost. On a tie, the first path in
	// the map's order stays.
	Fight most;
	for (auto& [path, fight] : fights)
		if (fight.losses > most.losses) most = fight;
	return most;
}

void print(const Request::Difficulty& difficulty, const std::string& player, const Runs& runs) {
	Runs won, lost;
	for (auto& run : runs) (is_won(run) ? won : lost).push_back(run);
	auto target = targets.find(difficulty.id);
	// A difficulty without targets shows zeros in the brackets.
	const auto wanted = target == targets.end() ? Target{} : target->second;
	std::printf("| %s | %s | %.0f %% (%.0f) | %.1f (%.0f) | %.1f | %.1f | ", difficulty.name.c_str(), player.c_str(),
	            100.0 * double(won.size()) / double(runs.size()), player == "fresh" ? wanted.fresh : wanted.experienced,
	            average(won, minutes), wanted.minutes, average(won, minutes_to_choose), average(runs, minutes));
	const auto fight = deadliest(lost);
	if (fight.losses > 0)
		std::printf("%s%s, %.0f %% of %zu", fight.name.c_str(), fight.boss ? " (boss)" : "",
		            100.0 * fight.losses / double(lost.size()), lost.size());
	// The last value divides two averages, so runs with many fights weigh more: 1 of 2 and 0 of 8
	// give 10 %, not 25 %.
	std::printf(" | %.0f | %.1f | %.0f %% |\n", average(won, [](auto& run) { return number(run, "copper"); }),
	            average(won, [](auto& run) { return number(run, "crystals"); }),
	            100 * average(runs, [](auto& run) { return number(run["energy"], "without"); }) /
	                average(runs, [](auto& run) { return number(run["energy"], "all"); }));
	// Output to a file or pipe is buffered, so a finished row would otherwise stay unseen while
	// the next batch is played.
	std::fflush(stdout);
}
}

// Prints who wins how often, how long that takes, and which fights end the lost runs. In brackets: the targets.
void fair(const Request& request) {
	const int runs = request.runs > 0 ? request.runs : 200;
	std::puts(
	    "| difficulty | player | wins | minutes of a won run | of these to choose | minutes of any run | most are "
	    "lost in | copper | crystals | fights without energy |\n|---|---|---|---|---|---|---|---|---|---|");
	for (auto& difficulty : request.difficulties)
		for (auto& player : request.players) print(difficulty, player, play(runs, difficulty.id, player));
}

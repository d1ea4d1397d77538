#include "code/shop_item/shop_item.h"
#include "engine/data/resources.h"
#include "engine/system/text.h"
#include "tools/src/balance/tables.h"
#include <future>

namespace {
constexpr int length = 120;         // runs in a career
constexpr int careers_apart = 1000; // the first seeds of two careers differ by this much

int levels_for_sale() {
	auto data = game_data();
	int levels = 0;
	for (Id path : data->paths_in("objects/永久商店")) levels += data->load<ShopItem>(path)->获取最高等级();
	return levels;
}

struct Career {
	std::map<std::string, int> won; // after how many runs each difficulty was won
	int all_bought = 0;             // after how many runs everything was bought; 0: never
	// The most runs in a row in which nothing was bought and no difficulty was won for the first time. Runs after
	// everything was bought don't count.
	int longest_wait = 0;
};

Career follow(const Runs& runs, int for_sale) {
	Career career;
	int bought = 0, last_progress = 0;
	for (int played = 1; played <= int(runs.size()); played++) {
		auto& run = runs[std::size_t(played - 1)];
		const int purchases = int(run["bought"].as_list()->size());
		const bool new_victory = is_won(run) && career.won.emplace(run.get("difficulty", ""), played).second;
		if (career.all_bought > 0) continue;
		bought += purchases;
		if (purchases > 0 || new_victory) last_progress = played;
		career.longest_wait = std::max(career.longest_wait, played - last_progress);
		if (bought == for_sale) career.all_bought = played;
	}
	return career;
}

// The median, lowest and highest count, as "12 (9 to 20)". Zeros are left out: those careers never got that far.
std::string spread(std::vector<int> counts, std::size_t careers) {
	std::erase(counts, 0);
	if (counts.empty()) return "never";
	std::ranges::sort(counts);
	auto text = formatted("%d (%d to %d)", counts[counts.size() / 2], counts.front(), counts.back());
	return counts.size() == careers ? text : text + formatted(", %zu of %zu", counts.size(), careers);
}
}

// Prints after how many runs each difficulty is won and everything is bought. `request.runs` is the number of careers
// here.
void career(const Request& request) {
	const int count = request.runs > 0 ? request.runs : 8, for_sale = levels_for_sale();
	std::printf("Runs in the middle one of %d careers (and in the quickest and the slowest)\n\n|", count);
	for (auto& player : request.players) std::printf(" | %s", player.c_str());
	std::printf(" |\n|---|");
	for (std::size_t i = 0; i < request.players.size(); i++) std::printf("---|");
	std::puts("");
	std::vector<std::vector<Career>> careers;
	for (auto& player : request.players) {
		std::vector<std::future<Runs>> played;
		for (int i = 0; i < count; i++)
			played.push_back(std::async(std::launch::async, [=] {
				return play(
				    formatted("--career %d --seeds %d --player %s", length, 1 + i * careers_apart, player.c_str()));
			}));
		auto& all = careers.emplace_back();
		for (auto& runs : played) all.push_back(follow(runs.get(), for_sale));
	}
	auto row = [&](const std::string& name, auto measure) {
		std::printf("| %s |", name.c_str());
		for (auto& all : careers) {
			std::vector<int> counts;
			for (auto& one : all) counts.push_back(measure(one));
			std::printf(" %s |", spread(counts, all.size()).c_str());
		}
		std::puts("");
	};
	for (auto& difficulty : request.difficulties) {
		if (!difficulty.in_camp) continue;
		row("until " + difficulty.name + " is won", [&](const Career& one) {
			auto won = one.won.find(difficulty.id);
			return won == one.won.end() ? 0 : won->second;
		});
	}
	row("until everything is bought", [](const Career& one) { return one.all_bought; });
	row("longest time without a purchase or a new victory", [](const Career& one) { return one.longest_wait; });
}

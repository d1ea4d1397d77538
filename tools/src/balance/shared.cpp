#include "code/物品/item_dic_登记表.h"
#include "code/物品/物品定义.h"
#include "engine/data/resources.h"
#include "tools/src/balance/tables.h"

namespace {
using Names = std::set<std::string>;

Names names(const Value& run, const char* list) {
	Names names;
	for (auto& name : *run[list].as_list()) names.insert(*name.as_text());
	return names;
}

// The names of all miracle items and equipment. Potions and things that can only be sold are left out: they don't
// change how a player plays.
Names lasting_items() {
	auto data = game_data();
	Names names;
	for (auto& row : 物品登记表())
		if (auto item = data->load<物品定义>(row.定义路径()))
			if (item->是否为奇迹物 || !item->获取装备槽位名().empty()) names.insert(item->title);
	return names;
}

// The names of all lasting items, skills and cores that the heroes had in a run. An evolved skill counts under its
// first name.
Names finds(const Value& run, const Names& lasting) {
	Names found;
	for (auto& name : names(run, "finds"))
		if (lasting.contains(name)) found.insert(name);
	for (auto& name : names(run, "skills")) found.insert(name.substr(0, name.find("·")));
	for (auto& [core, count] : *run["cores"].as_dict()) found.insert(core);
	return found;
}

// The share of things that two runs have in common, in percent; the average over all pairs of runs.
double shared(const std::vector<Names>& runs) {
	double sum = 0;
	int pairs = 0;
	for (std::size_t a = 0; a < runs.size(); a++)
		for (std::size_t b = 0; b < a; b++, pairs++) {
			const auto both = std::ranges::count_if(runs[a], [&](auto& name) { return runs[b].contains(name); });
			sum += 2.0 * double(both) / double(std::max<std::size_t>(runs[a].size() + runs[b].size(), 1));
		}
	return 100 * sum / std::max(pairs, 1);
}
}

// Prints how much two runs of one difficulty have in common.
void shared(const Request& request) {
	const int count = request.runs > 0 ? request.runs : 60;
	const Names lasting = lasting_items();
	std::puts("| difficulty | player | fights shared by two runs | finds |\n|---|---|---|---|");
	for (auto& difficulty : request.difficulties)
		for (auto& player : request.players) {
			std::vector<Names> fought, found;
			for (auto& run : play(count, difficulty.id, player)) {
				fought.push_back(names(run, "fights"));
				found.push_back(finds(run, lasting));
			}
			std::printf("| %s | %s | %.0f %% | %.0f %% |\n", difficulty.name.c_str(), player.c_str(), shared(fought),
			            shared(found));
			std::fflush(stdout);
		}
}

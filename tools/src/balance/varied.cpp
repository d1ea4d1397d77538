#include "code/技能系统/skill_data.h"
#include "code/物品/item_dic_登记表.h"
#include "code/物品/物品定义.h"
#include "engine/data/resources.h"
#include "engine/system/text.h"
#include "tools/src/balance/tables.h"

namespace {
// Each run begins with many things, so that few runs are enough to judge all things. With even more things, the things
// alone would decide who wins.
constexpr const char* beginnings[]{
    "--begin-with skill,skill,core,relic,relic,miracle,miracle,miracle,miracle",
    "--begin-with weapon,offhand,helmet,armour",
};

struct Thing {
	std::string kind, name;
	int runs = 0, wins = 0;
	double expected = 0; // the wins that an average thing of its kind and rarity would have
	double points() const { return 100 * (wins - expected) / runs; }
	double error() const { return 100 * std::sqrt(0.25 / runs); }
	bool stands_out() const { return std::abs(points()) > 15; }
};
using Things = std::map<std::pair<std::string, std::string>, Thing>; // the key is the thing's kind and name

template <class Enum> std::string text(Enum value) { return enum_names(value)[std::size_t(value)].name.str(); }

// By name: the rarity of each item, and the kind of each skill (active or passive).
std::map<std::string, std::string> ranks() {
	auto data = game_data();
	std::map<std::string, std::string> ranks;
	for (auto& row : 物品登记表())
		if (auto item = data->load<物品定义>(row.定义路径())) ranks[item->title] = text(item->稀有度等级);
	for (Id path : data->paths_in("objects/技能"))
		if (auto skill = data->load<SkillData>(path)) ranks[skill->技能名称] = text(skill->技能类型);
	return ranks;
}

// Counts for each thing how many of these runs began with it and how many of those were won. All runs have the same
// difficulty and player.
void count(const Runs& runs, std::map<std::string, std::string>& ranks, Things& things) {
	struct Begun {
		std::string kind, name;
		bool won;
	};
	std::vector<Begun> all;
	std::map<std::string, std::pair<int, int>> of_kind; // runs and wins
	for (auto& run : runs)
		for (auto& [kind, names] : *run["began_with"].as_dict())
			for (auto& one : *names.as_list()) {
				const std::string name = *one.as_text(), rank = ranks[name];
				auto& begun = all.emplace_back(kind + (rank.empty() ? "" : " " + rank), name, is_won(run));
				auto& [count, wins] = of_kind[begun.kind];
				count++;
				wins += begun.won;
			}
	for (auto& [kind, name, won] : all) {
		auto& thing = things[{kind, name}];
		thing.kind = kind;
		thing.name = name;
		thing.runs++;
		thing.wins += won;
		thing.expected += double(of_kind[kind].second) / of_kind[kind].first;
	}
}

// How often relics and miracle items have acted, by their names.
struct Acts {
	int runs = 0; // runs in which the party had the item
	double acts = 0;
	double per_run() const { return acts / runs; }
};

void count_acts(const Runs& runs, std::map<std::string, Acts>& all) {
	for (auto& run : runs) {
		for (auto& [relic, acts] : *run["relics"].as_dict()) all[relic].runs++, all[relic].acts += *acts.as_real();
		for (auto& [miracle, ways] : *run["miracles"].as_dict()) {
			all[miracle].runs++;
			for (auto& [_, acts] : *ways.as_dict()) all[miracle].acts += *acts.as_real();
		}
	}
}

void print_idle(const std::map<std::string, Acts>& all) {
	std::puts("\n| relic or miracle item that acts less than once a run | runs | acts in a run |\n|---|---|---|");
	for (auto& [name, one] : all)
		if (one.per_run() < 1) std::printf("| %s | %d | %.2f |\n", name.c_str(), one.runs, one.per_run());
}
}

// Prints how often runs that begin with each thing are won; things that stand out come first. Then prints the things
// that rarely act.
void varied(const Request& request) {
	const int runs = request.runs > 0 ? request.runs : 500;
	auto rank = ranks();
	Things things;
	std::map<std::string, Acts> acts;
	for (auto& difficulty : request.difficulties)
		for (auto& player : request.players)
			for (auto begin_with : beginnings) {
				const auto options = formatted("%s --harder %g", begin_with, request.harder);
				const auto played = play(runs, difficulty.id, player, options);
				count(played, rank, things);
				count_acts(played, acts);
			}
	std::vector<Thing> sorted;
	for (auto& [key, thing] : things) sorted.push_back(thing);
	std::ranges::sort(sorted, {}, [](auto& thing) {
		return std::tuple(thing.stands_out() ? -std::abs(thing.points()) : 0, thing.kind, thing.name);
	});
	std::puts("| kind | thing | runs | wins | points from the mean of its kind and rarity |\n|---|---|---|---|---|");
	for (auto& thing : sorted)
		std::printf("| %s | %s | %d | %.0f %% | %s%+.0f ± %.0f%s |\n", thing.kind.c_str(), thing.name.c_str(),
		            thing.runs, 100.0 * thing.wins / thing.runs, thing.stands_out() ? "**" : "", thing.points(),
		            thing.error(), thing.stands_out() ? "**" : "");
	print_idle(acts);
}

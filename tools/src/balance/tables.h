#pragma once
#include "engine/core/value.h"

class Resources;

// Which runs a table is made from.
struct Request {
	struct Difficulty {
		std::string id, name;
		bool in_camp; // the player can choose it in the camp
	};
	int runs = 0; // 0: the table's own default
	std::vector<Difficulty> difficulties;
	std::vector<std::string> players;
	double harder = 1; // only for `varied`
};

// --- The tables. Each prints itself as Markdown and has a file of its own; main.cpp lists them.
void fair(const Request& request);
void career(const Request& request);
void varied(const Request& request);
void builds(const Request& request);
void shared(const Request& request);

// --- Helpers for all tables
std::unique_ptr<Resources> game_data();
using Runs = std::vector<Value>; // each is a report of tools/whole_run

// Plays runs with these options of tools/whole_run. If a run has no ending, this program exits, since its table would
// be wrong.
Runs play(const std::string& options);
Runs play(int runs, const std::string& difficulty, const std::string& player, const std::string& options = "");

bool is_won(const Value& run);
// The average of a measure over all runs; 0 without any.
template <class Measure> double average(const Runs& runs, Measure measure) {
	double sum = 0;
	for (auto& run : runs) sum += measure(run);
	return runs.empty() ? 0 : sum / double(runs.size());
}
inline double number(const Value& run, const char* key) { return run[key].as_real().value_or(0); }
double minutes(const Value& run);           // as a person plays it: with the time for choices
double minutes_to_choose(const Value& run); // the part of these minutes that goes into choices

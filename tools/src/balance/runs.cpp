/*
 * Starts the program `whole_run` in a shell and turns its output, one JSON report per line, into
 * the values that the tables are made from. The measures below define a win and a run's length for
 * all tables.
 */
#include "engine/data/resources.h"
#include "engine/data/seal.h"
#include "engine/draw/picture.h"
#include "engine/system/json.h"
#include "engine/system/text.h"
#include "tools/src/balance/tables.h"

std::unique_ptr<Resources> game_data() {
	auto data = std::make_unique<Resources>(DataFile::of_program());
	add_pictures(*data); // without them, data that name a picture would be reported as faulty
	return data;
}

Runs play(const std::string& options) {
	// The quotes keep a path with spaces together; the options stay outside them, so that the
	// shell splits them into words.
	FILE* output = popen(("'" + beside_program("whole_run") + "' " + options).c_str(), "r");
	Runs runs;
	std::string line;
	for (int c; output && (c = std::getc(output)) != EOF;)
		if (c != '\n')
			line += char(c);
		else
			runs.push_back(parse_json(std::exchange(line, {})).value_or(Value()));
	// pclose waits for the program to end and returns its status, so it must come after all output
	// is read.
	if (!output || pclose(output) != 0 || runs.empty()) {
		std::fprintf(stderr, "A run did not come to an ending: tools/whole_run %s\n", options.c_str());
		std::exit(1);
	}
	return runs;
}

Runs play(int runs, const std::string& difficulty, const std::string& player, const std::string& options) {
	return play(formatted("--seeds 1-%d --difficulty %s --player %s %s", runs, difficulty.c_str(), player.c_str(),
	                      options.c_str()));
}

bool is_won(const Value& run) { return run["ending"] == Value("victory"); }
double minutes_to_choose(const Value& run) { return number(run, "choice_seconds") / 60; }
// 600 game seconds and 120 choice seconds give 10 + 2 = 12 minutes.
double minutes(const Value& run) { return number(run, "game_seconds") / 60 + minutes_to_choose(run); }

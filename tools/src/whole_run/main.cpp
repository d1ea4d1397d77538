/*
 * Reads the options and plays one run per seed, each in a forked child that prints its line of
 * JSON and hands its outcome back as exit status. Within such a child, a run can take several
 * stretches: each is played in a process of its own, its report is added to the run's, and the
 * next one continues while the ending is "saved". The parent keeps up to one child per hardware
 * thread, or a single one when the runs share a user folder, and turns the collected outcomes into
 * its own exit status.
 */
#include "engine/system/json.h"
#include "tools/src/whole_run/kills.h"
#include "tools/src/whole_run/playing.h"
#include <filesystem>
#include <ranges>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// Plays whole runs. See tools/whole_run.
namespace {
struct Wishes {
	Id difficulty = "slime_king_trace";
	// The seeds include both ends. For `career` and `kills`, 0 means that they weren't asked for.
	int first_seed = 1, last_seed = 1, continue_every = 0, miracles = 0, career = 0, kills = 0;
	double harder = 1;
	std::string user_folder; // empty: each run gets a new folder
	bool equipment = false, experienced = false, sounds = false;
	std::vector<std::string> builds;
	std::vector<Beginning> begin_with;
};

// An empty result makes `main` print the usage and exit with 2.
std::optional<Wishes> read(std::span<char*> arguments) {
	Wishes wishes;
	for (std::size_t i = 0; i < arguments.size(); i++) {
		std::string_view option = arguments[i];
		if (option == "--equipment" || option == "--sounds") {
			(option == "--sounds" ? wishes.sounds : wishes.equipment) = true;
			continue;
		}
		// The options below all take a value, so `i` moves on to it here; an option at the end of
		// the line without one makes the line invalid.
		if (++i == arguments.size()) return {};
		const char* value = arguments[i];
		if (option == "--difficulty")
			wishes.difficulty = Id(std::string_view(value));
		else if (option == "--seeds") {
			// "5-8" reads two numbers and gives the seeds 5 to 8; "5" reads one and gives just
			// seed 5.
			int read = std::sscanf(value, "%d-%d", &wishes.first_seed, &wishes.last_seed);
			if (read == 1) wishes.last_seed = wishes.first_seed;
			if (read < 1 || wishes.first_seed < 1) return {};
		} else if (option == "--continue-every")
			wishes.continue_every = std::atoi(value);
		else if (option == "--career")
			wishes.career = std::atoi(value);
		else if (option == "--kills")
			wishes.kills = std::atoi(value);
		else if (option == "--miracles")
			wishes.miracles = std::atoi(value);
		else if (option == "--harder") {
			wishes.harder = std::atof(value);
			// `atof` returns 0 for text that isn't a number, so this rejects such text too.
			if (wishes.harder <= 0) return {};
		} else if (option == "--player") {
			wishes.experienced = value == std::string_view("experienced");
			if (!wishes.experienced && value != std::string_view("fresh")) return {};
		} else if (option == "--build")
			wishes.builds.emplace_back(value);
		else if (option == "--begin-with") {
			for (auto part : std::views::split(std::string_view(value), ',')) {
				auto beginning = read_beginning({part.begin(), part.end()});
				if (!beginning) return {};
				wishes.begin_with.push_back(*beginning);
			}
		} else if (option == "--user")
			wishes.user_folder = value;
		else
			return {};
	}
	// Replaces the end given by --seeds: with first seed 3 and --career 4, the seeds are 3 to 6.
	if (wishes.career > 0) wishes.last_seed = wishes.first_seed + wishes.career - 1;
	return wishes;
}

// Returns the process's report; null if it crashed.
Value play_in_new_process(const Stretch& stretch) {
	Playing player(stretch);
	// The report is read before `well` waits for the process. The other way round, a child whose
	// report doesn't fit into the pipe would wait for its reader for ever.
	Value report = player.hear().value_or(Value());
	return player.well() ? report : Value();
}

// Adds numbers key by key at any depth; what `a` lacks counts as 0. {"x": 2} and {"x": 1, "y": 4}
// give {"x": 3, "y": 4}. Whatever isn't a dictionary in `b` must be an integer.
Value sum(const Value& a, const Value& b) {
	if (!b.as_dict()) return a.as_int().value_or(0) + *b.as_int();
	Value::Dict all = a.as_dict() ? *a.as_dict() : Value::Dict();
	for (auto& [key, value] : *b.as_dict()) all.set(key, sum(a[key], value));
	return all;
}

// Adds a part's report to that of the whole run. Some counts begin anew in each process and are summed up; for
// everything else the last part's value counts.
void add(Value::Dict& run, const Value::Dict& part) {
	for (auto& [key, value] : part) {
		// A later list adds only the texts that the run doesn't have yet: ["a", "b"] and then
		// ["b", "c"] give ["a", "b", "c"].
		Value::List* known = run[key].as_list();
		if (known && value.as_list()) {
			for (auto& text : *value.as_list())
				if (std::ranges::find(*known, text) == known->end()) known->push_back(text);
		} else if (key == "events" || key.ends_with("_seconds"))
			run.set(key, std::round((run[key].as_real().value_or(0) + *value.as_real()) * 1000) / 1000);
		else if (key == "accounts" || key == "relics" || key == "casts" || key == "cores" || key == "energy" ||
		         key == "miracles")
			run.set(key, sum(run[key], value));
		else
			run.set(key, value);
	}
}

std::string new_folder() {
	std::string folder = (std::filesystem::temp_directory_path() / "whole_run.XXXXXX").string();
	// `mkdtemp` writes the final name over the X's in `folder` itself. An empty string tells the
	// callers that it failed.
	return mkdtemp(folder.data()) ? folder : (std::perror("mkdtemp"), std::string());
}

// The exit status of the process that plays a run.
enum Outcome : int { ended, no_ending, career_complete };

// Plays a run from its first event to its ending, and prints its line.
Outcome play_run(const Wishes& wishes, int seed) {
	std::string folder = wishes.user_folder.empty() ? new_folder() : wishes.user_folder;
	if (folder.empty()) return no_ending;
	Stretch stretch{.difficulty = wishes.difficulty,
	                .seed = seed,
	                .user_folder = folder,
	                .events = wishes.continue_every,
	                .miracles = wishes.miracles,
	                .equipment = wishes.equipment,
	                .experienced = wishes.experienced,
	                .builds = wishes.builds,
	                .begin_with = wishes.begin_with,
	                .harder = wishes.harder,
	                .career = wishes.career > 0,
	                .sounds = wishes.sounds};
	auto clear_up = [&] {
		// Only a folder that was made for this run is removed. One that came with the wishes, as
		// in a career, is still needed by later runs.
		if (wishes.user_folder.empty()) std::filesystem::remove_all(folder);
	};
	// `play_killed` prints its own line and starts its own processes, so the loop below is not for
	// it.
	if (wishes.kills > 0) {
		const bool good = play_killed(stretch, wishes.kills);
		clear_up();
		return good ? ended : no_ending;
	}
	Value::Dict run{{"seed", seed}};
	do {
		Value part = play_in_new_process(stretch);
		if (part.as_dict()) {
			// Handed to the next stretch, and taken out of the part so that it doesn't appear in
			// the printed line.
			stretch.left_with = part["left_with"];
			part.as_dict()->erase("left_with");
		}
		// The ending "crashed" stops the loop and leads to `no_ending` below.
		add(run, part.as_dict() ? *part.as_dict() : Value::Dict{{"ending", "crashed"}});
		stretch.continues = true;
	} while (run["ending"] == Value("saved"));
	clear_up();
	std::puts(write_json(run).c_str());
	// The child leaves through `_exit`, which doesn't flush stdio; without this the line could be
	// lost.
	std::fflush(stdout);
	if (run["ending"] != Value("victory") && run["ending"] != Value("defeat")) return no_ending;
	// Even a run that was won or lost counts as failed if its "changed" list has entries.
	if (auto changed = run["changed"].as_list(); changed && !changed->empty()) return no_ending;
	return run["has_everything"] == Value(true) ? career_complete : ended;
}
}

int main(int count, char** arguments) {
	auto wishes = read(std::span(arguments, std::size_t(count)).subspan(1));
	if (!wishes) {
		std::fputs("whole_run [--difficulty ID] [--harder FACTOR] [--player fresh|experienced] [--build CORE[/BRANCH]] "
		           "[--seeds A-B] [--career N] [--equipment] [--miracles N] [--begin-with KIND[=NAME],…] "
		           "[--continue-every N] [--kills N] [--sounds] [--user DIR]\n",
		           stderr);
		return 2;
	}
	std::string career_folder;
	if (wishes->career > 0 && wishes->user_folder.empty()) {
		// Set before the first fork, so that each child inherits the same folder.
		wishes->user_folder = career_folder = new_folder();
		if (career_folder.empty()) return 1;
	}
	// Runs that share a player's files go one after the other.
	const int most = wishes->user_folder.empty() ? std::max(int(std::thread::hardware_concurrency()), 1) : 1;
	int running = 0;
	bool good = true, complete = false;
	auto wait_for_one = [&] {
		int status = 0;
		// `wait` fails when there is no process: a run could not be started.
		const bool played = wait(&status) > 0 && WIFEXITED(status);
		good = played && WEXITSTATUS(status) != no_ending && good;
		complete = played && WEXITSTATUS(status) == career_complete;
		// Counts down even when `wait` fails, or the loop at the end would never finish.
		running--;
	};
	for (int seed = wishes->first_seed; seed <= wishes->last_seed; seed++) {
		// With room for one process, this waits for the previous run, so the two checks below
		// already know its outcome.
		if (running == most) wait_for_one();
		if (wishes->career > 0 && !good) break; // a run without an ending spoils the profile for all that follow
		if (complete) break;
		// `_exit` keeps the child from going on with this loop and from removing the parent's
		// folder.
		if (fork() == 0) _exit(play_run(*wishes, seed));
		running++;
	}
	while (running > 0) wait_for_one();
	if (!career_folder.empty()) std::filesystem::remove_all(career_folder);
	return !good;
}

/*
 * Plays a session for each seed in a forked process of its own, with at most as many at once as
 * there are hardware threads. The child leaves its report as JSON in a logbook in shared memory,
 * and the parent reads it once wait() has returned that child, so a crash spoils only one seed.
 * The parent prints one line of JSON per seed, in the order in which they end, and then the
 * coverage of all seeds together.
 */
#include "engine/data/resources.h"
#include "engine/system/json.h"
#include "tools/src/bench/folder.h"
#include "tools/src/monkey/logbook.h"
#include "tools/src/monkey/session.h"
#include <csignal>
#include <sys/mman.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// Lets a monkey play for each seed. See tools/monkey.
namespace {
struct Wishes {
	int first_seed = 1, last_seed = 1;
	double minutes = 60;
	std::string profile, pictures;
	bool aloud = false;
};

std::optional<Wishes> read(std::span<char*> arguments) {
	Wishes wishes;
	for (std::size_t i = 0; i < arguments.size(); i++) {
		std::string_view option = arguments[i];
		if (option == "--aloud") {
			wishes.aloud = true;
			continue;
		}
		// Every option except --aloud takes a value, so a trailing "--minutes" yields no wishes
		// and main prints the usage.
		if (++i == arguments.size()) return {};
		const char* value = arguments[i];
		if (option == "--seeds") {
			// "3-7" fills both numbers; "5" fills only the first, so seed 5 is played alone.
			int read = std::sscanf(value, "%d-%d", &wishes.first_seed, &wishes.last_seed);
			if (read == 1) wishes.last_seed = wishes.first_seed;
			if (read < 1) return {};
		} else if (option == "--minutes")
			wishes.minutes = std::atof(value);
		else if (option == "--profile")
			wishes.profile = value;
		else if (option == "--pictures")
			wishes.pictures = value;
		else
			return {};
	}
	return wishes;
}

// A monkey in a process of its own.
class Cage {
public:
	Cage(int seed, const Wishes& wishes) : _seed(seed) {
		void* memory = mmap(nullptr, sizeof(Logbook), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
		if (memory == MAP_FAILED) throw std::runtime_error("there is no memory for a book");
		_book = static_cast<Logbook*>(memory); // new memory is all zeros, which is an empty logbook
		_book->aloud = wishes.aloud;
		if (!wishes.profile.empty() && seed % 2 == 0)
			std::filesystem::copy(wishes.profile, _folder.path, std::filesystem::copy_options::recursive);
		// The logbook has to be mapped before the fork, or the two processes would not share it.
		// The parent returns at once, while the child plays inside the constructor.
		_process = fork();
		if (_process != 0) return;
		Value report = Session(seed, seed % 2 == 0, _folder.path, wishes.pictures, *_book).play(wishes.minutes);
		std::snprintf(_book->report, sizeof _book->report, "%s", write_json(report).c_str());
		// Without this the child would return into main's loop and start cages too. It also skips
		// the destructors of everything copied from the parent.
		_exit(0);
	}
	Cage(const Cage&) = delete;
	~Cage() { munmap(_book, sizeof(Logbook)); }

	pid_t process() const { return _process; }

	// The monkey's report, or, if its process has crashed or hangs, what it did last.
	Value::Dict report(int status) const {
		// If the child ended normally but its report can't be parsed, the seed still counts as
		// crashed.
		if (status == 0)
			if (auto told = parse_json(_book->report); told && told->as_dict()) return *told->as_dict();
		Value::List before;
		for (auto& line : _book->last()) before.push_back(line);
		// Session renews an alarm before each frame, so SIGALRM ends a child that is stuck in one.
		const bool hangs = WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM;
		return {{"seed", _seed},
		        {"faults", Value::Dict{{hangs ? "hangs" : "crashed", Value::Dict{{"before", before}}}}}};
	}

private:
	int _seed;
	Folder _folder;
	Logbook* _book;
	pid_t _process;
};

// For how many seconds the monkeys saw each scene, and which scenes they never saw.
Value coverage(const std::map<std::string, std::int64_t>& seconds) {
	Value::Dict seen;
	for (auto& [scene, sum] : seconds) seen.set(scene, sum);
	Value::List never;
	for (const char* folder : {"objects/screen", "objects/组件", "objects/character", "objects/角色"})
		for (Id path : Resources(DataFile::of_program()).paths_in(folder))
			if (!seconds.contains(path.str())) never.push_back(path.str());
	return Value::Dict{{"seen", seen}, {"never", never}};
}
}

int main(int count, char** arguments) {
	auto wishes = read(std::span(arguments, std::size_t(count)).subspan(1));
	if (!wishes) {
		std::fputs("monkey [--seeds A-B] [--minutes N] [--profile DIR] [--pictures DIR] [--aloud]\n", stderr);
		return 2;
	}
	// hardware_concurrency() may return 0, and then the loop below would wait for a child before
	// starting the first.
	const std::size_t most = std::max(std::thread::hardware_concurrency(), 1u);
	std::vector<std::unique_ptr<Cage>> cages;
	std::map<std::string, std::int64_t> scenes;
	bool good = true;
	auto wait_for_one = [&] {
		int status = 0;
		const pid_t process = wait(&status);
		auto cage = std::ranges::find(cages, process, &Cage::process);
		// The report must be taken before the cage is erased, as that unmaps the logbook.
		Value::Dict report = (*cage)->report(status);
		cages.erase(cage);
		if (auto seen = report["scenes"].as_dict())
			for (auto& [scene, seconds] : *seen) scenes[scene] += *seconds.as_int();
		report.erase("scenes");
		good = good && report["faults"] == Value(Value::Dict());
		std::puts(write_json(report).c_str());
		std::fflush(stdout);
	};
	for (int seed = wishes->first_seed; seed <= wishes->last_seed; seed++) {
		if (cages.size() == most) wait_for_one();
		cages.push_back(std::make_unique<Cage>(seed, *wishes));
	}
	while (!cages.empty()) wait_for_one();
	std::puts(write_json(coverage(scenes)).c_str());
	return !good;
}

// Looks for moments in which a crash or a full disk loses a save. See tools/kill_writes.
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "engine/system/files.h"
#include "engine/system/log.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"
#include <atomic>
#include <csignal>
#include <filesystem>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
// The numbers of the last write that has begun and of the last one that has finished. The writing process and the one
// that kills and checks share this memory.
struct Progress {
	std::atomic<std::int64_t> begun, done;
};
struct Shared {
	Progress profile, run;
};

enum class Round : int { KilledAtAnyTime, KilledAtAnOperation, OperationFails };
constexpr std::array<const char*, 3> round_names{"killed at a random time", "killed before a file operation",
                                                 "a file operation failed"};

// Only the part of the game that saves, started anew as after a crash.
class Game {
public:
	explicit Game(const std::string& folder)
	    : _tree(setup(folder)), saves(_tree.root().make_child<SaveManager>("SaveManager")) {}
	Files& files() { return _tree.files(); }
	std::int64_t profile_number() const { return saves.获取长期玩家数据().圣女祈福冷却剩余秒数; }
	std::int64_t run_number() { return saves.获取本局存档摘要().checkpoint_serial; }

private:
	static TreeSetup setup(const std::string& folder) {
		TreeSetup setup;
		setup.files = std::make_unique<Files>(folder);
		return setup;
	}
	Tree _tree;

public:
	SaveManager& saves;
};

// About as large as the checkpoint of a run.
Value snapshot() {
	Value::List cells(
	    25, Value::Dict{{"item_id", "生命药水"}, {"resource_path", "objects/物品/生命药水"}, {"quantity", 3}});
	Value::List events(60, "objects/事件/史莱姆群");
	return Value::Dict{{"save_version", 4},
	                   {"event_system", Value::Dict{{"difficulty_id", "normal"}, {"sequence_paths", events}}},
	                   {"inventory", Value::Dict{{"normal_slots", cells}}},
	                   {"characters", Value::List{Value::Dict{{"character_id", "warrior_1"}, {"health", 80.5}}}}};
}

// Writes profile and checkpoint in turn, each with the next number, until it is killed or a write fails.
[[noreturn]] void write_on(const std::string& folder, Shared& shared, Round round, int operation) {
	Game game(folder);
	EventDifficultyProfileData difficulty;
	difficulty.set_path("objects/难度/普通");
	if (!game.saves.准备继续本局()) game.saves.准备开始新本局(&difficulty);
	game.saves.确认恢复完成(true);
	game.files().fault = [&](Files::Operation kind, std::string_view path) {
		if (round == Round::KilledAtAnyTime || operation-- != 0) return FileError::None;
		// An interrupted write leaves a file that contains only its beginning.
		if (kind == Files::Operation::Write) {
			std::filesystem::create_directories(std::filesystem::path(game.files().absolute(path)).parent_path());
			if (auto file = std::fopen(game.files().absolute(path).c_str(), "w")) {
				std::fputs("\xA7nformat_version\x01", file);
				std::fclose(file);
			}
		}
		if (round == Round::KilledAtAnOperation) std::raise(SIGKILL);
		return FileError::Full;
	};
	// Call after each write. `success` is what the write has reported. If the report is wrong, the process ends with
	// status 1. If the write has failed and reported that, the process ends with status 0.
	auto wrote = [&](bool success) {
		bool failed = round == Round::OperationFails && operation < 0;
		if (failed == success) _exit(1);
		if (failed) _exit(0);
	};
	while (true) {
		长期玩家数据改动 change;
		change.圣女祈福冷却剩余秒数 = ++shared.profile.begun;
		// Every second write also changes the copper, which must reach the disk immediately.
		if (*change.圣女祈福冷却剩余秒数 % 2) change.渡鸦铜币数量 = 1;
		wrote(game.saves.保存长期玩家数据(change).success);
		shared.profile.done = *change.圣女祈福冷却剩余秒数;
		shared.run.begun++;
		wrote(game.saves.写入本局检查点(snapshot()).success);
		shared.run.done++;
	}
}

// The file must contain the last write that was reported as done, or a later one that had begun.
bool kept(const char* what, const Progress& progress, std::int64_t found) {
	if (found >= progress.done && found <= progress.begun) return true;
	std::printf("The %s reads as number %lld; %lld was written, %lld begun.\n", what, (long long)found,
	            (long long)progress.done, (long long)progress.begun);
	return false;
}

bool play(const std::string& folder, Shared& shared, Random& random) {
	auto round = Round(random.whole(0, 2));
	int operation = int(random.whole(0, 15));
	auto microseconds = random.whole(0, 60'000);
	auto first = shared.profile.begun.load();
	int status = 0;
	pid_t writer = fork();
	if (writer == 0) write_on(folder, shared, round, operation);
	if (writer < 0) return std::perror("fork"), false;
	bool over = false;
	if (round == Round::KilledAtAnyTime) {
		for (; !over && shared.profile.begun == first; over = waitpid(writer, &status, WNOHANG) == writer) usleep(50);
		usleep(useconds_t(microseconds));
		if (!over) kill(writer, SIGKILL);
	}
	if (!over) waitpid(writer, &status, 0);

	Game game(folder);
	std::int64_t profile = game.profile_number(), run = game.run_number();
	bool good = kept("profile", shared.profile, profile);
	good = kept("run", shared.run, run) && good;
	if (!game.saves.取出档案提醒().empty()) good = false, std::puts("A file of the profile is damaged.");
	// After a failed operation the process exits with status 0. In all other rounds it is killed.
	if (status != (round == Round::OperationFails ? 0 : SIGKILL))
		good = false, std::printf("The writing process ended with wait status %d.\n", status);
	if (!good)
		std::printf("That was a round in which %s (operation %d, %lld µs).\n", round_names[std::size_t(round)],
		            operation, (long long)microseconds);
	for (auto [progress, found] : {std::pair(&shared.profile, profile), std::pair(&shared.run, run)})
		progress->begun = progress->done = found;
	return good;
}
}

int main(int argc, char** argv) {
	if (argc != 3 || std::string_view(argv[1]) != "--rounds") return std::fputs("kill_writes --rounds N\n", stderr), 2;
	int rounds = std::atoi(argv[2]), lost = 0;
	std::string folder = (std::filesystem::temp_directory_path() / "kill_writes.XXXXXX").string();
	if (!mkdtemp(folder.data())) return std::perror("mkdtemp"), 2;
	void* memory = mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
	if (memory == MAP_FAILED) return std::perror("mmap"), 2;
	auto& shared = *new (memory) Shared{};
	Random random;
	for (int i = 0; i < rounds; i++) {
		LogCapture expected_failures;
		lost += !play(folder, shared, random);
	}
	std::printf("%d rounds, %d with a loss; %lld profiles and %lld checkpoints written\n", rounds, lost,
	            (long long)shared.profile.done, (long long)shared.run.done);
	if (lost == 0)
		std::filesystem::remove_all(folder);
	else
		std::printf("The files are in %s.\n", folder.c_str());
	return lost > 0 || rounds <= 0;
}

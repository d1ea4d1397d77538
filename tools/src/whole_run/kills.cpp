#include "tools/src/whole_run/kills.h"
#include "code/save_system/save_manager.h"
#include "engine/system/files.h"
#include "engine/system/json.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"
#include "tools/src/whole_run/playing.h"
#include "tools/src/whole_run/witness.h"

namespace {
// A place where the playing process may be killed. Before that, the player may come to this place up to `passed` times
// unharmed.
struct Place {
	const char* name;
	int passed;
};
constexpr Place on_the_way[] = {{"beginning", 0}, {"way", 6},        {"fight", 3},   {"station", 2},
                                {"panel", 10},    {"checkpoint", 6}, {"profile", 12}};
constexpr Place in_the_end[] = {{"payment", 0}, {"ending", 0}, {"camp", 0}};

bool contains(const Value& list, const Value& one) {
	return list.as_list() && std::ranges::find(*list.as_list(), one) != list.as_list()->end();
}

class KilledRun {
public:
	KilledRun(Stretch stretch, int kills) : _stretch(std::move(stretch)), _random(std::uint64_t(_stretch.seed)) {
		_stretch.witnessed = true;
		for (_left = kills; !_over && _lost.empty();) {
			play();
			look();
		}
	}
	Value::Dict report() const {
		return {{"seed", _first_seed}, {"difficulty", _stretch.difficulty}, {"endings", _endings},
		        {"kills", _kills},     {"checkpoints", _checkpoints},       {"warnings", _warnings},
		        {"lost", _lost}};
	}
	bool good() const { return _lost.empty(); }

private:
	// Plays until the process is killed or ends by itself.
	void play() {
		const Place place = _left > 1 ? _random.one_of(on_the_way) : _random.one_of(in_the_end);
		const auto delay = std::chrono::microseconds(std::int64_t(10 * std::pow(10'000, _random.real())));
		auto passed = _random.whole(0, place.passed);
		auto end = Playing::Time::max();
		Playing player(_stretch);
		Value said;
		auto hear = [&](Playing::Time until) {
			auto next = player.hear(until);
			if (next) note(said = std::move(*next));
			return next.has_value();
		};
		while (hear(end))
			if (_left > 0 && end == Playing::Time::max() && said["at"] == Value(place.name) && passed-- == 0)
				end = Playing::Time::clock::now() + delay;
		if (end != Playing::Time::max()) player.kill();
		while (hear(Playing::Time::max())) {
		}
		if (player.well()) return finish(said);
		if (end == Playing::Time::max()) return lose("It crashed.");
		_left--;
		auto& count = _kills[_at];
		count = count.as_int().value_or(0) + 1;
	}

	void note(const Value& said) {
		if (auto at = said["at"].as_text()) _at = *at;
		// Any message after a write shows that the write has finished.
		if (!_next.is_null()) {
			_saved = std::exchange(_next, {});
			_kept = _last["profile"];
			_checkpoints++;
		}
		if (said["run"].is_null()) return;
		if (said["run"] != _last["run"]) {
			_before = said["profile"];
			_saved = {};
		}
		_last = said;
		_next = said["state"];
	}

	void finish(const Value& report) {
		_endings.push_back(report["ending"]);
		if (auto texts = report["warnings"].as_list()) _warnings.insert(_warnings.end(), texts->begin(), texts->end());
		if (report["ending"] != Value("victory") && report["ending"] != Value("defeat"))
			lose(write_json(report["ending"]) + ": " + write_json(report["stood"]));
	}

	// Looks at the files as a new process would find them.
	void look() {
		TreeSetup setup;
		setup.files = std::make_unique<Files>(_stretch.user_folder);
		Tree tree(std::move(setup));
		auto& saves = tree.root().make_child<SaveManager>("SaveManager");
		if (auto damage = saves.取出档案提醒(); !damage.empty()) lose(damage);
		_stretch.continues = saves.准备继续本局().success;
		const Value run = _stretch.continues ? saves.获取待恢复快照() : Value();
		const Value profile = profile_of(saves);
		const bool paid = contains(profile["paid_runs"], _last["run"]);
		if (!_last.is_null()) {
			check_run(paid, run);
			check_profile(paid, profile, write_json(run));
		}
		_saved = run;
		_next = {};
		_over = paid && _left == 0;
		if (paid) _stretch.seed += 10'000; // for the next run, if there is one
		// A run that was killed before its first checkpoint is gone. The next one may get the same id, but begins with
		// another profile.
		if (paid || !_stretch.continues) _last = _kept = {};
	}

	void check_run(bool paid, const Value& found) {
		if (paid && !found.is_null()) lose("The run was paid and can be continued.");
		if (paid || (!_next.is_null() && found == _next)) return;
		for (auto& changed : differences(_saved, found)) lose("The run is another one: " + changed);
	}

	void check_profile(bool paid, const Value& found, std::string_view run) {
		auto number = [](const Value& of, const char* key) { return of[key].as_int().value_or(0); };
		for (auto currency : {"copper", "crystals"}) {
			auto due = number(_before, currency) + (paid ? number(_last, currency) : 0);
			if (number(found, currency) != due)
				lose(std::string(currency) + ": " + std::to_string(number(found, currency)) + " instead of " +
				     std::to_string(due));
		}
		const bool won = paid && _last.get("won", false);
		auto wins = number(found, "wins") - number(_before, "wins");
		if (wins != won) lose("wins: " + std::to_string(wins) + " more for one run");
		if (won && !contains(found["won_difficulties"], _last["difficulty"])) lose("The victory opens nothing.");
		if (_kept.is_null()) return;
		for (auto& entry : *_kept["codex"].as_list()) {
			// Who continues the run discovers again what he carries.
			const auto id = write_json(entry.as_text()->substr(entry.as_text()->find(':') + 1));
			if (!contains(found["codex"], entry) && run.find(id) == run.npos)
				lose("The codex lacks " + write_json(entry));
		}
		for (auto& [task, count] : *_kept["tasks"]["progress"].as_dict()) {
			auto due = std::max(*count.as_int(), std::int64_t(won && task == "clear"));
			if (*found["tasks"]["progress"][task].as_int() < due) lose("The daily task lacks progress: " + task);
		}
	}

	void lose(std::string what) { _lost.push_back(std::move(what)); }

	Stretch _stretch;
	const std::int64_t _first_seed = _stretch.seed;
	Random _random;
	int _left = 0, _checkpoints = 0;
	bool _over = false;
	std::string _at;     // where the player is
	Value _last;         // the last message about the run; such messages come just before a write
	Value _before;       // the profile when the run began
	Value _kept;         // the profile at the run's last checkpoint
	Value _saved, _next; // the run's last checkpoint, and the one that is being written
	Value::Dict _kills;  // how many kills came at each place
	Value::List _endings, _warnings, _lost;
};
}

bool play_killed(Stretch stretch, int kills) {
	KilledRun run(std::move(stretch), kills);
	std::puts(write_json(run.report()).c_str());
	std::fflush(stdout);
	return run.good();
}

#include "code/save_system/battle_save_bridge.h"
#include "code/singletons.h"
#include "code/前台/end_screen.h"
#include "code/核心/game.h"
#include "engine/system/counters.h"
#include "engine/system/random.h"
#include "engine/system/text.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"
#include "tools/src/whole_run/automatic_camper.h"
#include "tools/src/whole_run/automatic_player.h"
#include "tools/src/whole_run/taste.h"
#include <malloc.h>

// Measures the ways between camp and battle, and how much memory a long career uses. The loading page and the ending
// cost almost nothing here: few frames are drawn, and nothing waits for real time to pass.
namespace {
class Career {
public:
	Career() {
		_tree.random().seed(1);
		add_singletons(_tree.root());
		_tree.root().make_child<FreshTaste>("Taste");
		_camper = &_tree.root().make_child<AutomaticCamper>("AutomaticCamper");
		_tree.change_scene(EndScreen::DEFAULT_MAIN_SCENE_PATH);
		go_home();
	}
	// In the camp, the player buys what he can and starts the first difficulty that he has not won.
	void set_out() {
		_camper->take_gifts();
		go_home();
		_camper->buy();
		_camper->set_out();
		play_until([this] { return _tree.current_scene() && _tree.current_scene()->first<BattleSaveBridge>(); });
	}
	void go_home() {
		play_until([this] { return _camper->at_home(); });
	}
	void play_by_himself() { _tree.root().make_child<AutomaticPlayer>("AutomaticPlayer"); }
	void lose() { singleton<Game>(_tree.root())->尝试请求进入结局(结局状态::死亡); }
	double game_time() const { return _stage.tree().game_time(); }

private:
	// Runs frames until `there` is true, and draws only few of them. Then runs and draws the first frames of the new
	// scene.
	template <class Condition> void play_until(Condition there) {
		constexpr int between_looks = 600;
		for (int i = 1; !there(); i++) {
			_stage.look(i % between_looks == 0);
			_stage.frame();
		}
		_stage.look(true);
		for (int i = 0; i < 4; i++) _stage.frame();
	}

	mutable Stage _stage{true};
	Tree& _tree = _stage.tree();
	AutomaticCamper* _camper = nullptr;
};

void from_the_camp_into_the_battle(benchmark::State& state) {
	Career career;
	for (auto _ : state) career.set_out();
}

void from_the_battle_into_the_camp(benchmark::State& state) {
	Career career;
	career.set_out();
	career.lose();
	for (auto _ : state) career.go_home();
}

void memory_after_an_hour(benchmark::State& state) {
	constexpr double hour = 3600, most = 1.1;
	struct Memory {
		double held = double(Counters::held_memory()) / (1 << 20), used = double(mallinfo2().uordblks) / (1 << 20);
	};
	std::optional<Memory> first;
	int runs = 0;
	for (auto _ : state) {
		Career career;
		career.play_by_himself();
		for (; career.game_time() < hour; runs++) {
			career.set_out();
			career.go_home();
			if (!first) first.emplace();
		}
		const Memory last;
		state.SetLabel(formatted("%d runs, %.0f to %.0f MB, of which %.0f to %.0f in use", runs, first->held, last.held,
		                         first->used, last.used));
		if (last.held > first->held * most) state.SkipWithError("it grows");
	}
}

BENCHMARK(from_the_camp_into_the_battle)->Iterations(1)->MeasureProcessCPUTime();
BENCHMARK(from_the_battle_into_the_camp)->Iterations(1)->MeasureProcessCPUTime();
BENCHMARK(memory_after_an_hour)->Iterations(1)->MeasureProcessCPUTime();
constexpr auto sixtieth = "a_sixtieth_of_a_second/process_time";
const Comparison out("from_the_camp_into_the_battle/iterations:1/process_time", sixtieth, 30);
const Comparison home("from_the_battle_into_the_camp/iterations:1/process_time", sixtieth, 30);
const OnlyByName hour("memory_after_an_hour/iterations:1/process_time");
}

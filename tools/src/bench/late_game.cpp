#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "engine/system/random.h"
#include "engine/system/text.h"
#include "objects/screen/后期性能模拟场景.h"
#include "objects/screen/性能采样.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"
#include <time.h>

// The same fight as in the last phase of 后期基准测试: both heroes with all that they can have against eight enemies
// who don't die. A frame lasts 1/60 s. In 99 of 100 frames, the logic may take at most a sixteenth of this time, since
// a phone also has to draw. Logic and drawing by the software renderer may together take at most half of a frame's
// time.
namespace {
class LateFight {
public:
	explicit LateFight(bool painted) : _stage(painted ? Stage(true) : Stage(std::make_unique<Blind>())) {
		_tree.random().seed(1);
		add_singletons(_tree.root());
		_tree.change_scene("objects/screen/后期性能模拟场景");
		_tree.frame(0);
		auto& simulation = *_tree.current_scene()->first<后期性能模拟场景>();
		simulation.child("基准测试")->free_now(); // this node would start the first phase
		simulation.取消冷却上限();
		simulation.生成并配置游侠();
		simulation.配置战士满配();
		simulation.配置游侠满配();
		simulation.应用满槽奇迹物();
		singleton<Event_system>(_tree.root())->调试启动事件(simulation.后期怪物军团);
		_stage.prepare(20 * 60);
	}
	// Runs a frame and returns the processor time that this thread needed, in seconds.
	double frame() {
		const double start = used();
		_stage.frame();
		return used() - start;
	}

	bool goes_on() const {
		auto is_hit = [](战斗者* enemy) { return enemy->属性节点->血量 < enemy->属性节点->最大血量; };
		auto enemies = 在场敌人(_tree).列表();
		return enemies.size() == 8 && std::ranges::all_of(enemies, is_hit) && _tree.group_size("主角色") == 2;
	}

private:
	struct Blind : Renderer {
		void draw(Tree&) override {}
	};
	static double used() {
		timespec time;
		clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
		return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
	}

	Stage _stage;
	Tree& _tree = _stage.tree();
};

template <bool painted> void late_fight(benchmark::State& state) {
	static LateFight fight(painted);
	std::vector<double> seconds(painted ? 300 : 1000);
	for (auto _ : state) {
		std::ranges::generate(seconds, [] { return fight.frame(); });
		state.SetIterationTime(统计::百分位(seconds, 0.99));
	}
	if (!fight.goes_on()) state.SkipWithError("nobody fights");
	state.SetLabel(formatted("mean %.2f, most %.2f ms", 统计::平均(seconds) * 1e3, 统计::最大(seconds) * 1e3));
}

constexpr auto logic = "99 of 100 frames of the late fight", drawn = "99 of 100 drawn frames of the late fight";
BENCHMARK(late_fight<false>)->Name(logic)->Iterations(1)->UseManualTime();
BENCHMARK(late_fight<true>)->Name(drawn)->Iterations(1)->UseManualTime();
Comparison late(const char* name, double target) {
	return {std::string(name) + "/iterations:1/manual_time", "a_sixtieth_of_a_second/process_time", target};
}
const Comparison late_logic = late(logic, 1.0 / 16), late_drawn = late(drawn, 0.5);
}

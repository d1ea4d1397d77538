#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/vfx_spawner.h"
#include "engine/tree/packed_scene.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// What is to be seen of the warrior's strikes. It allocates when it appears, and then no more.
namespace {
constexpr Id strikes[] = {"objects/技能/表现/断首突进", "objects/技能/表现/旋风斩", "objects/技能/表现/破甲重击",
                          "objects/技能/表现/裂地斩", "objects/技能/表现/飓风横扫"};

class Meadow {
public:
	explicit Meadow(bool painted) : stage(painted) {
		hero.set_position({20, 400});
		hero.set_scale({3, 3});
		hero.set_branch_enabled(false);
	}
	void show(std::span<const Id> what, bool second = false) {
		SkillContext context(&hero, {}, nullptr);
		context.hit_position.x += 200;
		context.effect_data.second_strike = second;
		for (Id path : what) spawner.spawn_vfx(*tree.resources().load<SkillVfxData>(path), context);
	}
	Stage stage;
	Tree& tree = stage.tree();
	VfxSpawner& spawner = tree.root().make_child<VfxSpawner>("VfxSpawner");
	主角色& hero = tree.root().add(tree.resources().load<PackedScene>("objects/角色/warrior_1")->make<主角色>());
};

void frames_of_five_strikes(benchmark::State& state) {
	Meadow meadow(false);
	std::uint64_t allocated = 0;
	auto live = [&] {
		meadow.show(strikes);
		auto before = allocations();
		for (int i = 0; i < 20; i++) meadow.stage.frame();
		allocated += allocations() - before;
		meadow.tree.step(3);
	};
	for (int i = 0; i < 3; i++) live();
	allocated = 0;
	for (auto _ : state) live();
	state.counters["allocations"] = double(allocated);
}

// The largest one, wide open, beside an empty meadow.
void drawn(benchmark::State& state, std::span<const Id> what) {
	Meadow meadow(true);
	meadow.show(what, true);
	meadow.tree.step(1);
	meadow.tree.set_speed(0);
	meadow.stage.run(state);
}

BENCHMARK(frames_of_five_strikes);
BENCHMARK_CAPTURE(drawn, , {})->Name("meadow")->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(drawn, , std::span(strikes).subspan(3, 1))->Name("meadow with a crack")->MeasureProcessCPUTime();
const Comparison crack("meadow with a crack/process_time", "a_sixtieth_of_a_second/process_time", 0.1);
}

#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/vfx_spawner.h"
#include "engine/tree/packed_scene.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// The largest picture that a skill draws: a crack in the ground, wide open. It is compared with an empty meadow.
namespace {
void meadow(benchmark::State& state, bool cracked) {
	Stage stage(true);
	Tree& tree = stage.tree();
	auto& hero = tree.root().add(tree.resources().load<PackedScene>("objects/角色/warrior_1")->make<主角色>());
	hero.set_position({0, 400});
	hero.set_visible(false);
	SkillContext context(&hero, {}, nullptr);
	context.effect_data.second_strike = true;
	if (cracked) VfxSpawner().spawn_vfx(*tree.resources().load<SkillVfxData>("objects/技能/表现/裂地斩"), context);
	tree.step(1);
	tree.set_speed(0);
	stage.run(state);
}

BENCHMARK_CAPTURE(meadow, , false)->Name("meadow")->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(meadow, , true)->Name("meadow with a crack")->MeasureProcessCPUTime();
const Comparison crack("meadow with a crack/process_time", "a_sixtieth_of_a_second/process_time", 0.1);
}

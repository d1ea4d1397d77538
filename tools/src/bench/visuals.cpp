/*
 * Times painted frames while the effects found in one data folder are shown on a hero. Each
 * iteration replaces the effects with the clock stopped, then plays fifteen frames with it
 * running.
 */
#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/vfx_spawner.h"
#include "code/特效/核心特效.h"
#include "engine/tree/packed_scene.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// All effects of skills and cores at once. They are spawned again and again, but only their drawing is measured.
namespace {
constexpr int frames = 15;

void visuals_of_skills(benchmark::State& state) {
	Stage stage(true);
	Tree& tree = stage.tree();
	auto& hero = tree.root().add(tree.resources().load<PackedScene>("objects/角色/warrior_1")->make<主角色>());
	hero.set_position({180, 400});
	hero.set_scale({3, 3});
	战斗者* target = &hero;
	// The hero is his own target. The context gets the address of the local `target`, which
	// therefore has to outlive it.
	SkillContext cast(&hero, {&target, 1}, nullptr);
	cast.effect_data.tactical_dodge = cast.effect_data.rush_to_target = cast.effect_data.hunt_core_rush = {
	    .start_position = {180, 400}, .end_position = {300, 400}, .direction = {1, 0}, .phase = "counter"};
	VfxSpawner spawner;
	std::vector<Ref<Node2D>> shown;
	auto spawn = [&] {
		// Visuals that are already gone give null here and are passed over; lasting ones are ended
		// explicitly, or they would pile up.
		for (auto& visual : shown)
			if (auto lasting = dynamic_cast<核心特效*>(visual.alive())) lasting->结束核心特效();
		shown.clear();
		for (Id path : tree.resources().paths_in("objects/技能/表现/"))
			shown.emplace_back(spawner.spawn_vfx(*tree.resources().load<SkillVfxData>(path), cast));
		stage.frame();
	};
	auto play = [&] {
		for (int i = 0; i < frames; i++) stage.frame();
	};
	// Three full rounds warm up before anything is counted.
	for (int i = 0; i < 3; i++) spawn(), play();
	std::size_t allocated = 0;
	for (auto _ : state) {
		state.PauseTiming();
		spawn();
		// Counting starts after spawn(), so its allocations are left out, like its time.
		auto before = allocations();
		state.ResumeTiming();
		play();
		allocated += allocations() - before;
	}
	state.counters["allocations"] = double(allocated);
}
BENCHMARK(visuals_of_skills)->Unit(benchmark::kMicrosecond);
}

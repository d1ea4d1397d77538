#include "code/战斗/basic_move_node.h"
#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "engine/physics/layers.h"
#include "engine/tree/packed_scene.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

namespace {
// The steps of a warrior who owns these skills and casts none.
void steps(benchmark::State& state, std::initializer_list<const char*> skills) {
	Stage stage(false);
	Tree& tree = stage.tree();
	auto& floor = tree.root().make_child<StaticBody>("floor");
	floor.set_layer(layers::World);
	floor.make_child<Shape>("Shape").set_size({1000, 100});
	floor.set_position({0, 50});
	auto& hero = static_cast<主角色&>(tree.root().add(make_scene(tree, "objects/角色/warrior_1")));
	hero.set_scale({3, 3});
	hero.set_visible(false); // drawing takes no part in what is measured
	hero.移动节点->移动速度 = 0;
	for (auto name : skills)
		hero.child<SkillCaster>("SkillCaster")
		    ->添加技能(tree.resources().load<SkillData>(Id("objects/技能/战士/" + std::string(name))));
	tree.step(1);
	auto before = allocations();
	for (auto _ : state) tree.frame(Tree::most_fixed_steps * Tree::fixed_step);
	state.counters["allocations"] = double(allocations() - before);
}
void hero_steps_with_two_skills_and_three_passives(benchmark::State& state) {
	steps(state, {"裂地斩", "战吼", "生命源泉", "敏捷身手", "坚甲训练"});
}
void hero_steps_without_skills(benchmark::State& state) { steps(state, {}); }
BENCHMARK(hero_steps_with_two_skills_and_three_passives);
BENCHMARK(hero_steps_without_skills);
const Comparison skills("hero_steps_with_two_skills_and_three_passives", "hero_steps_without_skills", 1.5);
}

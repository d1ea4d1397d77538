#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/核心/core_controller.h"
#include "engine/data/resources.h"
#include "engine/draw/picture.h"
#include "engine/physics/body.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "tests/partners.h"
#include "tools/src/bench/bench.h"

// Fixed steps of a hero on his way, who has learnt as much as he can, or whose core is charging, and who casts nothing.
namespace {
constexpr int steps = Tree::most_fixed_steps; // in one frame, so that the frame itself hardly counts
constexpr Id two_active_and_three_passive[] = {"objects/技能/战士/裂地斩", "objects/技能/战士/绝地反击",
                                               "objects/技能/战士/狂战术", "objects/技能/战士/生命源泉",
                                               "objects/技能/战士/坚甲训练"};

// He is in a fight, as far as his core knows.
struct Fight : Node, 安静进程 {};

void walk(benchmark::State& state, std::span<const Id> skills, Id core = {}) {
	TreeSetup setup;
	setup.resources = std::make_shared<Resources>(DataFile::of_program());
	add_pictures(*setup.resources);
	Tree tree(std::move(setup));
	auto& fight = tree.root().add(std::make_unique<Fight>());
	auto& field = tree.root().make_child<Node2D>("field");
	field.set_visible(false); // drawing takes no part in what is measured
	field.make_child<StaticBody>("floor").make_child<Shape>("Shape").set_size({1e7, 100});
	auto& hero = field.add(tree.resources().load<PackedScene>("objects/角色/warrior_1")->make<主角色>());
	hero.set_position({0, -50.05});
	hero.set_scale({3, 3});
	for (Id path : skills) hero.child<SkillCaster>("SkillCaster")->添加技能(tree.resources().load<SkillData>(path));
	hero.child<CoreController>("CoreController")->调试配置核心(tree.resources().load<CoreData>(core), 1, 50);
	fight.事件开始(EncounterEventResource());
	tree.step(1);
	auto before = allocations();
	for (auto _ : state) tree.frame(steps * Tree::fixed_step);
	state.counters["allocations"] = double(allocations() - before);
}

BENCHMARK_CAPTURE(walk, , {})->Name("eight steps of a hero without skills");
BENCHMARK_CAPTURE(walk, , two_active_and_three_passive)->Name("eight steps of a hero with five skills");
BENCHMARK_CAPTURE(walk, , {}, "objects/技能/核心/猎杀核心")->Name("eight steps of a hero with a charging core");
const Comparison skills("eight steps of a hero with five skills", "eight steps of a hero without skills", 1.5);
const Comparison core("eight steps of a hero with a charging core", "eight steps of a hero without skills", 1.2);
}

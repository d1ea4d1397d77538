#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/核心/core_controller.h"
#include "engine/physics/body.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/技能板.h"
#include "objects/组件/战斗/技能面板.h"
#include "tests/partners.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

namespace {
constexpr Id two_active_and_three_passive[] = {"objects/技能/战士/裂地斩", "objects/技能/战士/绝地反击",
                                               "objects/技能/战士/狂战术", "objects/技能/战士/生命源泉",
                                               "objects/技能/战士/坚甲训练"};

// A hero who walks and meets nobody. His core charges as in a fight, because a fight event has begun.
struct Walk {
	explicit Walk(std::span<const Id> skills, Id core = {}) : tree(setup()) {
		auto& fight = tree.root().make_child<交战进程>("进程");
		auto& field = tree.root().make_child<Node2D>("field");
		field.set_visible(false); // so that drawing isn't measured
		field.make_child<StaticBody>("floor").make_child<Shape>("Shape").set_size({1e7, 100});
		auto& hero = field.add(tree.resources().load<PackedScene>("objects/角色/warrior_1")->make<主角色>());
		hero.set_position({0, -50.05});
		hero.set_scale({3, 3});
		caster = hero.child<SkillCaster>("SkillCaster");
		for (Id path : skills) caster->添加技能(tree.resources().load<SkillData>(path));
		hero.child<CoreController>("CoreController")->调试配置核心(tree.resources().load<CoreData>(core), 1, 50);
		fight.事件开始(EncounterEventResource());
		tree.step(1);
	}
	static TreeSetup setup() {
		TreeSetup setup;
		setup.resources = game_data();
		return setup;
	}
	Tree tree;
	SkillCaster* caster;
};

// Fixed steps of a hero who casts nothing, but has learnt as much as he can, or has a core that is charging.
void walk(benchmark::State& state, std::span<const Id> skills, Id core = {}) {
	constexpr int steps = Tree::most_fixed_steps; // in each frame; with so many, the frame's own cost hardly counts
	Walk walk(skills, core);
	auto before = allocations();
	for (auto _ : state) walk.tree.frame(steps * Tree::fixed_step);
	state.counters["allocations"] = double(allocations() - before);
}

// Measures a frame with the boards of two active skills. If `cool_down` is 0, the skills are ready, and the boards
// check whether the hero can pay for them. Otherwise the boards show how the skills cool down. Only changing a label
// may allocate.
void frame_of_boards(benchmark::State& state, double cool_down) {
	// Passives are left out, since their boards change now and then.
	Walk walk(std::span(two_active_and_three_passive).first(2));
	walk.caster->获取装备组件()->设置装备资源(
	    "圣遗物", walk.tree.resources().load<EquipmentResource>("objects/装备/item/圣遗物/沸血指环_equip_item"));
	auto& panel =
	    walk.tree.root().make_child<Layer>("界面").add(make_scene<技能面板>(walk.tree, "objects/组件/技能面板"));
	auto& label = *panel.first<技能板>()->名称文本;
	for (int slot : {0, 1}) walk.caster->设置技能冷却(slot, cool_down);
	walk.tree.step(1);
	std::uint64_t allocated = 0;
	for (auto _ : state) {
		const std::string text = label.text();
		auto before = allocations();
		walk.tree.frame(Tree::fixed_step);
		if (label.text() == text) allocated += allocations() - before;
	}
	state.counters["allocations"] = double(allocated);
}

BENCHMARK_CAPTURE(frame_of_boards, , 1e6)->Name("frame of cooling boards");
BENCHMARK_CAPTURE(frame_of_boards, , 0)->Name("frame of ready boards");
BENCHMARK_CAPTURE(walk, , {})->Name("eight steps of a hero without skills");
BENCHMARK_CAPTURE(walk, , two_active_and_three_passive)->Name("eight steps of a hero with five skills");
BENCHMARK_CAPTURE(walk, , {}, "objects/技能/核心/猎杀核心")->Name("eight steps of a hero with a charging core");
const Comparison skills("eight steps of a hero with five skills", "eight steps of a hero without skills", 1.5);
const Comparison core("eight steps of a hero with a charging core", "eight steps of a hero without skills", 1.2);
}

#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "engine/tree/packed_scene.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// What a whole fight costs apart from drawing: both heroes against enemies with every kind of weapon. Nobody dies.
namespace {
constexpr double health = 1e9;
constexpr Id enemies[] = {"哥布林",     "骷髅",     "哥布林盗贼",   "骑士守卫", "哥布林_锁子全甲_黑铁剑",
                          "哥布林长老", "死灵法师", "哥布林_弓箭手"};

void step_with_two_heroes_and_eight_armed_enemies(benchmark::State& state) {
	Stage stage(false);
	Tree& tree = stage.tree();
	add_singletons(tree.root());
	singleton<Event_system>(tree.root())->自动开始事件序列 = false;
	tree.change_scene("试验/战斗/英雄");
	tree.step(0.1);
	auto& field = dynamic_cast<CanvasNode&>(*tree.current_scene());
	field.set_visible(false);
	double x = 400;
	for (Id kind : enemies) {
		auto enemy = make_scene<Node2D>(tree, Id("objects/character/" + kind.str()));
		enemy->set_position({x += 60, 446});
		enemy->set_scale({3, 3});
		field.add(std::move(enemy));
	}
	for (Id group : {Id("主角色"), Id("敌人")})
		for (Node* fighter : tree.group(group)) {
			auto& stats = *static_cast<战斗者*>(fighter)->属性节点;
			stats.最大血量 = stats.血量 = health;
		}
	tree.step(10);
	for (auto _ : state) tree.frame(Tree::fixed_step);
	for (Id group : {Id("主角色"), Id("敌人")})
		if (std::ranges::all_of(tree.group(group),
		                        [](Node* one) { return one->child<Stats>("Stats")->血量 == health; }))
			state.SkipWithError("nobody was hit");
}

BENCHMARK(step_with_two_heroes_and_eight_armed_enemies)->MeasureProcessCPUTime();
const Comparison fight("step_with_two_heroes_and_eight_armed_enemies/process_time",
                       "a_sixtieth_of_a_second/process_time", 0.01);
}

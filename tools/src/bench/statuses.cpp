/*
 * Times frames of a tree in which a hundred fighters carry long-lasting statuses and a listener
 * reads every reported list. The statuses are built in code and need no data files.
 */
#include "code/战斗/stats.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/效果/status_stat_modifier_effect_data.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/bench.h"

namespace {
// A hundred fighters with three statuses each. Every change of a status is reported, as to a health bar.
void frame_with_300_statuses(benchmark::State& state) {
	Tree tree;
	for (int i = 0; i < 100; i++) {
		auto& fighter = tree.root().make_child<Node2D>("fighter");
		fighter.make_child<Stats>("Stats");
		auto& statuses = fighter.make_child<StatusController>("StatusController");
		double shown = 0;
		// `shown` is captured by value, so each listener keeps its own sum after the loop body
		// ends; `mutable` lets it add to that copy.
		statuses.状态列表变化.connect(fighter, [shown](const std::vector<状态快照>& list) mutable {
			for (auto& status : list) shown += status.remaining;
			benchmark::DoNotOptimize(shown);
		});
		for (Id id : {Id("a"), Id("b"), Id("c")}) {
			auto data = make_resource<StatusData>();
			data.edit().状态标识 = id;
			data.edit().效果列表 = {make_resource<StatusStatModifierEffectData>()};
			// With 1e9 seconds to last, no status ends while frames are measured.
			statuses.添加状态(data, 1e9);
		}
	}
	tree.step(0.2);
	auto before = allocations();
	for (auto _ : state) tree.frame(Tree::fixed_step);
	state.counters["allocations"] = double(allocations() - before);
}
BENCHMARK(frame_with_300_statuses);
}

/*
 * Times the target choice of a ranged weapon on its own, outside any frame. The ranger and her
 * enemies are built by hand, and a short step lets physics find who is in range before the choice
 * is repeated.
 */
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/武器/基础远程武器节点.h"
#include "code/武器/武器.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/bench.h"

namespace {
// Measures how long the ranger takes to choose a target. She first looks for archers and mages, so no other
// fighter takes longer.
void target_among_50_enemies(benchmark::State& state) {
	Tree tree;
	auto ranger = std::make_unique<主角色>();
	ranger->存档角色标识 = 角色标识::游侠;
	auto& range = ranger->make_child<Area>("远程攻击范围");
	range.make_child<Shape>("shape").set_size({1000, 1000});
	range.set_mask(layers::EnemyHurtBoxes);
	auto& bow = ranger->make_child<武器>("bow").make_child<基础远程武器节点>("component");
	tree.root().add(std::move(ranger));
	for (int i = 0; i < 50; i++) {
		auto enemy = std::make_unique<战斗者>();
		enemy->join_group("敌人");
		enemy->make_child<Stats>("Stats");
		auto& hurt_box = enemy->make_child<HurtBox>("HurtBox");
		hurt_box.set_layer(layers::EnemyHurtBoxes);
		hurt_box.make_child<Shape>("shape");
		// The enemies stand from x = 0 to 245, inside the range, which reaches 500 to each side of
		// the ranger.
		enemy->set_position({i * 5.0, 0});
		tree.root().add(std::move(enemy));
	}
	tree.step(0.1);
	// Without a target the loop would time a fruitless search, so the benchmark is skipped
	// instead.
	if (!bow._pick_attack_target()) return state.SkipWithError("nobody found");
	auto before = allocations();
	for (auto _ : state) benchmark::DoNotOptimize(bow._pick_attack_target());
	state.counters["allocations"] = double(allocations() - before);
}
BENCHMARK(target_among_50_enemies);
}

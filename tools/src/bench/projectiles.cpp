/*
 * Measures frames in which arrows search for a target but have none within reach. Both benchmarks
 * use the same scene and differ in one flag of the arrows. Neither is compared with another, so
 * they have no time limit, but they do count allocations.
 */
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/武器/arrow_projectile.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/bench.h"

namespace {
// Twenty arrows above the heads of thirty enemies. Each arrow looks for a fighter or some ground to hit.
void frame_with_20_arrows_and_30_enemies(benchmark::State& state, bool solid) {
	Tree tree;
	auto& floor = tree.root().make_child<StaticBody>("floor");
	floor.set_position({0, 20});
	floor.make_child<Shape>("shape").set_size({1e5, 40});
	for (int i = 0; i < 30; i++) {
		auto enemy = std::make_unique<战斗者>();
		enemy->join_group("敌人");
		// The hurt boxes reach from y = -40 to 0, so arrows at -60 are 20 above them.
		enemy->set_position({i * 40.0, -20});
		enemy->make_child<Stats>("Stats");
		enemy->make_child<HurtBox>("HurtBox").make_child<Shape>("shape").set_size({30, 40});
		tree.root().add(std::move(enemy));
	}
	auto& archer = tree.root().make_child<Node2D>("archer");
	for (int i = 0; i < 20; i++) {
		auto& arrow = tree.root().make_child<ArrowProjectile>("arrow");
		arrow.启用命中反弹 = solid;
		投射物配置 launch;
		launch.发射者 = archer;
		launch.起点 = Vec2{i * 60.0, -60};
		// So slow that it would take 1000 s to move by 1, and the flight time outlasts the
		// measurement.
		launch.初始速度 = Vec2{1e-3, 0};
		launch.最大飞行时间 = 1e9;
		arrow.初始化投射物(launch);
	}
	// Runs before the count, so what the first step allocates isn't included.
	tree.step(0.2);
	auto before = allocations();
	for (auto _ : state) tree.frame(Tree::fixed_step);
	state.counters["allocations"] = double(allocations() - before);
}

void frame_with_20_arrows(benchmark::State& state) { frame_with_20_arrows_and_30_enemies(state, false); }
void frame_with_20_solid_arrows(benchmark::State& state) { frame_with_20_arrows_and_30_enemies(state, true); }
BENCHMARK(frame_with_20_arrows);
BENCHMARK(frame_with_20_solid_arrows);
}

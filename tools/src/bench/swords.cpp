#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "engine/physics/ray.h"
#include "engine/tree/packed_scene.h"
#include "tools/src/bench/stage.h"

// Fighters in a row, each of whom swings his sword at the fighter in front of him whenever he can.
namespace {
Stats& join_row(Tree& tree, double x) {
	auto fighter = std::make_unique<战斗者>();
	fighter->set_position({x, 0});
	fighter->make_child<Node2D>("graphics");
	auto& stats = fighter->make_child<Stats>("Stats");
	stats.最大血量 = stats.血量 = 1e12;
	stats.招架概率上限 = 0; // no parries: each one writes to the log, which allocates
	auto& ray = fighter->make_child<Ray>("敌人检测线");
	ray.set_position({0, -8});
	ray.target = {32, 0};
	ray.mask = layers::EnemyHurtBoxes;
	ray.meets_areas = true;
	auto& hurt_box = fighter->make_child<HurtBox>("HurtBox");
	hurt_box.set_layer(layers::EnemyHurtBoxes);
	auto& shape = hurt_box.make_child<Shape>("形");
	shape.set_size({16, 28});
	shape.set_position({0, -14});
	auto& joined = tree.root().add(std::move(fighter));
	joined.child("graphics")->add(tree.resources().load<PackedScene>("objects/weapon/铁剑")->make());
	return stats;
}

void step_of_hundred_fighting_with_swords(benchmark::State& state) {
	Stage stage(false);
	Tree& tree = stage.tree();
	for (int i = 1; i < 100; i++) join_row(tree, i * -25.0);
	Stats& foremost = join_row(tree, 0);
	tree.step(30); // until every clip has been played and no list grows any more
	double health = foremost.血量;
	auto before = allocations();
	for (auto _ : state) tree.frame(Tree::fixed_step);
	state.counters["allocations"] = double(allocations() - before) / double(state.iterations());
	if (state.iterations() > 60 && foremost.血量 == health) state.SkipWithError("nobody was hit");
}

BENCHMARK(step_of_hundred_fighting_with_swords);
}

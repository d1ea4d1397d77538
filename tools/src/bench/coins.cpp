#include "code/掉落/coin_pool.h"
#include "code/掉落/掉落货币.h"
#include "engine/tree/packed_scene.h"
#include "tools/src/bench/stage.h"

// Measures coins that lie on the ground after a battle, and taking coins out of the pool and putting them back.
namespace {
class Meadow {
public:
	Meadow() {
		auto& floor = tree.root().make_child<StaticBody>("floor");
		floor.set_position({0, 100});
		floor.make_child<Shape>("shape").set_size({1e5, 40});
	}
	掉落货币& drop(Vec2 place) {
		auto coin = pool.取出货币实例(pool.金币场景);
		coin->set_position(place);
		coin->超时自动拾取时间 = 0;
		return tree.root().add(std::move(coin));
	}
	Stage stage{false};
	Tree& tree = stage.tree();
	CoinPool& pool = tree.root().make_child<CoinPool>("CoinPool");
};

void step_of_hundred_coins_on_the_ground(benchmark::State& state) {
	Meadow meadow;
	for (int i = 0; i < 100; i++) meadow.drop({i * 10.0, 70});
	meadow.tree.step(1);
	auto before = allocations();
	for (auto _ : state) meadow.tree.frame(Tree::fixed_step);
	state.counters["allocations"] = double(allocations() - before);
}

void coin_out_of_the_pool_and_back(benchmark::State& state) {
	Meadow meadow;
	auto once = [&] {
		auto& coin = meadow.drop({0, 0});
		coin.需要回收(coin);
	};
	for (int i = 0; i < 100; i++) once();
	auto before = allocations();
	for (auto _ : state) once();
	state.counters["allocations"] = double(allocations() - before) / double(state.iterations());
}

BENCHMARK(step_of_hundred_coins_on_the_ground);
BENCHMARK(coin_out_of_the_pool_and_back);
}

/*
 * Measures two hundred health bars, and a panel with five miracle items. A shared fixture builds
 * the bodies with their bars; the benchmarks then move or hit them and either draw or run whole
 * frames. Allocations are counted as the difference of a global counter, read after the setup. The
 * comparisons at the end set whole frames against drawing alone.
 */
#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/战斗/stats.h"
#include "engine/draw/renderer.h"
#include "engine/tree/packed_scene.h"
#include "objects/组件/战斗/血条.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// Health bars above two hundred fighters. While the fighters only walk, the bars may cost nothing but their drawing.
// When all fighters are hit in one frame, nothing may be allocated.
namespace {
struct Heads {
	Heads() {
		auto bar = tree.resources().load<PackedScene>("objects/组件/血条");
		for (int i = 0; i < 200; i++) {
			auto& body = tree.root().make_child<Node2D>("body");
			body.set_scale({3, 3});
			stats.push_back(&body.make_child<Stats>("Stats"));
			body.add(bar->make());
			bodies.push_back(&body);
		}
		tree.step(1);
	}
	void walk() {
		// The offset grows with each call, so that every body really moves: body 3 stands at 3.5
		// after the first call and at 4 after the second.
		x += 0.5;
		for (std::size_t i = 0; i < bodies.size(); i++) bodies[i]->set_position({double(i) + x, 400});
	}
	// Members are made in this order. `tree` refers into `stage`, so `stage` must come first.
	Stage stage{false};
	Tree& tree = stage.tree();
	std::vector<Node2D*> bodies;
	std::vector<Stats*> stats;
	double x = 0;
};

void drawing_two_hundred_health_bars(benchmark::State& state) {
	Heads heads;
	for (auto _ : state) {
		heads.walk();
		heads.tree.renderer().draw(heads.tree);
	}
}

void frame_of_two_hundred_health_bars(benchmark::State& state) {
	Heads heads;
	auto before = allocations();
	for (auto _ : state) {
		heads.walk();
		heads.tree.frame(1.0 / 60);
	}
	state.counters["allocations"] = double(allocations() - before);
}

void everybody_is_hit(benchmark::State& state) {
	Heads heads;
	// Changes one fighter's health a hundred times before the measurement, switching between 50
	// and 51 so that no call repeats the last value.
	for (int i = 0; i < 100; i++) heads.stats[0]->设置血量(50 + i % 2), heads.tree.frame(1.0 / 60);
	std::size_t before = 0;
	// Reaches 0 at the start of round 61, where the counter is read. With 60 rounds or fewer, 0 is
	// reported.
	int hits = -60; // the first 60 rounds don't count, since lists still grow
	for (auto _ : state) {
		if (hits++ == 0) before = allocations();
		// The remainder changes from round to round, so each hit sets a new value. It is negative
		// at first, so health lies between 44 and 56.
		for (auto stats : heads.stats) stats->设置血量(50 + hits % 7);
		heads.tree.frame(1.0 / 60);
	}
	state.counters["allocations"] = hits > 0 ? double(allocations() - before) : 0;
}

// A battle with five miracle items in the bar, while none of them acts.
void quiet_frame_of_a_full_miracle_bar(benchmark::State& state) {
	Stage stage(false);
	Tree& tree = stage.tree();
	auto& miracles = tree.root().make_child<MiracleController>("MiracleSystem");
	tree.root()
	    .make_child<Layer>("interface")
	    .add(tree.resources().load<PackedScene>("objects/组件/奇迹物栏面板")->make());
	std::vector<Res<MiracleItemResource>> items;
	for (auto item : {"旅商赊账簿", "旧战鼓", "金铸件", "存钱罐", "史莱姆王冠"})
		items.push_back(
		    tree.resources().load<MiracleItemResource>(Id("objects/道具/item/奇迹物/" + std::string(item) + "_item")));
	miracles.设置已装备奇迹物槽位(items);
	tree.step(1);
	// Read only now, so that loading and equipping the items don't count.
	auto before = allocations();
	for (auto _ : state) tree.frame(1.0 / 60);
	state.counters["allocations"] = double(allocations() - before);
}

BENCHMARK(quiet_frame_of_a_full_miracle_bar)->Unit(benchmark::kMicrosecond);
BENCHMARK(drawing_two_hundred_health_bars)->Unit(benchmark::kMicrosecond);
BENCHMARK(frame_of_two_hundred_health_bars)->Unit(benchmark::kMicrosecond);
BENCHMARK(everybody_is_hit)->Name("frame in which all two hundred are hit")->Unit(benchmark::kMicrosecond);
const Comparison bars("frame_of_two_hundred_health_bars", "drawing_two_hundred_health_bars", 1.3);
// The first name is the one given with Name(), not the function's. The two must be changed
// together.
const Comparison hits("frame in which all two hundred are hit", "drawing_two_hundred_health_bars", 2);
}

#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/allocations.h"
#include <benchmark/benchmark.h>

namespace {
constexpr int many = 10000;

class Busy : public Node2D {
public:
	void frame(double delta) override { sum += delta; }
	void fixed(double delta) override { sum += delta; }
	double sum = 0;
};

std::vector<Node*> fill(Tree& tree) {
	std::vector<Node*> nodes;
	for (int i = 0; i < many / 20; i++) {
		auto& parent = tree.root().add(std::make_unique<Busy>());
		nodes.push_back(&parent);
		for (int k = 1; k < 20; k++) nodes.push_back(&parent.add(std::make_unique<Busy>()));
	}
	return nodes;
}

// What the callbacks are measured against.
void plain_virtual_calls(benchmark::State& state) {
	Tree tree;
	auto nodes = fill(tree);
	for (auto _ : state)
		for (Node* node : nodes) node->frame(0.01);
}

// A frame without a fixed step.
void frame_callbacks(benchmark::State& state) {
	Tree tree;
	fill(tree);
	tree.step(1.0 / 60);
	auto before = allocations();
	for (auto _ : state) tree.frame(0);
	state.counters["allocations"] = double(allocations() - before);
}

void frames_with_a_fixed_step(benchmark::State& state) {
	Tree tree;
	fill(tree);
	tree.step(1.0 / 60);
	auto before = allocations();
	for (auto _ : state) tree.frame(1.0 / 60);
	state.counters["allocations"] = double(allocations() - before);
}

void frame_callbacks_while_nodes_come_and_go(benchmark::State& state) {
	Tree tree;
	auto nodes = fill(tree);
	for (auto _ : state) {
		for (int i = 0; i < 50; i++) {
			nodes[std::size_t(i) * 20]->children()[0]->free_later();
			nodes[std::size_t(i) * 20]->add(std::make_unique<Busy>());
		}
		tree.frame(0);
	}
}

void frame_callbacks_while_siblings_swap(benchmark::State& state) {
	Tree tree;
	auto nodes = fill(tree);
	int place = 0;
	for (auto _ : state) {
		for (int i = 0; i < 10; i++) nodes[std::size_t(i) * 900]->move_to(place = (place + 177) % (many / 20));
		tree.frame(0);
	}
}
}

BENCHMARK(plain_virtual_calls);
BENCHMARK(frame_callbacks);
BENCHMARK(frames_with_a_fixed_step);
BENCHMARK(frame_callbacks_while_nodes_come_and_go);
BENCHMARK(frame_callbacks_while_siblings_swap);

/*
 * Measures what the tree adds to the cost of calling a virtual method on 10000 nodes. fill()
 * builds the same families for each benchmark; then the tree, or a plain loop as the yardstick,
 * calls the nodes. Two variants also change the tree between frames, and have no target.
 */
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/bench.h"

namespace {
constexpr int many = 10000, family = 20;

class EachFrame : public Node2D {
public:
	void frame(double delta) override { sum += delta; }
	double sum = 0;
};

class EachStep : public Node2D {
public:
	void fixed(double delta) override { sum += delta; }
	double sum = 0;
};

// Adds the nodes below a hidden one, so that drawing isn't measured.
template <class T> std::vector<Node*> fill(Tree& tree) {
	auto& hidden = tree.root().make_child<Node2D>("hidden");
	hidden.set_visible(false);
	std::vector<Node*> nodes;
	for (int i = 0; i < many; i++) {
		// The first node of each 20 is the parent of the next 19: node 45 goes below node 40, and
		// node 40 below the hidden one.
		Node& parent = i % family ? *nodes[std::size_t(i - i % family)] : hidden;
		nodes.push_back(&parent.add(std::make_unique<T>()));
	}
	return nodes;
}

// The frame callbacks are compared with this.
void calls_in_a_plain_loop(benchmark::State& state) {
	Tree tree;
	auto nodes = fill<EachFrame>(tree);
	for (auto _ : state)
		for (Node* node : nodes) node->frame(0.01);
}

template <class T> void quiet_frames(benchmark::State& state, double delta) {
	Tree tree;
	fill<T>(tree);
	// Comes before the count, so allocations of this first step aren't included.
	tree.step(1.0 / 60);
	auto before = allocations();
	for (auto _ : state) tree.frame(delta);
	state.counters["allocations"] = double(allocations() - before);
}
void frame_callbacks(benchmark::State& state) { quiet_frames<EachFrame>(state, 0); }
void fixed_callbacks(benchmark::State& state) { quiet_frames<EachStep>(state, 1.0 / 60); }

void frame_callbacks_while_nodes_come_and_go(benchmark::State& state) {
	Tree tree;
	auto nodes = fill<EachFrame>(tree);
	for (auto _ : state) {
		for (std::size_t i = 0; i < 50; i++) {
			// Each of 50 parents gets a new child for the one it gives up. Pointers to the freed
			// children go stale, so only the parents' entries, at multiples of 20, are used.
			nodes[i * family]->children()[0]->free_later();
			nodes[i * family]->add(std::make_unique<EachFrame>());
		}
		tree.frame(0);
	}
}

void frame_callbacks_while_siblings_move(benchmark::State& state) {
	Tree tree;
	auto nodes = fill<EachFrame>(tree);
	int place = 0;
	for (auto _ : state) {
		// Moves ten parents among their 500 siblings. The places run 177, 354, 31 and so on, and
		// since 177 and 500 share no factor, all 500 places come up before one repeats.
		for (std::size_t i = 0; i < 10; i++) nodes[i * 45 * family]->move_to(place = (place + 177) % (many / family));
		tree.frame(0);
	}
}
}

BENCHMARK(calls_in_a_plain_loop);
BENCHMARK(frame_callbacks);
BENCHMARK(fixed_callbacks);
BENCHMARK(frame_callbacks_while_nodes_come_and_go);
BENCHMARK(frame_callbacks_while_siblings_move);
const Comparison frames("frame_callbacks", "calls_in_a_plain_loop", 3);
const Comparison steps("fixed_callbacks", "calls_in_a_plain_loop", 3);

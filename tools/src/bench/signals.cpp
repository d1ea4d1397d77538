/*
 * Times a signal against a std::function that calls the same method, then whole frames of trees
 * filled with suspended routines, tweens or animations. Each frame benchmark fills its tree first
 * and hands it to run_frames(), which settles the tree and then times it. frame_with_nothing gives
 * the cost of the empty tree, to be subtracted in thought from the others.
 */
#include "engine/system/json.h"
#include "engine/time/animation_player.h"
#include "engine/time/timer.h"
#include "engine/time/tween.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/bench.h"

// Compares signals with a plain function call, and measures frames full of waiting routines and running tweens.
namespace {
struct Listener : Object {
	double sum = 0;
	// Without noinline the compiler could merge the addition into the caller, and no call would be
	// left to compare.
	[[gnu::noinline]] void take(double value) { sum += value; }
};

struct Waiting : Node2D {
	// The routine waits again whenever the wait gives true, and ends when it gives false.
	Task<> wait(Signal<>& signal) {
		while (co_await wait_for(signal)) {
		}
	}
	Task<> wait_long() {
		// 1e9 seconds are more than thirty years, so no wait runs out during the measurement.
		while (co_await wait_seconds(1e9)) {
		}
	}
};

// Measures quiet frames and counts their allocations.
void run_frames(benchmark::State& state, Tree& tree) {
	// This step runs before the count starts, so that first-time work of the new nodes isn't
	// counted.
	tree.step(0.1);
	auto before = allocations();
	for (auto _ : state) tree.frame(Tree::fixed_step);
	// This is the sum over all iterations, not an average for each frame.
	state.counters["allocations"] = double(allocations() - before);
}

void function_call(benchmark::State& state) {
	Listener listener;
	std::function<void(double)> call = [&](double value) { listener.take(value); };
	// The compiler must assume that `call` may have changed, so it can't replace the indirect call
	// by a direct one.
	benchmark::DoNotOptimize(call);
	for (auto _ : state) {
		call(1);
		benchmark::ClobberMemory();
	}
}
BENCHMARK(function_call);

void signal_to_one_listener(benchmark::State& state) {
	Listener listener;
	Signal<double> signal;
	signal.connect(listener, &Listener::take);
	benchmark::DoNotOptimize(signal);
	auto before = allocations();
	for (auto _ : state) {
		signal(1);
		benchmark::ClobberMemory();
	}
	state.counters["allocations"] = double(allocations() - before);
}
BENCHMARK(signal_to_one_listener);

void frame_with_nothing(benchmark::State& state) {
	Tree tree;
	run_frames(state, tree);
}
BENCHMARK(frame_with_nothing);

void frame_with_1000_routines_that_wait_for_a_signal(benchmark::State& state) {
	Tree tree;
	Signal<> signal;
	auto& node = tree.root().make_child<Waiting>("waiting");
	// Nothing fires `signal`, so the routines stay suspended through all measured frames.
	for (int i = 0; i < 1000; i++) node.start(node.wait(signal));
	run_frames(state, tree);
}
BENCHMARK(frame_with_1000_routines_that_wait_for_a_signal);

void frame_with_1000_routines_that_wait_for_a_time(benchmark::State& state) {
	Tree tree;
	auto& node = tree.root().make_child<Waiting>("waiting");
	for (int i = 0; i < 1000; i++) node.start(node.wait_long());
	run_frames(state, tree);
}
BENCHMARK(frame_with_1000_routines_that_wait_for_a_time);

void frame_with_1000_tweens(benchmark::State& state) {
	Tree tree;
	// Each tween moves to 9 and back in one second. The loop keeps it running however long the
	// measurement takes.
	for (int i = 0; i < 1000; i++)
		tween(tree.root().make_child<Node2D>("n"))
		    .to("position.y", 9, 0.5)
		    .ease(Ease::SineInOut)
		    .then()
		    .to("position.y", 0, 0.5)
		    .loop();
	run_frames(state, tree);
}
BENCHMARK(frame_with_1000_tweens);

void frame_with_100_animations_of_8_tracks(benchmark::State& state) {
	Tree tree;
	auto clip = make_resource<AnimationClip>();
	for (int i = 0; i < 8; i++) {
		AnimationTrack track{"child" + std::to_string(i), "position", {}};
		// Keys lie at 0, 0.1, 0.2, 0.3 and 0.4 seconds. In track 3, for example, key 2 puts the
		// child at (3, 2) after 0.2 seconds.
		for (int key = 0; key < 5; key++) track.keys.push_back({key * 0.1, Value(Value::List{i * 1.0, key * 1.0}), {}});
		clip.edit().values.push_back(track);
	}
	clip.edit().loop = true;
	clip.edit().loaded();
	for (int i = 0; i < 100; i++) {
		auto& fighter = tree.root().make_child<Node2D>("fighter");
		// These names must match the tracks' "child0" to "child7", or the tracks would have no
		// nodes to move.
		for (int child = 0; child < 8; child++) fighter.make_child<Node2D>(Id("child" + std::to_string(child)));
		auto& player = fighter.make_child<AnimationPlayer>("player");
		player.set_clip("walk", clip);
		player.play("walk");
	}
	run_frames(state, tree);
}
BENCHMARK(frame_with_100_animations_of_8_tracks);
}
const Comparison signal_call("signal_to_one_listener", "function_call", 2);

/*
 * Times a tree with a sheet of labels when it is drawn, left alone, changed or touched by the
 * pointer. Each of these benchmarks builds its own Sheet, which is laid out before timing starts,
 * and then drives either whole frames, the renderer or just the layout. Two Comparisons set the
 * quiet frame against pure drawing, and one changed label against all of them.
 */
#include "engine/draw/renderer.h"
#include "engine/tree/tree.h"
#include "engine/ui/boxes.h"
#include "engine/ui/input_event.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "tools/src/bench/bench.h"

namespace {
// Twenty rows of ten labels each.
struct Sheet {
	Sheet() {
		auto& column = tree.root().make_child<Layer>("界面").make_child<Panel>("框").make_child<Column>("列");
		for (int i = 0; i < 20; i++) {
			auto& row = column.make_child<Row>("行");
			for (int k = 0; k < 10; k++) {
				auto& label = row.make_child<Label>("字");
				label.set_text(std::to_string(i * k));
				label.pointer_mode = PointerMode::Pass;
				labels.push_back(&label);
			}
		}
		// Layout is settled here, so the benchmarks don't time the first arrangement.
		tree.step(0.1);
	}
	Tree tree;
	// These pointers own nothing; the labels live in `tree` and must not be used after it.
	std::vector<Label*> labels;
};

void quiet_frame_without_controls(benchmark::State& state) {
	Tree tree;
	tree.frame(0);
	for (auto _ : state) tree.frame(1.0 / 60);
}

void drawing_two_hundred_labels(benchmark::State& state) {
	Sheet sheet;
	for (auto _ : state) sheet.tree.renderer().draw(sheet.tree);
}

// Controls that nobody touches may only cost their drawing.
void quiet_frame_of_two_hundred_labels(benchmark::State& state) {
	Sheet sheet;
	auto before = allocations();
	for (auto _ : state) sheet.tree.frame(1.0 / 60);
	state.counters["allocations"] = double(allocations() - before);
}

void one_label_of_two_hundred_changes(benchmark::State& state) {
	Sheet sheet;
	int number = 0;
	for (auto _ : state) {
		// Label 57 is in row 5, column 7, and starts as "35". The text alternates between two
		// lengths, so each pass brings a real change of size.
		sheet.labels[57]->set_text(++number % 2 ? "12" : "1234");
		// Updating the layout directly leaves drawing and the rest of a frame out of the time.
		sheet.tree.layout().update();
	}
}

void all_two_hundred_labels_change(benchmark::State& state) {
	Sheet sheet;
	int number = 0;
	for (auto _ : state) {
		// The number grows once in a pass, not once for each label, so that all labels switch
		// together.
		number++;
		for (auto label : sheet.labels) label->set_text(number % 2 ? "12" : "1234");
		sheet.tree.layout().update();
	}
}

void mouse_moves_over_two_hundred_labels(benchmark::State& state) {
	Sheet sheet;
	for (auto _ : state) {
		InputEvent event;
		// The position is the same in every pass, so this is the cost of handling an event, not of
		// crossing from label to label.
		event.position = {100, 100};
		sheet.tree.layout().input(event);
	}
}

BENCHMARK(quiet_frame_without_controls);
BENCHMARK(drawing_two_hundred_labels)->Unit(benchmark::kMicrosecond);
BENCHMARK(quiet_frame_of_two_hundred_labels)->Unit(benchmark::kMicrosecond);
BENCHMARK(one_label_of_two_hundred_changes)->Unit(benchmark::kMicrosecond);
BENCHMARK(all_two_hundred_labels_change)->Unit(benchmark::kMicrosecond);
BENCHMARK(mouse_moves_over_two_hundred_labels)->Unit(benchmark::kMicrosecond);
const Comparison quiet("quiet_frame_of_two_hundred_labels", "drawing_two_hundred_labels", 1.1);
const Comparison changes("one_label_of_two_hundred_changes", "all_two_hundred_labels_change", 0.2);
}

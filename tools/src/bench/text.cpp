/*
 * Times three stages of text work: drawing finished layouts, asking for a layout that was
 * requested before, and laying out text from scratch. The first two also count allocations over
 * all iterations.
 */
#include "engine/text/text.h"
#include "engine/draw/canvas.h"
#include "engine/draw/renderer.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/allocations.h"
#include <benchmark/benchmark.h>

namespace {
const TextStyle number{.size = 32,
                       .bold = TextStyle::emboldened,
                       .color = Color::hex(0xff9a3c),
                       .highlight = Color::hex(0xfff1a8),
                       .outline = 4,
                       .outline_color = Color::hex(0x6b1900)};
constexpr const char* words = "每第三次近战命中，剑身喷出一道火焰，灼烧前方的敌人。基础伤害 9，攻击间隔 1.1 秒。";

class Numbers : public CanvasNode {
public:
	Numbers() {
		// Layouts are made once here, for the numbers 0 to 693, so draw() has nothing to lay out.
		for (int i = 0; i < 100; i++) texts.push_back(lay_out("暴击 " + std::to_string(i * 7), number));
	}
	void draw(Canvas& canvas) override {
		double y = 0;
		// `y` grows before each use, so the texts are drawn from y = 7 to y = 700 and overlap.
		for (auto& text : texts) text->draw(canvas, {100, y += 7}, {1, 1, 1, 0.8f});
	}
	std::vector<std::shared_ptr<const TextLayout>> texts;
};

// Each number has five or six glyphs, and each glyph is drawn in three parts: the outline, the light upper part
// and the darker lower part.
void hundred_battle_numbers_drawn(benchmark::State& state) {
	Tree tree;
	tree.root().add(std::make_unique<Numbers>());
	tree.frame(0);
	auto before = allocations();
	for (auto _ : state) tree.renderer().draw(tree);
	state.counters["allocations"] = double(allocations() - before);
}

void text_asked_for_again(benchmark::State& state) {
	TextStyle style;
	// This first request is left out of the measurement, so the loop sees only repeats with the
	// same words, style and width.
	lay_out(words, style, {200});
	auto before = allocations();
	for (auto _ : state) benchmark::DoNotOptimize(lay_out(words, style, {200}));
	state.counters["allocations"] = double(allocations() - before);
}

void new_text_laid_out(benchmark::State& state) {
	// Building a TextLayout directly, instead of calling lay_out(), makes every pass do the whole
	// work. Using its size keeps the result from being discarded.
	for (auto _ : state) benchmark::DoNotOptimize(TextLayout(words, {}, {200}).size());
}

BENCHMARK(hundred_battle_numbers_drawn)->Unit(benchmark::kMicrosecond);
BENCHMARK(text_asked_for_again);
BENCHMARK(new_text_laid_out)->Unit(benchmark::kMicrosecond);
}

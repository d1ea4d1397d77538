#include "engine/draw/gl_renderer.h"
#include "engine/draw/particles.h"
#include "engine/draw/picture.h"
#include "engine/draw/shapes.h"
#include "engine/draw/sprite.h"
#include "engine/data/data_file.h"
#include "engine/data/resources.h"
#include "engine/system/counters.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/allocations.h"
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

namespace {
// A tree that is drawn, on the screen that needs none or only on paper.
class Stage {
public:
	explicit Stage(bool painted) {
		TreeSetup setup;
		if (painted) {
			auto renderer = GlRenderer::open({.width = 360, .height = 780, .offscreen = true});
			_screen = renderer.get();
			setup.renderer = std::move(renderer);
		}
		setup.resources = std::make_shared<Resources>(DataFile::of_program());
		add_pictures(*setup.resources);
		_tree = std::make_unique<Tree>(std::move(setup));
	}
	Tree& tree() { return *_tree; }
	void frame() {
		_tree->frame(1.0 / 60);
		if (!_screen) return;
		_screen->present();
		glFinish();
	}
	// Frames until all is sent and measured, then those that count.
	void run(benchmark::State& state) {
		for (int i = 0; i < 3; i++) frame();
		auto before = allocations();
		for (auto _ : state) frame();
		state.counters["allocations"] =
		    benchmark::Counter(double(allocations() - before), benchmark::Counter::kAvgIterations);
		state.counters["calls"] = _tree->counters().draw_calls;
		state.counters["objects"] = _tree->counters().drawn_objects;
	}

private:
	std::unique_ptr<Tree> _tree;
	GlRenderer* _screen = nullptr;
};

void sprites(benchmark::State& state, bool painted, Vec2 shift) {
	Stage stage(painted);
	auto picture = stage.tree().resources().load<Picture>("图片/手绘/金币");
	auto& all = stage.tree().root().make_child<Node2D>("all");
	for (int i = 0; i < 10000; i++) {
		auto& sprite = all.add(std::make_unique<Sprite>());
		sprite.picture = picture;
		sprite.set_position(Vec2{double(i * 37 % 360), double(i * 91 % 780)} + shift);
	}
	stage.run(state);
}

void scene(benchmark::State& state, Id path) {
	Stage stage(true);
	stage.tree().change_scene(path);
	stage.run(state);
}

// Ten pictures as large as the view, one over the other.
void full_screens(benchmark::State& state) {
	Stage stage(true);
	auto picture = make_resource<Picture>(make_resource<Texture>(Image(180, 390, {20, 90, 200, 200})), 2);
	for (int i = 0; i < 10; i++) {
		auto& sprite = stage.tree().root().add(std::make_unique<Sprite>());
		sprite.picture = picture;
		sprite.centred = false;
	}
	stage.run(state);
}
}

BENCHMARK_CAPTURE(sprites, ten_thousand, true, Vec2{})
    ->Name("draw/10000_sprites")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(sprites, gathered, false, Vec2{})
    ->Name("draw/10000_sprites_without_painting")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(sprites, outside, false, Vec2{1000, 0})
    ->Name("draw/10000_sprites_outside_the_view")
    ->Unit(benchmark::kMillisecond);
BENCHMARK(full_screens)->Name("draw/10_full_screens")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(scene, scenery, "试验/画面/视差")->Name("draw/scenery")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(scene, filter, "试验/画面/滤镜_显像管")
    ->Name("draw/scenery_with_full_filter")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(scene, light_filter, "试验/画面/滤镜_轻量显像管")
    ->Name("draw/scenery_with_light_filter")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(scene, particles, "试验/画面/粒子")
    ->Name("draw/particles")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

#include "engine/draw/particles.h"
#include "engine/draw/picture.h"
#include "engine/draw/shapes.h"
#include "engine/draw/sprite.h"
#include "engine/system/counters.h"
#include "tools/src/bench/stage.h"

namespace {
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
	int draw_calls = stage.tree().counters().draw_calls;
	state.SetLabel(std::to_string(draw_calls) + " draw calls");
	if (draw_calls > 5) state.SkipWithError("more than 5 draw calls");
}

void scene(benchmark::State& state, Id path) {
	Stage stage(true);
	stage.tree().change_scene(path);
	stage.run(state);
}

// Ten pictures as large as the view, on top of each other.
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

// Runs a scene in real frames without a screen, plays a pointer script and saves what is to be seen.
#include "engine/draw/gl_renderer.h"
#include "engine/draw/shapes.h"
#include "engine/draw/sprite.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/draw/material.h"
#include "engine/draw/view.h"
#include "engine/picture/image_file.h"
#include "engine/tree/tree.h"
#include "engine/system/counters.h"
#include "engine/system/clock.h"

int main(int argc, char** argv) {
	WindowSetup window;
	window.offscreen = true;
	TreeSetup setup;
	auto renderer = GlRenderer::open(window);
	if (!renderer) return 1;
	GlRenderer& gl = *renderer;
	setup.renderer = std::move(renderer);
	setup.clock = std::make_unique<Clock>();
	setup.clock->replace(1'700'000'000);
	Tree tree(std::move(setup));
	Image image(16, 16, {200, 60, 60, 255});
	for (int i = 0; i < 16; i++) image.put(i, i, {255, 255, 0, 255}), image.put(i, 0, {255, 255, 255, 255});
	auto texture = make_resource<Texture>(image);
	auto picture = make_resource<Picture>(texture, 2);
	auto& sprite = tree.root().make_child<Sprite>("a");
	sprite.picture = picture;
	sprite.set_position({100, 100});
	sprite.set_rotation(0.3);
	auto& line = tree.root().make_child<Line>("b");
	line.points = {{20, 200}, {100, 300}, {200, 220}, {300, 320}};
	line.width = 14, line.round_caps = true;
	line.color = {0.3f, 0.8f, 1, 0.5f};
	auto& polygon = tree.root().make_child<Polygon>("c");
	polygon.points = {{20, 400}, {100, 420}, {180, 400}, {110, 440}, {100, 520}, {90, 440}};
	polygon.color = Color::hex(0xf9be46);
	auto& particles = tree.root().make_child<Particles>("d");
	particles.set_position({270, 480});
	auto flight = make_resource<ParticleFlight>();
	flight.edit().speed = {30, 60};
	flight.edit().spread = 23;
	flight.edit().size = {2, 4};
	flight.edit().box = {7, 2};
	flight.edit().shape = EmissionShape::Box;
	flight.edit().turbulence = 20;
	particles.flight = flight;
	particles.amount = 96;
	particles.pre_run = 1;
	tree.step(0.5);
	printf("%d draw calls %d objects %f ms\n", tree.counters().draw_calls, tree.counters().drawn_objects, tree.counters().drawing_time * 1000);
	save_png(gl.picture(), argv[1]);
}

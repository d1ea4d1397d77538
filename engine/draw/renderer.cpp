#include "engine/draw/renderer.h"
#include "engine/draw/tree_walk.h"
#include "engine/system/counters.h"
#include "engine/tree/tree.h"

Renderer::Renderer() : _walk(std::make_unique<TreeWalk>(*this)) {}
Renderer::~Renderer() = default;

void Renderer::draw(Tree& tree) {
	auto start = std::chrono::steady_clock::now();
	begin(tree);
	_batches.clear();
	_passes.clear();
	_drawn.clear();
	_walk->draw(tree);
	_batches.finish();
	paint(tree);
	Counters& counters = tree.counters();
	counters.draw_calls = int(_batches.batches().size());
	counters.drawn_objects = _walk->drawn_objects();
	counters.drawing_time = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

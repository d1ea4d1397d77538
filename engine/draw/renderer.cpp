/*
 * Runs each frame in a fixed order: begin() first, then the walk refills the emptied lists, and
 * paint() comes only after the batches are finished.
 */
#include "engine/draw/renderer.h"
#include "engine/draw/tree_walk.h"
#include "engine/system/counters.h"
#include "engine/tree/tree.h"

Renderer::Renderer() : _walk(std::make_unique<TreeWalk>(*this)) {}
Renderer::~Renderer() = default;

void Renderer::draw(Tree& tree) {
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
}

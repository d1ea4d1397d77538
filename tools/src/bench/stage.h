#pragma once
#include "engine/data/resources.h"
#include "engine/draw/gl_renderer.h"
#include "engine/draw/picture.h"
#include "engine/system/counters.h"
#include "engine/system/files.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/allocations.h"
#include <benchmark/benchmark.h>
#include <GLES3/gl3.h>

// A tree that is drawn, on the screen that needs none or only on paper.
class Stage {
public:
	explicit Stage(bool painted, const std::string& user_folder = {}) {
		TreeSetup setup;
		if (!user_folder.empty()) setup.files = std::make_unique<Files>(user_folder);
		if (painted) {
			// The software renderer draws on one core: several spend much of their time on each other.
			setenv("LP_NUM_THREADS", "0", 1);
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

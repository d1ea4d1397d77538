#pragma once
#include "engine/data/resources.h"
#include "engine/draw/gl_renderer.h"
#include "engine/draw/picture.h"
#include "engine/system/counters.h"
#include "engine/system/files.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/allocations.h"
#include "tools/src/bench/folder.h"
#include <benchmark/benchmark.h>

// The game's data with all pictures.
inline std::shared_ptr<Resources> game_data() {
	auto data = std::make_shared<Resources>(DataFile::of_program());
	add_pictures(*data);
	return data;
}

// A tree that is drawn: offscreen by the software renderer (`painted`), or without painting any pixels.
class Stage {
public:
	explicit Stage(bool painted) : Stage(painted ? std::make_unique<Screen>() : nullptr) {}
	explicit Stage(std::unique_ptr<Renderer> renderer) : _screen(dynamic_cast<Screen*>(renderer.get())) {
		TreeSetup setup;
		setup.files = std::make_unique<Files>(_folder.path);
		setup.renderer = std::move(renderer);
		setup.resources = game_data();
		_tree = std::make_unique<Tree>(std::move(setup));
	}
	Tree& tree() { return *_tree; }
	void frame() {
		_tree->frame(1.0 / 60);
		if (_screen) _screen->present();
	}
	// Sets whether the next frames are painted.
	void look(bool at_it) {
		if (_screen) _screen->looked_at = at_it;
	}
	// Runs frames before the measurement. Only the last few are painted.
	void prepare(int frames, const std::function<void()>& before_each = {}) {
		for (constexpr int painted = 3; frames > 0; frames--) {
			look(frames <= painted);
			if (before_each) before_each();
			frame();
		}
	}
	// Runs a few frames until everything is uploaded and laid out, then the measured ones.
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
	class Screen : public Renderer {
	public:
		Screen() {
			// The software renderer draws with one thread: several threads would often wait for each other.
			setenv("LP_NUM_THREADS", "0", 1);
			_screen = GlRenderer::open({.width = 360, .height = 780, .offscreen = true});
		}
		void draw(Tree& tree) override {
			if (looked_at) _screen->draw(tree);
		}
		void present() override {
			if (looked_at) _screen->present();
		}
		bool looked_at = true;

	private:
		std::unique_ptr<GlRenderer> _screen;
	};

	Folder _folder;
	std::unique_ptr<Tree> _tree;
	Screen* _screen;
};

/*
 * Times frames that each start a sound effect, using the program's own data, and reports the
 * allocations of all measured frames together.
 */
#include "code/audio/sound_manager.h"
#include "engine/data/resources.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/bench.h"

// Starts one sound in each frame, which is more than in any fight.
namespace {
void frame_with_a_new_sound(benchmark::State& state) {
	TreeSetup setup;
	setup.resources = std::make_shared<Resources>(DataFile::of_program());
	Tree tree(std::move(setup));
	auto& sounds = tree.root().make_child<SoundManager>("SoundManager");
	auto frame = [&] {
		sounds.play_sfx_at("SFX_HIT_FLESH", {});
		tree.frame(Tree::fixed_step);
	};
	// A hundred unmeasured sounds come first, so that loading and growing buffers stay out of the
	// count.
	for (int i = 0; i < 100; i++) frame();
	auto before = allocations();
	for (auto _ : state) frame();
	state.counters["allocations"] = double(allocations() - before);
}
BENCHMARK(frame_with_a_new_sound);
}

/*
 * Plays a looping sound on the real sound device, pretends that the loudspeaker is gone, and waits
 * until the sound goes on in a new OpenAL context. The loss is feigned by a replaced
 * alcGetIntegerv, which looks at pulled_out.
 */
#include "engine/sound/device.h"
#include "engine/sound/player.h"
#include "engine/tree/tree.h"
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <thread>

namespace {
std::atomic<ALCdevice*> pulled_out = nullptr;
}

// Replaces OpenAL's function of this name, since a test can't unplug a real loudspeaker.
extern "C" void alcGetIntegerv(ALCdevice* device, ALCenum what, ALCsizei size, ALCint* values) {
	// RTLD_NEXT finds the library's own function behind this one. A plain call would only call
	// itself.
	static const auto real = reinterpret_cast<decltype(&alcGetIntegerv)>(dlsym(RTLD_NEXT, "alcGetIntegerv"));
	real(device, what, size, values);
	if (what == ALC_CONNECTED && device == pulled_out) *values = ALC_FALSE;
}

TEST(Speaker, what_sounds_goes_on_at_the_next_one) {
	TreeSetup setup;
	setup.sound = open_sound_device();
	Tree tree(std::move(setup));
	auto sound = make_resource<SoundEffect>();
	sound.edit().layers = {{.attack = 0, .decay = 0.1}};
	auto& player = tree.root().make_child<SoundNode>("player");
	player.looping = true;
	player.play(sound);

	auto heard = [] { // returns whether OpenAL's first source is playing
		// Stays 0 if the source does not exist, which counts as not playing.
		ALint state = 0;
		alGetSourcei(1, AL_SOURCE_STATE, &state);
		return state == AL_PLAYING;
	};
	auto wait_for = [&](auto what) {
		// Waits at least 30 s before it gives up.
		for (int i = 0; i < 3000 && !what(); i++) {
			tree.frame(0.01);
			std::this_thread::sleep_for(std::chrono::milliseconds(10));
		}
		return what();
	};
	ASSERT_TRUE(wait_for(heard));
	const auto first = alcGetCurrentContext();
	pulled_out = alcGetContextsDevice(first);
	EXPECT_TRUE(wait_for([&] { return alcGetCurrentContext() != first && heard(); }));
	EXPECT_TRUE(player.playing());
}

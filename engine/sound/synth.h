#pragma once
#include "engine/sound/device.h"

// Makes samples from recipes.

constexpr int sound_rate = 48000; // samples a second, everywhere

// A random generator for noise. The same seed gives the same samples on every machine.
struct NoiseSource {
	std::uint32_t state;
	explicit NoiseSource(std::uint32_t seed) : state(seed * 2654435761u ^ 0x9e3779b9u) { next(); }
	float next() { // −1 … 1
		state ^= state << 13, state ^= state >> 17, state ^= state << 5;
		return float(std::int32_t(state)) * 0x1p-31f;
	}
};

// Plays one note with one layer of a sound.
class LayerVoice {
public:
	LayerVoice(const SoundLayer& layer, double pitch, double gain, std::uint32_t seed, double delay = 0);
	// Adds the next samples to `out`. Returns false when the note has faded to silence.
	bool add(std::span<float> out);
	void release() { _released = std::min(_released, _time); }
	// Makes the note end by itself when `decay` is over. For effects, in which nothing calls release().
	void release_when_struck();

private:
	const SoundLayer* _layer;
	double _time, _released = 1e9, _phase = 0, _fm_phase = 0, _frequency;
	float _gain, _level = 0, _held = 0, _held_next = 0, _crushed = 0, _pink[3] = {};
	double _crush_phase = 1;
	float _low[2] = {}, _high[2] = {};
	double _filter_shift;
	NoiseSource _noise;

	double envelope(double time) const;
	float wave(double step);
};

// Adds the voices for one note: one for each entry of the layer's `notes`, or a single one if there are none.
void add_voices(std::vector<LayerVoice>& voices, const SoundLayer& layer, double pitch, double gain,
                std::uint32_t& seed);

// Adds echoes and the reverberation of a small room. The input is mono, the output stereo.
class SpaceEffect {
public:
	explicit SpaceEffect(const SoundSpace& space);
	// Adds the echoes of `echo_send` and the room sound of `room_send` to both outputs. There are two inputs, so that
	// each instrument can have its own amount of echo and of room.
	void add(std::span<const float> echo_send, std::span<const float> room_send, std::span<float> left,
	         std::span<float> right);

private:
	struct Line {
		std::vector<float> samples;
		std::size_t at = 0;
		float damped = 0;
	};
	SoundSpace _space;
	std::array<Line, 2> _echo;
	std::array<Line, 4> _room;
	std::array<float, 4> _room_gain{};
};

// Returns the perceived loudness of samples in dB (ITU-R BS.1770 weighting), measured in their loudest part of `window`
// seconds.
double measure_loudness(std::span<const float> samples, double window = 0.2);
// Simulates the speaker of a phone, which plays little below 450 Hz.
std::vector<float> on_small_speaker(std::span<const float> samples);
// Returns the mean of the loudness on good speakers and on small ones. `SoundEffect::loudness` is this value.
double balanced_loudness(std::span<const float> samples);

// Makes all samples of an effect, in mono, with the effect's `loudness`, but with a peak of −3 dB at most. The same
// variant always sounds the same.
std::vector<float> render_effect(const SoundEffect& effect, int variant = 0);

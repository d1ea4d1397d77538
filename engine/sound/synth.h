#pragma once
#include "engine/sound/device.h"

// Makes samples from recipes.

constexpr int sound_rate = 48000; // samples a second, everywhere

// The small generator behind all noise: the same seed gives the same sound everywhere.
struct NoiseSource {
	std::uint32_t state;
	explicit NoiseSource(std::uint32_t seed) : state(seed * 2654435761u ^ 0x9e3779b9u) { next(); }
	float next() { // −1 … 1
		state ^= state << 13, state ^= state >> 17, state ^= state << 5;
		return float(std::int32_t(state)) * 0x1p-31f;
	}
};

// One layer of a sound that is being played once.
class LayerVoice {
public:
	LayerVoice(const SoundLayer& layer, double pitch, double gain, std::uint32_t seed, double delay = 0);
	// Adds its next samples to `out`. Answers false when it has died away.
	bool add(std::span<float> out);
	void release() { _released = std::min(_released, _time); }
	// Releases the note when `decay` is over, as nobody holds it.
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

// Adds the voices for one note: one for each of the layer's own `notes`, or a single one.
void add_voices(std::vector<LayerVoice>& voices, const SoundLayer& layer, double pitch, double gain,
                std::uint32_t& seed);

// Echoes and a small room. The input is mono, the output stereo.
class SpaceEffect {
public:
	explicit SpaceEffect(const SoundSpace& space);
	// Adds echo and room to left and right. Each has an input of its own, so that every instrument can have its own
	// share of both.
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

// How loud samples are heard, in dB (ITU-R BS.1770 weighting). Measures the loudest stretch of `window` seconds.
double measure_loudness(std::span<const float> samples, double window = 0.2);
// The samples as a phone plays them, whose speaker plays little below 450 Hz.
std::vector<float> on_small_speaker(std::span<const float> samples);
// The mean of the loudness on good and on small speakers, since the game is heard on both. Effects are balanced by
// this.
double balanced_loudness(std::span<const float> samples);

// Makes a whole effect in mono, balanced, with its peak at −3 dB at the most. The same variant always sounds the same.
std::vector<float> render_effect(const SoundEffect& effect, int variant = 0);

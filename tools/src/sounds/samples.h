#pragma once
#include "engine/sound/recipe.h"

// A finished sound, to look at and to measure.
struct Samples {
	std::string name;
	int channels = 1;
	std::vector<float> data;
	std::vector<float> mono() const;
};
Samples make_samples(const Res<Sound>& sound, int variant);

struct Measures {
	double seconds, peak, loudness;
	double phone; // loudness through a phone's speaker
	double constant, ends;
};
Measures measure(const Samples& sound);
// The loudness of each track when it plays alone, in dB, to judge the music's balance without hearing it.
std::vector<std::pair<Id, double>> track_loudness(const Music& music);
// Plays the sound through the speakers, and returns when it has ended.
void play(const Res<Sound>& sound);

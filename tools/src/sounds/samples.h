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
	double phone; // loudness without what a phone's speaker swallows
	double constant, ends;
};
Measures measure(const Samples& sound);
// What each track of a piece adds to it, in dB, to judge the balance without hearing it.
std::vector<std::pair<Id, double>> track_loudness(const Music& music);
// Plays it through the speakers, to its end.
void play(const Res<Sound>& sound);

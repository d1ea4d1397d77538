#include "tools/src/sounds/samples.h"
#include "engine/sound/music.h"
#include "engine/system/clock.h"
#include <thread>

std::vector<float> Samples::mono() const {
	if (channels == 1) return data;
	std::vector<float> mixed(data.size() / 2);
	for (std::size_t i = 0; i < mixed.size(); i++) mixed[i] = (data[2 * i] + data[2 * i + 1]) / 2;
	return mixed;
}

Samples make_samples(const Res<Sound>& sound, int variant) {
	if (auto effect = sound.as<SoundEffect>()) return {std::string(sound->name()), 1, render_effect(*effect, variant)};
	auto music = sound.as<Music>();
	Samples samples{std::string(sound->name()), 2, {}};
	samples.data.resize(std::size_t(sound->times().length * sound_rate) * 2);
	MusicStream(*music).render(samples.data);
	return samples;
}

Measures measure(const Samples& sound) {
	double peak = 0, sum = 0;
	for (float s : sound.data) peak = std::max(peak, double(std::abs(s))), sum += s;
	auto mono = sound.mono();
	// A sound clicks if its first or last sample is far from 0.
	double ends = mono.empty() ? 0 : std::max(std::abs(mono.front()), std::abs(mono.back()));
	// Music is judged as a whole, an effect by its loudest moment.
	double window = sound.channels == 2 ? double(mono.size()) / sound_rate : 0.2;
	return {double(mono.size()) / sound_rate,    linear_to_db(peak),
	        measure_loudness(mono, window),      measure_loudness(on_small_speaker(mono), window),
	        sum / double(sound.data.size() + 1), ends};
}

std::vector<std::pair<Id, double>> track_loudness(const Music& music) {
	std::vector<std::pair<Id, double>> found;
	for (auto& [name, track] : music.tracks) {
		Music alone = music;
		for (auto& [other, muted] : alone.tracks)
			if (other != name) muted.instrument = {};
		Samples samples{name.str(), 2, std::vector<float>(std::size_t(music.times().length * sound_rate) * 2)};
		MusicStream(alone).render(samples.data);
		found.emplace_back(name, measure_loudness(samples.mono(), 3));
	}
	return found;
}

void play(const Res<Sound>& sound) {
	auto device = open_sound_device();
	Clock clock;
	device->tell_time(clock.microseconds());
	auto voice = device->start(sound, {});
	while (device->playing(voice)) {
		std::this_thread::sleep_for(std::chrono::milliseconds(10));
		device->tell_time(clock.microseconds());
	}
	std::this_thread::sleep_for(std::chrono::milliseconds(200)); // until the speakers have played the rest
}

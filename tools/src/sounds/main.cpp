// Judges sounds. See tools/sounds.
#include "engine/data/resources.h"
#include "engine/sound/music.h"
#include "engine/system/log.h"
#include "tools/src/sounds/picture.h"
#include "tools/src/sounds/samples.h"

namespace {
void write_wav(const std::string& path, const Samples& sound) {
	std::FILE* file = std::fopen(path.c_str(), "wb");
	if (!file) return log_error("cannot write %s", path.c_str());
	auto number = [&](std::uint32_t value, int bytes) {
		for (int i = 0; i < bytes; i++) std::fputc(int(value >> 8 * i & 255), file);
	};
	auto size = std::uint32_t(sound.data.size() * 2);
	std::fputs("RIFF", file), number(36 + size, 4), std::fputs("WAVEfmt ", file);
	number(16, 4), number(1, 2), number(std::uint32_t(sound.channels), 2), number(sound_rate, 4);
	number(std::uint32_t(sound_rate * sound.channels * 2), 4), number(std::uint32_t(sound.channels * 2), 2),
	    number(16, 2);
	std::fputs("data", file), number(size, 4);
	for (float s : sound.data) number(std::uint32_t(std::lround(std::clamp(s, -1.f, 1.f) * 32767)), 2);
	std::fclose(file);
}
}

int main(int argc, char** argv) {
	std::vector<std::string> names;
	std::string wav, png;
	bool list = false, aloud = false;
	int variant = 0;
	for (int i = 1; i < argc; i++) {
		std::string_view word = argv[i];
		auto next = [&] { return i + 1 < argc ? argv[++i] : ""; };
		if (word == "--list")
			list = true;
		else if (word == "--play")
			aloud = true;
		else if (word == "--wav")
			wav = next();
		else if (word == "--png")
			png = next();
		else if (word == "--variant")
			variant = std::atoi(next());
		else if (word.starts_with("-"))
			return log_error("unknown option %s; see tools/sounds --help", argv[i]), 2;
		else
			names.emplace_back(word);
	}

	Resources resources(DataFile::of_program());
	std::vector<Res<Sound>> sounds;
	for (Id path : resources.paths_in("声音"))
		if (auto sound = resources.load<Sound>(path)) sounds.push_back(sound);
	if (list) {
		for (auto& sound : sounds) log_info("%s", sound->path().c_str());
		return 0;
	}
	std::erase_if(sounds, [&](const Res<Sound>& sound) {
		return !names.empty() && std::ranges::find(names, sound->name()) == names.end();
	});
	if (sounds.empty()) return log_error("no such sound; --list shows them all"), 1;

	std::vector<Samples> made;
	for (auto& sound : sounds) made.push_back(make_samples(sound, variant));
	log_info("%-32s %7s %7s %9s %9s %8s %7s", "", "seconds", "peak", "loudness", "on phone", "constant", "ends");
	for (const Samples& sound : made) {
		Measures m = measure(sound);
		log_info("%-32s %7.2f %7.1f %9.1f %9.1f %8.4f %7.4f", sound.name.c_str(), m.seconds, m.peak, m.loudness,
		         m.phone, m.constant, m.ends);
	}
	if (sounds.size() == 1)
		if (auto music = sounds.front().as<Music>()) {
			for (auto& error : read_score(*music).errors) log_error("%s", error.c_str());
			for (auto& [track, loudness] : track_loudness(*music))
				log_info("  %-20s loudest 3 s: %6.1f", track.c_str(), loudness);
		}
	if (!wav.empty()) write_wav(wav, made.front());
	if (!png.empty() && !draw_sounds(png, made)) return log_error("cannot write %s", png.c_str()), 1;
	if (aloud) play(sounds.front());
}

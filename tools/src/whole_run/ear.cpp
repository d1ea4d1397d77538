/*
 * Mixes the game's sounds itself and measures the result for each scene. begin(), changed() and
 * cut() keep one Channel for each voice that plays. listen() moves time forward, lets the channels
 * add their samples to one buffer for music and one for effects, and hands both to the scene's
 * meters. Listener calls it once per frame with the name of the present scene, and report() turns
 * the collected numbers into values.
 */
#include "tools/src/whole_run/ear.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(Listener)

namespace {
// The volume of an effect in each of the two speakers. Effects have one channel, music has two.
constexpr float from_the_middle = 0.6f;
constexpr double moment = 0.05; // seconds; sounds that begin within this time are heard as one
constexpr double breath = 3;    // seconds; loudness is measured in stretches of this length
constexpr double silence = -70; // dB; softer samples don't count
constexpr int boss_level = 7;   // events from this level on have a boss
// SoundManager has two pools of players, and the smaller pool has this many players. While fewer sounds are playing,
// none is cut off to make room for another.
constexpr std::size_t fewest_pool = 20;

double rounded(double number) { return std::round(number * 10) / 10; }
}

struct Ear::Channel {
	VoiceId voice;
	Res<Sound> sound;
	const std::vector<float>* samples = nullptr; // an effect's samples; null for music
	std::optional<MusicStream> music;
	double position = 0, pitch = 1;
	float gain = 0;
	bool looping = false, paused = false;

	// Adds the sound's next samples; false when it has ended.
	bool add(std::span<float> out) {
		// A paused sound adds nothing, but it hasn't ended. With false, listen() would remove it
		// and it could never go on.
		if (paused) return true;
		if (music) {
			std::vector<float> stereo(out.size() * 2);
			music->render(stereo);
			// The mean of the two music channels goes into the mix, which has one channel.
			for (std::size_t i = 0; i < out.size(); i++) out[i] += gain * (stereo[2 * i] + stereo[2 * i + 1]) / 2;
			return !music->over();
		}
		for (float& sample : out) {
			auto at = std::size_t(position);
			// Two neighbouring samples are needed to find a value between them, so the sound ends,
			// or starts again, at its last sample.
			if (at + 1 >= samples->size()) {
				if (!looping) return false;
				position = 0, at = 0;
			}
			auto between = float(position - double(at));
			sample += gain * from_the_middle * std::lerp((*samples)[at], (*samples)[at + 1], between);
			// The position counts samples and may lie between two of them. With a pitch of 1.5 it
			// goes from 10 to 11.5, where the value halfway between samples 11 and 12 is used.
			position += pitch;
		}
		return true;
	}
};

// Measures loudness in full stretches. Samples wait here until a stretch is complete, so it may be
// made up of several visits to the same scene, and an unfinished rest isn't in the report.
struct Ear::Meter {
	std::vector<float> samples;
	double energy = 0, loudest = silence;
	int stretches = 0;

	void add(std::span<const float> more) {
		samples.insert(samples.end(), more.begin(), more.end());
		if (double(samples.size()) < breath * sound_rate) return;
		double loudness = measure_loudness(samples, breath);
		samples.clear();
		// Silent stretches are left out, or long pauses would pull the mean down.
		if (loudness <= silence) return;
		loudest = std::max(loudest, loudness);
		// Decibels can't be averaged directly, so powers are added up. Stretches of −20 and −10 dB
		// have the powers 0.01 and 0.1. Their mean is 0.055, which report() gives as −12.6 dB.
		energy += std::pow(10, loudness / 10), stretches++;
	}
	Value report() const {
		if (stretches == 0) return {};
		return Value::List{rounded(10 * std::log10(energy / stretches)), rounded(loudest)};
	}
};

struct Ear::Scene {
	Meter music, effects;
	double seconds = 0, clipped = 0;
	float peak = 0;
	std::size_t voices = 0;
	std::map<std::string, int> together, cut, heard;
};

// Sounds can begin before the first call of listen(), and begin() already writes to the present
// scene.
Ear::Ear() : _scene(&_scenes["before"]) {}
Ear::~Ear() = default;

const std::vector<float>& Ear::effect(const SoundEffect& effect) {
	// The variants take turns: with three of them, an effect plays 0, 1, 2 and then 0 again.
	int variant = _turns[&effect]++ % effect.variants;
	auto& samples = _effects[{&effect, variant}];
	// Each variant is rendered once and kept. Channels point to these samples, so they must stay
	// in place while a sound plays.
	if (samples.empty()) samples = render_effect(effect, variant);
	return samples;
}

void Ear::begin(const Voice& voice) {
	std::string name(voice.sound->name());
	_scene->heard[name]++;
	auto& starts = _starts[name];
	// Time moves only in listen(), so sounds that begin between two calls have the same start.
	// After starts at 1.00 and 1.02, one at 1.04 makes three together.
	std::erase_if(starts, [this](double start) { return _time - start > moment; });
	// A sound that can't be heard is still listed under "heard", but doesn't count as playing
	// together with others.
	if (SoundDevice::heard(voice.id) > 0) starts.push_back(_time);
	int& together = _scene->together[name];
	together = std::max(together, int(starts.size()));
	// If a new sound takes the place of an old one, cut() has been called for the old sound just before.
	if (std::string cut = std::exchange(_cut, {}); !cut.empty() && _channels.size() + 1 >= fewest_pool)
		_scene->cut[cut + " for " + name]++;

	auto channel = std::make_unique<Channel>(voice.id, voice.sound);
	if (auto music = voice.sound.as<Music>())
		channel->music.emplace(*music).skip(voice.position);
	else
		channel->samples = &effect(*voice.sound.as<SoundEffect>());
	channel->position = voice.position * sound_rate;
	_channels.push_back(std::move(channel));
	// This looks the channel up by its voice, so the channel has to be in the list by now. It sets
	// gain, pitch, looping and pause.
	changed(voice);
}

void Ear::changed(const Voice& voice) {
	auto found = std::ranges::find(_channels, voice.id, [](auto& channel) { return channel->voice; });
	// The sound may have ended in the mix already, and then listen() has removed its channel.
	if (found == _channels.end()) return;
	Channel& channel = **found;
	channel.gain = float(heard(voice.id));
	channel.pitch = voice.state.pitch;
	channel.looping = voice.state.looping;
	channel.paused = voice.state.paused;
}

void Ear::cut(const Voice& voice) {
	// The name waits for the begin() that follows. listen() clears it, so a sound that was cut in
	// an earlier step isn't blamed on a later one.
	_cut = voice.sound->name();
	std::erase_if(_channels, [&](auto& channel) { return channel->voice == voice.id; });
}

void Ear::listen(const std::string& scene, double seconds) {
	_scene = &_scenes[scene];
	_cut.clear();
	_time += seconds;
	std::vector<float> music(std::size_t(std::lround(seconds * sound_rate))), effects(music.size());
	std::erase_if(_channels, [&](auto& channel) { return !channel->add(channel->music ? music : effects); });
	float peak = 0;
	// The peak is taken from the sum, since music and effects that are each below 1 can exceed it
	// together.
	for (std::size_t i = 0; i < music.size(); i++) peak = std::max(peak, std::abs(music[i] + effects[i]));
	_scene->peak = std::max(_scene->peak, peak);
	// One sample above 1 is enough to count the whole step as clipped.
	if (peak > 1) _scene->clipped += seconds;
	_scene->music.add(music);
	_scene->effects.add(effects);
	_scene->seconds += seconds;
	_scene->voices = std::max(_scene->voices, _channels.size());
}

Value::Dict Ear::report() const {
	Value::Dict report;
	for (auto& [name, scene] : _scenes) {
		auto counts = [](auto& all, int least) {
			// Small numbers are dropped: a sound that was at most once "together" never met
			// another of its name.
			Value::Dict some;
			for (auto& [sound, count] : all)
				if (count >= least) some.set(sound, count);
			return some;
		};
		report.set(name, Value::Dict{{"seconds", rounded(scene.seconds)},
		                             {"music", scene.music.report()},
		                             {"effects", scene.effects.report()},
		                             {"peak", rounded(linear_to_db(scene.peak))},
		                             {"clipped", std::round(scene.clipped * 1000) / 1000},
		                             {"voices", int(scene.voices)},
		                             {"together", counts(scene.together, 2)},
		                             {"cut", counts(scene.cut, 1)},
		                             {"heard", counts(scene.heard, 1)}});
	}
	return report;
}

void Listener::frame(double) {
	auto scene = [this]() -> std::string {
		if (!tree()->current_scene()) return "between";
		// The order of these questions matters. Without an event the scene's own name is used,
		// even during a pause, and a pause during a fight counts as "panel" and not as part of the
		// fight.
		auto events = singleton<事件进程>(*this);
		auto event = events->获取当前事件资源();
		if (!event) return std::string(tree()->current_scene()->name().text());
		std::string stage(events->获取当前编排阶段标识().text());
		if (tree()->paused()) return "panel";
		if (event->事件类型 != EventType::ENEMY) return "station";
		return stage + (event->事件等级 >= boss_level ? " boss" : " fight");
	};
	// The cast isn't checked, so this node may only run in a tree whose sound device is an Ear.
	// The fixed step sets how much sound is mixed, whatever time the frame really took.
	static_cast<Ear&>(tree()->sound()).listen(scene(), Tree::fixed_step);
}

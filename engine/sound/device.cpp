#include "engine/sound/device.h"

double db_to_linear(double db) { return std::pow(10, db / 20); }
double linear_to_db(double linear) { return 20 * std::log10(std::max(linear, 1e-10)); }

SoundDevice::SoundDevice() {
	_buses["Master"] = {};
	add_bus("SFX");
	add_bus("BGM");
}

SoundDevice::VoiceId SoundDevice::start(const Res<Sound>& sound, const SoundState& state, double from_second) {
	if (!sound) return 0;
	Sound::Times times = sound->times();
	if (from_second >= times.length) return 0;
	_voices.push_back({++_last, sound, state, times, std::max(0.0, from_second)});
	if (from_second <= 0) join_copy(_voices.back());
	begin(_voices.back());
	return _last;
}

void SoundDevice::join_copy(Voice& voice) {
	constexpr double together = 0.04;   // seconds; a copy that begins later than this is played separately
	constexpr double much_louder = 1.5; // a copy this many times as loud as the first voice is played separately
	constexpr double loudest = 2;       // copies can make the first voice at most this many times as loud
	auto joins = [](const Voice& one) { return !one.state.looping && !one.state.paused && !one.first; };
	if (!joins(voice)) return;
	for (Voice& first : _voices) {
		if (first.sound != voice.sound || &first == &voice || !joins(first)) continue;
		if (std::abs(first.position - voice.position) >= together * first.state.pitch) continue;
		const double alone = gain(first.state), own = gain(voice.state);
		if (alone <= 0 || own > much_louder * alone * first.share) continue;
		first.share = std::min(std::hypot(first.share, own / alone), loudest);
		voice.first = first.id;
		return changed(first);
	}
}

const SoundDevice::Voice* SoundDevice::find(VoiceId id) const {
	auto voice = std::ranges::find(_voices, id, &Voice::id);
	return voice != _voices.end() ? &*voice : nullptr;
}

void SoundDevice::change(VoiceId id, const SoundState& state) {
	auto voice = const_cast<Voice*>(find(id));
	if (!voice || voice->state == state) return;
	voice->state = state;
	changed(*voice);
}

void SoundDevice::stop(VoiceId id) {
	auto voice = find(id);
	if (!voice) return;
	cut(*voice);
	_voices.erase(_voices.begin() + (voice - _voices.data()));
	for (Voice& copy : _voices) { // the stopped voice was played instead of its copies, so they must now be heard
		if (copy.first != id) continue;
		copy.first = 0;
		join_copy(copy);
		changed(copy);
	}
}

double SoundDevice::position(VoiceId id) const {
	auto voice = find(id);
	return voice ? voice->position : 0;
}

void SoundDevice::tell_time(std::int64_t microseconds) {
	// The longest time between two frames, in seconds. A longer gap means that the machine was suspended and its
	// speakers were silent.
	constexpr double longest = 1.5;
	double passed = _time ? double(microseconds - *_time) / 1e6 : 0;
	_time = microseconds;
	if (passed <= 0 || passed > longest || _held) return;
	std::erase_if(_voices, [&](Voice& voice) {
		if (voice.state.paused) return false;
		const Sound::Times& times = voice.times;
		bool before_end = voice.position < times.to;
		voice.position += passed * voice.state.pitch;
		if (voice.state.looping && before_end && voice.position >= times.to && times.to > times.from)
			voice.position = times.from + std::fmod(voice.position - times.to, times.to - times.from);
		return voice.position >= times.length;
	});
}

void SoundDevice::hold(bool on) {
	_held = on;
	_time.reset(); // so that the time during which sounds were paused does not count as played
}

void SoundDevice::frame(std::int64_t microseconds) {
	tell_time(microseconds);
	_owners.walk([](VoiceOwner& owner) { owner.renew_voice(); });
}

void SoundDevice::add_bus(Id bus, Id into) {
	if (!has_bus(bus)) _buses[bus].into = into;
}

double SoundDevice::bus_volume(Id bus) const {
	auto found = _buses.find(bus);
	return found != _buses.end() ? found->second.volume : 0;
}

void SoundDevice::set_bus_volume(Id bus, double db) {
	if (!has_bus(bus)) return;
	_buses[bus].volume = db;
	bus_changed();
}

bool SoundDevice::bus_muted(Id bus) const {
	auto found = _buses.find(bus);
	return found != _buses.end() && found->second.muted;
}

void SoundDevice::set_bus_muted(Id bus, bool muted) {
	if (!has_bus(bus)) return;
	_buses[bus].muted = muted;
	bus_changed();
}

void SoundDevice::bus_changed() {
	for (const Voice& voice : _voices) changed(voice);
}

double SoundDevice::heard(VoiceId id) const {
	auto voice = find(id);
	return voice && !voice->first ? gain(voice->state) * voice->share : 0;
}

double SoundDevice::gain(const SoundState& state) const {
	double db = state.volume;
	Id name = state.bus;
	// Sounds on an unknown bus go to "Master". The limit of `i` ends the loop if buses lead into each other in a
	// circle.
	for (std::size_t i = 0; i <= _buses.size() && !name.empty(); i++) {
		auto bus = _buses.find(name);
		if (bus == _buses.end()) bus = _buses.find("Master");
		if (bus->second.muted) return 0;
		db += bus->second.volume;
		name = bus->second.into;
	}
	return db_to_linear(db);
}

#pragma once
#include "engine/sound/recipe.h"
#include "engine/time/links.h"

double db_to_linear(double db);
double linear_to_db(double linear);

// How a voice sounds at the moment.
struct SoundState {
	Id bus = "Master";
	double volume = 0; // dB
	double pitch = 1;  // also its speed
	double pan = 0;    // −1 left … 1 right
	bool looping = false, paused = false;
	bool operator==(const SoundState&) const = default;
};

// Has a voice, and is asked about it in every frame while it sounds.
class VoiceOwner : public Linked<VoiceOwner> {
public:
	virtual void renew_voice() = 0;

protected:
	~VoiceOwner() = default;
};

// Keeps the voices that sound, and the buses. This one is silent, but keeps time: a sound ends when it would be heard
// to end. Subclasses make it audible; the game cannot tell the difference.
//
// Ten copies of a sound that begin together would only clip and rattle. The first is heard for them all, as loud as
// they would be if they had nothing in common.
class SoundDevice : public Object {
public:
	using VoiceId = std::uint32_t; // 0 is none; never used twice

	SoundDevice();
	~SoundDevice() override = default;

	// --- Voices
	VoiceId start(const Res<Sound>& sound, const SoundState& state, double from_second = 0);
	void change(VoiceId voice, const SoundState& state);
	void stop(VoiceId voice);
	bool playing(VoiceId voice) const { return find(voice) != nullptr; }
	double position(VoiceId voice) const; // seconds into the sound
	int voice_count() const { return int(_voices.size()); }
	// The machine's time; voices move along. May be told as often as one likes.
	void tell_time(std::int64_t microseconds);
	void follow(VoiceOwner& owner) { _owners.add(owner); }
	// Just before a frame is drawn: all that sounds is where it is seen.
	virtual void frame(std::int64_t microseconds);
	// For as long as nobody sees the game: all that sounds stands still, at once and also when no further frame comes.
	virtual void hold(bool on);
	// Sounds are made when first played, or before if they are announced.
	virtual void prepare(const Res<Sound>& sound) {}
	// With all the buses on its way, as a factor; 0 for one that is over.
	double heard(VoiceId voice) const;

	// --- Buses: "SFX" and "BGM" lead into "Master"
	bool has_bus(Id bus) const { return _buses.contains(bus); }
	void add_bus(Id bus, Id into = "Master");
	double bus_volume(Id bus) const; // dB
	void set_bus_volume(Id bus, double db);
	bool bus_muted(Id bus) const;
	void set_bus_muted(Id bus, bool muted);

protected:
	struct Voice {
		VoiceId id;
		Res<Sound> sound;
		SoundState state;
		Sound::Times times;
		double position;
		double share = 1;  // how loud it is heard for itself and its copies
		VoiceId first = 0; // the one that is heard for this copy
	};
	virtual void begin(const Voice& voice) {}
	virtual void changed(const Voice& voice) {}
	// Cut off; a voice that has come to its end is not told.
	virtual void cut(const Voice& voice) {}
	const std::vector<Voice>& voices() const { return _voices; }

private:
	struct Bus {
		double volume = 0;
		bool muted = false;
		Id into;
	};
	const Voice* find(VoiceId voice) const;
	void join_copy(Voice& voice);
	double gain(const SoundState& state) const;
	void bus_changed();

	std::vector<Voice> _voices;
	WalkedLinks<VoiceOwner> _owners;
	std::unordered_map<Id, Bus> _buses;
	VoiceId _last = 0;
	std::optional<std::int64_t> _time;
	bool _held = false;
};

// Remembers what was started, for tests.
class RecordingSoundDevice : public SoundDevice {
public:
	struct Start {
		Res<Sound> sound;
		SoundState state;
		double from_second;
	};
	std::vector<Start> starts;

protected:
	void begin(const Voice& voice) override { starts.push_back({voice.sound, voice.state, voice.position}); }
};

// The machine's speakers; a silent device where there are none.
std::unique_ptr<SoundDevice> open_sound_device();

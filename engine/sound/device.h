#pragma once
#include "engine/sound/recipe.h"
#include "engine/time/links.h"

double db_to_linear(double db);
double linear_to_db(double linear);

// How a voice sounds at the moment. A voice is one sound that is being played.
struct SoundState {
	Id bus = "Master";
	double volume = 0; // dB
	double pitch = 1;  // factor for pitch and speed
	double pan = 0;    // −1 left … 1 right
	bool looping = false, paused = false;
	bool operator==(const SoundState&) const = default;
};

// Something that plays a voice. While the voice sounds, renew_voice() is called in every frame.
class VoiceOwner : public Linked<VoiceOwner> {
public:
	virtual void renew_voice() = 0;

protected:
	~VoiceOwner() = default;
};

// Keeps the voices that sound, and the buses. This base class is silent, but keeps time: a sound ends when it would end
// for a listener. Subclasses make it audible; for the game there is no difference.
//
// Many copies of a sound that begin together would only clip and rattle. So only the first is heard, as loud as they
// would be together if they were different sounds.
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
	// Tells the machine's time, and moves all voices on. May be called at any time, also several times in a frame.
	void tell_time(std::int64_t microseconds);
	void follow(VoiceOwner& owner) { _owners.add(owner); }
	// Called in each frame just before drawing, so that every sound comes from where its node is seen.
	virtual void frame(std::int64_t microseconds);
	// Stops all sounds while nobody sees the game. This works at once, even if no further frame comes.
	virtual void hold(bool on);
	// Asks for the samples of a sound early, so that they are ready when it is first played.
	virtual void prepare(const Res<Sound>& sound) {}
	// How loud a voice is heard, as a factor, with all its buses; 0 when it is over.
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
		double share = 1;  // how loud it is heard, as a factor, for itself and its copies
		VoiceId first = 0; // the voice that is heard in place of this copy; 0: it is heard itself
	};
	virtual void begin(const Voice& voice) {}
	virtual void changed(const Voice& voice) {}
	// Called when a voice is stopped, not when it has come to its own end.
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

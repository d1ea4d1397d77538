#pragma once
#include "engine/sound/recipe.h"
#include "engine/time/links.h"

double db_to_linear(double db);
double linear_to_db(double linear);

// How a voice sounds at this moment. A voice is one sound that is being played.
struct SoundState {
	Id bus = "Master";
	double volume = 0; // dB
	double pitch = 1;  // factor for pitch and speed
	double pan = 0;    // −1 left … 1 right
	bool looping = false, paused = false;
	bool operator==(const SoundState&) const = default;
};

// Base class of objects that play a voice, such as SoundPlayer. After follow(), renew_voice() is called in every frame,
// to update the voice or to notice its end.
class VoiceOwner : public Linked<VoiceOwner> {
public:
	virtual void renew_voice() = 0;

protected:
	~VoiceOwner() = default;
};

// Manages the buses and all voices that are playing. This base class is silent, but each voice still lasts as long as
// its sound, so the game runs in the same way without speakers. Subclasses make the voices audible.
//
// When the same sound is started many times at almost the same moment, the copies would distort. So only the first copy
// is played, and made louder for each of the others.
class SoundDevice : public Object {
public:
	using VoiceId = std::uint32_t; // 0 means no voice; an id is never used twice

	SoundDevice();
	~SoundDevice() override = default;

	// --- Voices
	VoiceId start(const Res<Sound>& sound, const SoundState& state, double from_second = 0);
	void change(VoiceId voice, const SoundState& state);
	void stop(VoiceId voice);
	bool playing(VoiceId voice) const { return find(voice) != nullptr; }
	double position(VoiceId voice) const; // seconds into the sound
	int voice_count() const { return int(_voices.size()); }
	// Moves all voices on to the given time of the machine's clock. May be called several times in a frame.
	void tell_time(std::int64_t microseconds);
	void follow(VoiceOwner& owner) { _owners.add(owner); }
	// Called in each frame just before drawing, when all nodes are at their final places, so that each sound comes from
	// the place where its node is seen.
	virtual void frame(std::int64_t microseconds);
	// Pauses all sounds while the game is hidden. This works immediately, even if no more frames are run.
	virtual void hold(bool on);
	// Prepares the samples of a sound, so that it can start without delay later.
	virtual void prepare(const Res<Sound>& sound) {}
	// How loud a voice is, as a factor that includes the volume of its buses; 0 if the voice has ended.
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
		double share = 1;  // factor for the volume: above 1 if this voice also replaces copies that are not played
		VoiceId first = 0; // the voice that is played instead of this copy; 0: this voice is played itself
	};
	virtual void begin(const Voice& voice) {}
	virtual void changed(const Voice& voice) {}
	// Called when a voice is stopped before its end.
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

// Records which sounds were started, for tests.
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

// Returns the device for the machine's speakers, or a silent device if there are none.
std::unique_ptr<SoundDevice> open_sound_device();

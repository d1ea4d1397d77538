#include "engine/sound/device.h"
#include "engine/sound/music.h"
#include "engine/system/log.h"
#include <AL/al.h>
#include <AL/alc.h>
#define AL_ALEXT_PROTOTYPES
#include <AL/alext.h>
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace {
constexpr int most_sources = 64;
constexpr std::size_t part_samples = sound_rate / 10; // the samples of music are made in parts of this length
constexpr int parts_ahead = 5;                        // how many parts are made in advance

// The longest sleep of the worker thread when it has nothing to do:
using std::chrono::milliseconds;
constexpr milliseconds music_pace{30}; // while music plays, since new parts are needed soon
// Without music; the worker only checks whether the speaker is still connected.
constexpr milliseconds speaker_pace{500};
constexpr milliseconds search_pace{3000}; // without a speaker; the worker searches for a new one

std::vector<std::int16_t> to_16_bits(std::span<const float> samples) {
	std::vector<std::int16_t> out(samples.size());
	for (std::size_t i = 0; i < out.size(); i++)
		out[i] = std::int16_t(std::lround(std::clamp(samples[i], -1.f, 1.f) * 32767));
	return out;
}

// An opened OpenAL device and its context.
struct Speaker {
	ALCdevice* device = nullptr;
	ALCcontext* context = nullptr;

	explicit operator bool() const { return context; }

	static Speaker open() {
		ALCdevice* device = alcOpenDevice(nullptr);
		if (!device) return {};
		// Turn on OpenAL's limiter: many loud sounds at the same time are made softer instead of being distorted.
		const ALCint wishes[] = {ALC_FREQUENCY, sound_rate, ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, 0};
		if (ALCcontext* context = alcCreateContext(device, wishes)) return {device, context};
		alcCloseDevice(device);
		return {};
	}

	void close() const {
		alcDestroyContext(context);
		alcCloseDevice(device);
	}

	bool connected() const {
		ALCint answer = ALC_TRUE;
		alcGetIntegerv(device, ALC_CONNECTED, 1, &answer);
		return answer;
	}
};

// Plays through OpenAL. A worker thread makes all samples, so neither the start of the game nor a frame waits for a
// sound. The samples of effects are made once and kept; those of music are made shortly before they are played.
class OpenALDevice : public SoundDevice {
public:
	explicit OpenALDevice(Speaker speaker) : _speaker(speaker) {
		alcMakeContextCurrent(speaker.context);
		_worker = std::thread([this] { work(); });
	}

	~OpenALDevice() override {
		{
			std::lock_guard lock(_mutex);
			_quit = true;
		}
		_wake.notify_one();
		_worker.join();
		alcMakeContextCurrent(nullptr);
		_speaker.close();
	}

	void prepare(const Res<Sound>& sound) override {
		auto effect = sound.as<SoundEffect>();
		if (!effect) return;
		std::lock_guard lock(_mutex);
		for (int variant = 0; variant < effect->variants; variant++) recording(sound, *effect, variant);
		_wake.notify_one();
	}

	void frame(std::int64_t microseconds) override {
		if (_speaker_changed.exchange(false))
			for (const Voice& voice : voices())
				if (!has_channel(voice)) begin(voice);
		SoundDevice::frame(microseconds);
	}

	void hold(bool on) override {
		SoundDevice::hold(on);
		{
			std::lock_guard lock(_mutex);
			_held = on;
			on ? alcDevicePauseSOFT(_speaker.device) : alcDeviceResumeSOFT(_speaker.device);
		}
		_wake.notify_one();
	}

protected:
	void begin(const Voice& voice) override {
		std::lock_guard lock(_mutex);
		Channel* channel = free_channel();
		if (!channel) return;
		channel->voice = voice.id;
		channel->from_second = float(voice.position);
		channel->paused = voice.state.paused;
		if (auto effect = voice.sound.as<SoundEffect>()) {
			channel->recording = &recording(voice.sound, *effect, next_variant(*effect));
		} else if (auto music = voice.sound.as<Music>()) {
			_kept.insert({music.get(), voice.sound});
			channel->music = std::make_shared<Stream>(*music, voice.state.looping, voice.position);
		}
		apply(*channel, voice);
		if (channel->recording && channel->recording->buffer)
			start(*channel);
		else
			_wake.notify_one();
	}

	void changed(const Voice& voice) override {
		std::lock_guard lock(_mutex);
		for (Channel& channel : _channels)
			if (channel.voice == voice.id) apply(channel, voice);
	}

	void cut(const Voice& voice) override {
		std::lock_guard lock(_mutex);
		for (Channel& channel : _channels) {
			if (channel.voice != voice.id) continue;
			alSourceStop(channel.source);
			release(channel);
		}
	}

private:
	// The samples of one variant of an effect. While `buffer` is 0, they are not ready yet. Recordings are never moved
	// or deleted.
	struct Recording {
		const SoundEffect* effect;
		int variant;
		ALuint buffer = 0;
	};
	struct Stream {
		Stream(const Music& music, bool looping, double from) : looping(looping), music(music), skip(from) {}
		std::atomic<bool> looping;
		// Only the worker thread uses the members below:
		const Music& music;
		double skip;
		std::optional<MusicStream> notes;
	};
	struct Channel {
		ALuint source = 0;
		VoiceId voice = 0;
		Recording* recording = nullptr;
		std::shared_ptr<Stream> music;
		float from_second = 0;
		bool started = false, paused = false;
	};

	Recording& recording(const Res<Sound>& sound, const SoundEffect& effect, int variant) {
		auto& found = _recordings[{&effect, variant}];
		if (!found) {
			_kept.insert({sound.get(), sound});
			found = std::make_unique<Recording>(&effect, variant);
			_wanted.push_back(found.get());
		}
		return *found;
	}

	// Chooses a variant of an effect, but not the one that was played last.
	int next_variant(const SoundEffect& effect) {
		if (effect.variants < 2) return 0;
		int& last = _last_variant[&effect];
		int others = effect.variants - 1, step = 1 + std::min(others - 1, int((_luck.next() + 1) / 2 * float(others)));
		return last = (last + step) % effect.variants;
	}

	static ALint state_of(const Channel& channel) {
		ALint state;
		alGetSourcei(channel.source, AL_SOURCE_STATE, &state);
		return state;
	}

	bool has_channel(const Voice& voice) {
		std::lock_guard lock(_mutex);
		return std::ranges::find(_channels, voice.id, &Channel::voice) != _channels.end();
	}

	// Returns a channel for a new voice, or null. After a voice has ended, its last samples may still be playing, so
	// take only a channel that OpenAL reports as stopped.
	Channel* free_channel() {
		for (Channel& channel : _channels) {
			if (channel.voice && (channel.music || !channel.started || state_of(channel) != AL_STOPPED)) continue;
			release(channel);
			return &channel;
		}
		if (_channels.size() == most_sources) return nullptr;
		Channel channel;
		alGenSources(1, &channel.source);
		if (!channel.source) return nullptr;
		alSourcei(channel.source, AL_SOURCE_RELATIVE, AL_TRUE);
		_channels.push_back(channel);
		return &_channels.back();
	}

	void release(Channel& channel) {
		if (channel.music) drop_heard(channel);
		alSourcei(channel.source, AL_BUFFER, 0);
		channel = {.source = channel.source};
	}

	// Removes the parts of the music that have been played, and returns how many are still waiting.
	int drop_heard(Channel& channel) {
		ALint heard = 0, queued = 0;
		for (alGetSourcei(channel.source, AL_BUFFERS_PROCESSED, &heard); heard > 0; heard--) {
			ALuint buffer;
			alSourceUnqueueBuffers(channel.source, 1, &buffer);
			alDeleteBuffers(1, &buffer);
		}
		alGetSourcei(channel.source, AL_BUFFERS_QUEUED, &queued);
		return queued;
	}

	void apply(Channel& channel, const Voice& voice) {
		const SoundState& state = voice.state;
		alSourcef(channel.source, AL_GAIN, float(heard(voice.id)));
		alSourcef(channel.source, AL_PITCH, float(state.pitch));
		float x = float(state.pan);
		alSource3f(channel.source, AL_POSITION, x, 0, -std::sqrt(1 - x * x));
		alSourcei(channel.source, AL_LOOPING, !channel.music && state.looping);
		if (channel.music) channel.music->looping = state.looping;
		if (channel.paused == state.paused) return;
		channel.paused = state.paused;
		if (!channel.started) return;
		if (state.paused)
			alSourcePause(channel.source);
		else
			alSourcePlay(channel.source);
	}

	void start(Channel& channel) {
		if (channel.recording) {
			alSourcei(channel.source, AL_BUFFER, ALint(channel.recording->buffer));
			alSourcef(channel.source, AL_SEC_OFFSET, channel.from_second);
		}
		if (!channel.paused) alSourcePlay(channel.source);
		channel.started = true;
	}

	// --- The worker thread. It releases the lock while it makes samples.
	void work() {
		std::unique_lock lock(_mutex);
		while (!_quit) {
			if (_held)
				_wake.wait(lock);
			else if (!_speaker.connected())
				change_speaker(lock);
			else if (!continue_music(lock) && !make_effect(lock))
				_wake.wait_for(lock, plays_music() ? music_pace : speaker_pace);
		}
	}

	bool plays_music() const {
		return std::ranges::any_of(_channels, [](const Channel& channel) { return channel.music != nullptr; });
	}

	// Opens another speaker after the old one was disconnected. All OpenAL buffers and sources are lost with the old
	// speaker, so the samples are made again. Then all sounds continue on the new speaker.
	void change_speaker(std::unique_lock<std::mutex>& lock) {
		lock.unlock();
		Speaker next = Speaker::open();
		lock.lock();
		if (!next) {
			_wake.wait_for(lock, search_pace, [this] { return _quit; });
			return;
		}
		alcMakeContextCurrent(next.context);
		if (_held) alcDevicePauseSOFT(next.device);
		std::swap(_speaker, next);
		_channels.clear();
		_wanted.clear();
		for (auto& [of, recording] : _recordings) {
			recording->buffer = 0;
			_wanted.push_back(recording.get());
		}
		_speaker_changed = true;
		lock.unlock();
		next.close(); // `next` contains the old speaker now
		lock.lock();
	}

	bool continue_music(std::unique_lock<std::mutex>& lock) {
		for (std::size_t i = 0; i < _channels.size(); i++) {
			auto stream = _channels[i].music;
			if (!stream) continue;
			int waiting = drop_heard(_channels[i]);
			if (waiting >= parts_ahead) continue;
			if (stream->notes && stream->notes->over()) {
				if (waiting == 0) release(_channels[i]);
				continue;
			}
			lock.unlock();
			if (!stream->notes) stream->notes.emplace(stream->music);
			stream->notes->set_looping(stream->looping);
			stream->notes->skip(std::exchange(stream->skip, 0));
			std::array<float, part_samples * 2> samples;
			stream->notes->render(samples);
			auto data = to_16_bits(samples);
			lock.lock();
			if (_channels[i].music != stream) return true;
			ALuint buffer;
			alGenBuffers(1, &buffer);
			alBufferData(buffer, AL_FORMAT_STEREO16, data.data(), ALsizei(data.size() * 2), sound_rate);
			alSourceQueueBuffers(_channels[i].source, 1, &buffer);
			if (!_channels[i].started || state_of(_channels[i]) == AL_STOPPED) start(_channels[i]);
			return true;
		}
		return false;
	}

	bool make_effect(std::unique_lock<std::mutex>& lock) {
		if (_wanted.empty()) return false;
		auto next = std::ranges::find_if(_wanted, [&](Recording* wanted) {
			return std::ranges::any_of(_channels, [&](const Channel& channel) { return channel.recording == wanted; });
		});
		if (next == _wanted.end()) next = _wanted.begin();
		Recording* recording = *next;
		_wanted.erase(next);
		lock.unlock();
		auto data = to_16_bits(render_effect(*recording->effect, recording->variant));
		lock.lock();
		alGenBuffers(1, &recording->buffer);
		alBufferData(recording->buffer, AL_FORMAT_MONO16, data.data(), ALsizei(data.size() * 2), sound_rate);
		for (Channel& channel : _channels)
			if (channel.recording == recording && !channel.started) start(channel);
		return true;
	}

	std::unordered_map<const SoundEffect*, int> _last_variant;
	NoiseSource _luck{std::uint32_t(std::chrono::steady_clock::now().time_since_epoch().count())};

	std::atomic<bool> _speaker_changed = false; // the voices have no channels on the new speaker yet
	std::mutex _mutex;                          // protects everything below, and the OpenAL sources
	std::condition_variable _wake;
	Speaker _speaker;
	bool _quit = false, _held = false;
	std::vector<Channel> _channels;
	std::map<std::pair<const SoundEffect*, int>, std::unique_ptr<Recording>> _recordings;
	std::deque<Recording*> _wanted;
	// Keeps the sounds alive that the worker reads. The worker cannot hold handles itself: their reference counts are
	// not thread-safe, so only the main thread may copy them.
	std::unordered_map<const Sound*, Res<Sound>> _kept;
	std::thread _worker;
};
}

std::unique_ptr<SoundDevice> open_sound_device() {
	if (Speaker speaker = Speaker::open()) return std::make_unique<OpenALDevice>(speaker);
	log_info("No sound device: the game is silent.");
	return std::make_unique<SoundDevice>();
}

/*
 * Turns sound effects into mono samples. In render_effect, each layer becomes one or more voices
 * that add their samples to a shared buffer; distortion, echo and room, removal of very low
 * frequencies, the closing of a loop or a short fade, and the scaling to the wanted loudness
 * follow in this order. Voices and the space effect keep their phases, filters and delay lines
 * between calls of add, so consecutive stretches of a sound must be requested in order. All
 * randomness comes from seeds, so that a variant can be made again.
 */
#include "engine/sound/synth.h"

namespace {
constexpr int block = 16; // envelope, pitch and filter are calculated only once for this many samples
constexpr double tau = 2 * std::numbers::pi;

// Takes whole turns instead of radians: 0.25 gives 1. The table has one entry more than its 1024
// steps, so that interpolation after entry 1023 also has a right neighbour.
float fast_sine(double turns) {
	static const auto table = [] {
		std::array<float, 1025> t;
		for (int i = 0; i < 1025; i++) t[i] = float(std::sin(i * tau / 1024));
		return t;
	}();
	double x = (turns - std::floor(turns)) * 1024;
	int i = int(x);
	return table[i] + (table[i + 1] - table[i]) * float(x - i);
}

// A correction that smooths the jumps of square and saw waves (PolyBLEP). Without it, high notes sound harsh.
float rounded_jump(double phase, double step) {
	// `step` is the phase change per sample, so only the samples next to a jump are changed. Just
	// after the jump the correction rises from −1 to 0, just before it from 0 to 1. Both sides of
	// an upward jump from −1 to 1 thus meet at 0.
	if (phase < step) {
		double x = phase / step;
		return float(x + x - x * x - 1);
	}
	if (phase > 1 - step) {
		double x = (phase - 1) / step;
		return float(x * x + x + x + 1);
	}
	return 0;
}

// Falls from 1 to exactly 0 while x goes from 0 to 1: fast at first, then slowly, like the volume of a bell after a
// stroke.
double fall(double x) {
	if (x >= 1) return 0;
	constexpr double steep = 4.5;
	static const double end = std::exp(-steep);
	// The exponential alone would still be 0.011 at x = 1, and the cut to 0 could be heard as a
	// click. Subtracting this rest and scaling again makes the curve end at 0. Halfway, fall(0.5)
	// is about 0.095.
	return (std::exp(-steep * x) - end) / (1 - end);
}

double semitones(double interval) { return std::exp2(interval / 12); }

double struck_time(const SoundLayer& l) { return l.attack + l.hold + l.decay; }
// Without sustain the note is already silent after its decay, so the release adds no time.
double note_length(const SoundLayer& l) { return struck_time(l) + (l.sustain > 0 ? l.release : 0); }
double layer_length(const SoundLayer& l) {
	return l.start + std::max<std::size_t>(l.notes.size(), 1) * l.note_time - l.note_time + note_length(l);
}
double dry_length(const SoundEffect& effect) {
	double length = 0;
	for (const SoundLayer& layer : effect.layers) length = std::max(length, layer_length(layer));
	return length;
}
double space_length(const SoundSpace& space) {
	double echo = 0;
	if (space.echo > 0) {
		// Counts the repeats until an echo has fallen to 1 percent. With echo 0.5 and feedback
		// 0.35 that is log(0.02) / log(0.35), about 3.7 repeats. The clamp keeps the divisor
		// finite and away from 0.
		double repeats = std::log(0.01 / space.echo) / std::log(std::clamp(space.echo_feedback, 0.01, 0.95));
		echo = space.echo_time * (1 + std::max(0.0, repeats));
	}
	return std::max(echo, space.room > 0 ? space.room_time * 0.8 : 0.0);
}
}

// Each voice takes a new seed, and the caller's `seed` moves on with it, so that noises played
// together are not copies of each other.
void add_voices(std::vector<LayerVoice>& voices, const SoundLayer& layer, double pitch, double gain,
                std::uint32_t& seed) {
	static const std::vector<double> single{0};
	double delay = layer.start;
	for (double note : layer.notes.empty() ? single : layer.notes) {
		voices.emplace_back(layer, pitch * semitones(note), gain, ++seed, delay);
		delay += layer.note_time;
	}
}

// The voice keeps a pointer to the layer, which must therefore outlive it and stay in place. Time
// is negative until the delay is over. The filter follows the pitch only half as far: a note one
// octave higher (pitch 2) raises the low-pass limit by a factor of 1.41.
LayerVoice::LayerVoice(const SoundLayer& layer, double pitch, double gain, std::uint32_t seed, double delay)
    : _layer(&layer), _time(-delay), _frequency(layer.frequency * pitch),
      _gain(float(gain * db_to_linear(layer.volume))), _filter_shift(std::sqrt(pitch)), _noise(seed) {}

void LayerVoice::release_when_struck() { _released = struck_time(*_layer); }

double LayerVoice::envelope(double time) const {
	const SoundLayer& l = *_layer;
	double attack = std::max(l.attack, 0.001), level;
	if (time < attack) {
		level = time / attack;
	} else {
		double x = time - attack - l.hold;
		level = x <= 0 ? 1 : l.decay > 0 ? l.sustain + (1 - l.sustain) * fall(x / l.decay) : l.sustain;
	}
	// The release scales the envelope that is still running, so a note released during its attack
	// or decay continues from its current level without a jump. The minimum of 3 ms avoids a click
	// and a division by 0.
	return time > _released ? level * fall((time - _released) / std::max(l.release, 0.003)) : level;
}

float LayerVoice::wave(double step) {
	const SoundLayer& l = *_layer;
	switch (l.wave) {
	case Wave::Sine:
	case Wave::Triangle: {
		double bend = 0;
		if (l.fm > 0) {
			_fm_phase += step * l.fm_ratio;
			// `fm` is a phase shift in radians; dividing by `tau` converts it to turns, the unit
			// of fast_sine.
			bend = l.fm / tau * fast_sine(_fm_phase) * (l.fm_decay > 0 ? fall(_time / l.fm_decay) : 1);
		}
		if (l.wave == Wave::Sine) return fast_sine(_phase + bend);
		// The shift by a quarter turn makes the triangle start at 0 and rise, as the sine does.
		double x = _phase + bend + 0.25;
		x -= std::floor(x);
		return float(1.2 * (1 - 4 * std::abs(x - 0.5)));
	}
	case Wave::Square: {
		// The phase counted from the falling edge: it is 0 when `_phase` reaches `width`. This
		// edge jumps down, so its correction is subtracted.
		double other = _phase + 1 - l.width;
		if (other >= 1) other -= 1;
		float s = _phase < l.width ? 1.f : -1.f;
		// Subtract the mean: a wave that is high for only a short time has a constant offset.
		return 0.5f * (s + rounded_jump(_phase, step) - rounded_jump(other, step) - float(2 * l.width - 1));
	}
	case Wave::Saw: return 0.6f * (float(2 * _phase - 1) - rounded_jump(_phase, step));
	case Wave::White: return 0.6f * _noise.next();
	// Adds three smoothed copies of the same white noise, with long, medium and short memory, so
	// that the spectrum falls gently towards high frequencies.
	case Wave::Pink: {
		float white = _noise.next();
		_pink[0] = 0.99765f * _pink[0] + white * 0.0990460f;
		_pink[1] = 0.96300f * _pink[1] + white * 0.2965164f;
		_pink[2] = 0.57000f * _pink[2] + white * 1.0526913f;
		return 0.25f * (_pink[0] + _pink[1] + _pink[2] + white * 0.1848f);
	}
	// Borrows `_pink[0]` as its memory, which is free because a layer has a single wave. The
	// factor 0.985 pulls the sum back to 0, so it cannot drift away.
	case Wave::Brown: return 3.f * (_pink[0] = 0.985f * _pink[0] + 0.06f * _noise.next());
	case Wave::Grain: return 0.9f * (_held + (_held_next - _held) * float(_phase));
	}
	return 0;
}

bool LayerVoice::add(std::span<float> out) {
	const SoundLayer& l = *_layer;
	double whole = struck_time(l);
	for (std::size_t from = 0; from < out.size(); from += block) {
		std::size_t count = std::min<std::size_t>(block, out.size() - from);
		double next = _time + double(count) / sound_rate;
		// Blocks that begin during the delay are skipped whole, so a note can start up to a third
		// of a millisecond late.
		if (_time < 0 && _time < _released) {
			_time = next;
			continue;
		}
		if (_time > _released + std::max(l.release, 0.003) || (l.sustain <= 0 && _time > whole)) return false;

		// The envelope is taken at the end of the block, and the level moves there in equal steps.
		// A level that changed only once per block would be heard as a buzz.
		float level = float(envelope(next)) * _gain, level_step = (level - _level) / float(count);
		double slide = l.sweep == 0       ? 0
		               : l.sweep_time > 0 ? l.sweep * (1 - fall(_time / l.sweep_time))
		                                  : l.sweep * std::min(1.0, _time / whole);
		if (l.vibrato > 0) slide += l.vibrato * fast_sine(_time * l.vibrato_rate) * std::min(1.0, _time * 4);
		// The limit of 0.45 turns per sample (21600 Hz) stays below half the sample rate, above
		// which a tone would fold back to a lower pitch.
		double step = std::min(_frequency * semitones(slide) / sound_rate, 0.45);

		// Use a state variable filter, which stays stable while its cut-off frequency changes.
		double low_corner = 0, low_k = 0, low_a = 0, high_k = 0;
		if (l.low_pass > 0) {
			double corner = l.low_pass * _filter_shift * semitones(l.low_pass_sweep * std::min(1.0, _time / whole));
			low_corner = std::tan(std::numbers::pi * std::min(corner / sound_rate, 0.45));
			low_k = 1.414 * (1 - std::min(l.resonance, 0.95));
			low_a = 1 / (1 + low_corner * (low_corner + low_k));
		}
		if (l.high_pass > 0) high_k = 1 - std::exp(-tau * l.high_pass / sound_rate);

		for (std::size_t i = 0; i < count; i++) {
			float s = wave(step);
			_phase += step;
			if (_phase >= 1) {
				_phase -= 1;
				if (l.wave == Wave::Grain) _held = _held_next, _held_next = _noise.next();
			}
			if (l.crush > 0) {
				// The phase starts at 1, so the first sample is captured at once. With `crush` at
				// 12000 it grows by 0.25 per sample, and each captured value is held for four
				// samples.
				_crush_phase += l.crush / sound_rate;
				if (_crush_phase >= 1) _crush_phase -= 1, _crushed = s;
				s = _crushed;
			}
			if (l.low_pass > 0) {
				float band = float(low_a * (_low[0] + low_corner * (s - _low[1])));
				float low = _low[1] + float(low_corner) * band;
				_low[0] = 2 * band - _low[0];
				_low[1] = 2 * low - _low[1];
				s = low;
			}
			if (l.high_pass > 0) {
				_high[0] += float(high_k) * (s - _high[0]);
				s -= _high[0];
				_high[1] += float(high_k) * (s - _high[1]);
				s -= _high[1];
			}
			_level += level_step;
			out[from + i] += s * _level;
		}
		_time = next;
	}
	return true;
}

SpaceEffect::SpaceEffect(const SoundSpace& space) : _space(space) {
	if (space.echo > 0) {
		for (Line& line : _echo)
			line.samples.resize(std::max<std::size_t>(1, std::size_t(space.echo_time * sound_rate)));
	}
	if (space.room > 0) {
		constexpr std::array lengths{1687, 2053, 2551, 3109}; // primes, so that the echoes do not add up to a tone
		for (int i = 0; i < 4; i++) {
			_room[i].samples.resize(lengths[i]);
			// Each pass through a line lowers the sound so that it reaches a thousandth (−60 dB)
			// after `room_time`. For 1687 samples and 1.2 s the factor is about 0.82.
			_room_gain[i] = float(std::pow(0.001, lengths[i] / (space.room_time * sound_rate)));
		}
	}
}

void SpaceEffect::add(std::span<const float> echo_send, std::span<const float> room_send, std::span<float> left,
                      std::span<float> right) {
	auto turn = [](Line& line, float in, float damping) {
		float& slot = line.samples[line.at];
		float out = slot;
		line.damped += damping * (in - line.damped);
		slot = line.damped;
		if (++line.at == line.samples.size()) line.at = 0;
		return out;
	};
	if (_space.echo > 0) {
		float feedback = float(std::min(_space.echo_feedback, 0.95)), share = float(_space.echo);
		for (std::size_t i = 0; i < left.size(); i++) {
			// Each echo comes from the opposite side of the one before.
			float a = _echo[0].samples[_echo[0].at], b = _echo[1].samples[_echo[1].at];
			// `a` and `b` were read before the lines turn, because turning overwrites those slots.
			// Only the first line gets the input; the second is fed by the first, and then feeds
			// it in return.
			turn(_echo[0], echo_send[i] + b * feedback, 0.45f);
			turn(_echo[1], a * feedback, 0.45f);
			left[i] += share * (a + 0.3f * b);
			right[i] += share * (b + 0.3f * a);
		}
	}
	if (_space.room > 0) {
		float share = float(_space.room) * 0.5f;
		for (std::size_t i = 0; i < left.size(); i++) {
			std::array<float, 4> back;
			for (int k = 0; k < 4; k++) back[k] = _room[k].samples[_room[k].at] * _room_gain[k];
			float mean = 0.5f * (back[0] + back[1] + back[2] + back[3]);
			// Half the sum minus the line's own output spreads sound over all lines and keeps its
			// energy: 1, 0, 0, 0 becomes −0.5, 0.5, 0.5, 0.5, whose squares still add up to 1.
			// Only the gains and the damping make the room fade.
			for (int k = 0; k < 4; k++) turn(_room[k], room_send[i] + mean - back[k], 0.6f);
			left[i] += share * (back[0] + back[2]);
			right[i] += share * (back[1] + back[3]);
		}
	}
}

double measure_loudness(std::span<const float> samples, double window) {
	// The filter constants below, from BS.1770, are valid only for this sample rate.
	static_assert(sound_rate == 48000);
	double x1 = 0, x2 = 0, y1 = 0, y2 = 0, z1 = 0, z2 = 0;
	std::vector<double> energy(1, 0.0);
	energy.reserve(samples.size() + 1);
	for (float x : samples) {
		double y = 1.53512485958697 * x - 2.69169619 * x1 + 1.19839281 * x2 + 1.69065929 * y1 - 0.73248077 * y2;
		double z = y - 2 * y1 + y2 + 1.99004745 * z1 - 0.99007225 * z2;
		x2 = x1, x1 = x, y2 = y1, y1 = y, z2 = z1, z1 = z;
		// A running sum: the energy of any window is the difference of two entries.
		energy.push_back(energy.back() + z * z);
	}
	std::size_t width = std::max<std::size_t>(1, std::size_t(window * sound_rate)), last = energy.size() - 1;
	double loudest = 0;
	// A sound shorter than the window is still divided by the full width, so a short click counts
	// as softer than a long tone of the same level.
	if (last <= width) loudest = energy[last];
	for (std::size_t i = width; i <= last; i += 480) loudest = std::max(loudest, energy[i] - energy[i - width]);
	return -0.691 + 10 * std::log10(loudest / double(width) + 1e-12);
}

std::vector<float> on_small_speaker(std::span<const float> samples) {
	std::vector<float> out(samples.begin(), samples.end());
	for (int pass = 0; pass < 2; pass++) {
		float low = 0;
		for (float& s : out) s -= low += 0.06f * (s - low);
	}
	return out;
}

double balanced_loudness(std::span<const float> samples) {
	constexpr double usual_loss = 6; // dB that effects usually lose on a small speaker
	// A sound that loses exactly the usual 6 dB keeps its normal value: (−20 − 26 + 6) / 2 = −20.
	// One that loses more counts as softer and is amplified more.
	return (measure_loudness(samples) + measure_loudness(on_small_speaker(samples)) + usual_loss) / 2;
}

Sound::Times SoundEffect::times() const {
	double length = std::max(0.01, dry_length(*this) + space_length(space) - loop);
	return {length, 0, length};
}

namespace {
std::vector<float> mix_layers(const SoundEffect& effect, int variant) {
	NoiseSource luck(std::uint32_t(variant) * 7919u + 17u);
	// Variant 0 has the pitch of the recipe. In others, a `spread` of 0.6 shifts all layers
	// together by up to 0.6 semitones and each layer by up to 0.24 more.
	double all = variant == 0 ? 0 : effect.spread * luck.next();
	std::uint32_t seed = std::uint32_t(variant) * 1000u;
	std::vector<LayerVoice> voices;
	for (const SoundLayer& layer : effect.layers) {
		double own = variant == 0 ? 0 : effect.spread * 0.4 * luck.next();
		add_voices(voices, layer, semitones(all + own), 1, seed);
	}
	std::vector<float> out(std::size_t((dry_length(effect) + space_length(effect.space)) * sound_rate));
	for (LayerVoice& voice : voices) {
		voice.release_when_struck();
		voice.add(out);
	}
	return out;
}

// Blends the samples after the end of a loop into its start.
void close_loop(std::vector<float>& samples, double seconds) {
	// The blend takes at most half of the samples, so that the start and the end do not overlap.
	// The new first sample is the old one at `length`, which directly followed the new last one;
	// hence the loop closes without a jump.
	std::size_t blend = std::min(std::size_t(seconds * sound_rate), samples.size() / 2),
	            length = samples.size() - blend;
	for (std::size_t i = 0; i < blend; i++) {
		// Fade with square roots: the squares of both factors add up to 1, which keeps the loudness of mixed noises
		// constant.
		float k = float(i) / float(blend);
		samples[i] = samples[i] * std::sqrt(k) + samples[length + i] * std::sqrt(1 - k);
	}
	samples.resize(length);
}

void fade_end(std::vector<float>& samples) {
	std::size_t fade = std::min<std::size_t>(samples.size(), sound_rate / 100);
	for (std::size_t i = 0; i < fade; i++) samples[samples.size() - 1 - i] *= float(i) / float(fade);
}

float peak_of(std::span<const float> samples) {
	float peak = 1e-6f;
	for (float s : samples) peak = std::max(peak, std::abs(s));
	return peak;
}

void drive(std::vector<float>& samples, double db) {
	// Scaling by the peak first makes the distortion independent of the layers' volumes. At 6 dB
	// the peak becomes about 2, which tanh limits to 0.96.
	float gain = float(db_to_linear(db)) / peak_of(samples);
	for (float& s : samples) s = std::tanh(s * gain);
}

void balance(std::vector<float>& samples, double loudness) {
	// The smaller gain wins, so a sound with short, high peaks can stay softer than `loudness`.
	double gain = std::min(db_to_linear(loudness - balanced_loudness(samples)), db_to_linear(-3) / peak_of(samples));
	for (float& s : samples) s *= float(gain);
}
}

std::vector<float> render_effect(const SoundEffect& effect, int variant) {
	std::vector<float> out = mix_layers(effect, variant);
	if (effect.drive > 0) drive(out, effect.drive);
	if (effect.space.echo > 0 || effect.space.room > 0) {
		std::vector<float> left(out.size()), right(out.size());
		SpaceEffect(effect.space).add(out, out, left, right);
		for (std::size_t i = 0; i < out.size(); i++) out[i] += 0.7f * (left[i] + right[i]);
	}
	// Remove frequencies that are too low to be heard.
	float low = 0;
	for (float& s : out) s -= low += 0.004f * (s - low);
	if (effect.loop > 0)
		close_loop(out, effect.loop);
	else
		fade_end(out);
	// Must come last, because each step before it changes the loudness and the peak.
	balance(out, effect.loudness);
	return out;
}

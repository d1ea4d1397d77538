#include "engine/sound/music.h"

namespace {
constexpr std::size_t part = 256; // number of samples that are made in one go

template <class Call> void each_word(std::string_view text, Call call) {
	auto is_space = [](char c) { return c == ' ' || c == '\t' || c == '\n'; };
	for (auto at = text.begin(); at != text.end();) {
		auto start = std::find_if_not(at, text.end(), is_space);
		at = std::find_if(start, text.end(), is_space);
		if (std::string_view word(start, at); !word.empty() && word != "|") call(word);
	}
}

std::vector<std::string_view> words(std::string_view text) {
	std::vector<std::string_view> found;
	each_word(text, [&](std::string_view word) { found.push_back(word); });
	return found;
}

std::size_t count_words(std::string_view text) {
	std::size_t count = 0;
	each_word(text, [&](std::string_view) { count++; });
	return count;
}

// Reads a tempo such as "@90"; returns 0 if the number is missing.
double read_tempo(std::string_view word) { return std::max(0.0, std::atof(std::string(word.substr(1)).c_str())); }

// Compares texts instead of ids: another thread calls this, where creating an Id is not allowed.
const std::map<Id, std::string>* find_pattern(const Music& music, std::string_view name) {
	for (auto& [id, pattern] : music.patterns)
		if (id.text() == name) return &pattern;
	return nullptr;
}

// Reads a note such as "F#4" and returns its distance from C4, in semitones.
std::optional<double> read_pitch(std::string_view word) {
	if (word == "x") return 0;
	constexpr std::string_view letters = "C D EF G A B";
	if (word.size() < 2 || word[0] == ' ') return {};
	std::size_t step = letters.find(word[0]);
	if (step == letters.npos) return {};
	double pitch = double(step);
	word.remove_prefix(1);
	if (word[0] == '#')
		pitch++, word.remove_prefix(1);
	else if (word[0] == 'b')
		pitch--, word.remove_prefix(1);
	if (word.size() != 1 || word[0] < '0' || word[0] > '8') return {};
	return pitch + 12 * (word[0] - '4');
}

std::optional<Score::Note> read_note(std::string_view word) {
	Score::Note note;
	if (word == "=") return note;
	if (word.ends_with('!'))
		note.volume = 3, word.remove_suffix(1);
	else if (word.ends_with(','))
		note.volume = -5, word.remove_suffix(1);
	while (true) {
		std::size_t plus = std::min(word.find('+'), word.size());
		auto pitch = read_pitch(word.substr(0, plus));
		if (!pitch) return {};
		note.pitches.push_back(*pitch);
		if (plus == word.size()) return note;
		word.remove_prefix(plus + 1);
	}
}

// Limits loud samples softly instead of cutting them off.
float soft(float x) {
	float size = std::abs(x);
	return size < 0.6f ? x : std::copysign(0.6f + 0.3f * std::tanh((size - 0.6f) / 0.3f), x);
}

// Turns a piece of music into a Score: adds the rows of each entry in `order`, one after the other.
class ScoreReader {
public:
	explicit ScoreReader(const Music& music) : _music(music), _tempo(music.tempo) {}

	Score read() {
		for (int entry = 0; entry < int(_music.order.size()); entry++) {
			if (entry == _music.loop_from) _score.loop_from = _score.rows.size();
			if (entry == _music.loop_to) _score.loop_to = _score.rows.size();
			read_entry(_music.order[std::size_t(entry)]);
		}
		if (!_score.loop_to) _score.loop_to = _score.rows.size();
		_score.times = _music.times();
		return std::move(_score);
	}

private:
	struct Line {
		const MusicTrack* track;
		std::vector<std::string_view> words;
	};

	void wrong(const char* what, std::string_view word) { _score.errors.push_back(what + std::string(word)); }

	void read_entry(std::string_view entry) {
		_lines.clear();
		for (std::string_view word : words(entry)) {
			if (word[0] == '@')
				change_tempo(word);
			else if (auto pattern = find_pattern(_music, word))
				add_pattern(*pattern);
			else
				wrong("no such pattern: ", word);
		}
		std::size_t length = 0;
		for (const Line& line : _lines) length = std::max(length, line.words.size());
		std::size_t first = _score.rows.size();
		for (std::size_t row = 0; row < length; row++) add_row(row);
		if (length > 0) silence_others(_score.rows[first]);
	}

	// Ends the notes of all tracks that no pattern plays now.
	void silence_others(Score::Row& row) {
		for (auto& [name, track] : _music.tracks)
			if (std::ranges::find(_lines, &track, &Line::track) == _lines.end()) row.notes.push_back({&track, {}, 0});
	}

	void change_tempo(std::string_view word) {
		if (double tempo = read_tempo(word); tempo > 0)
			_tempo = tempo;
		else
			wrong("not a tempo: ", word);
	}

	void add_pattern(const std::map<Id, std::string>& pattern) {
		for (auto& [name, text] : pattern) {
			auto track = _music.tracks.find(name);
			if (track == _music.tracks.end())
				wrong("no such track: ", name.text());
			else if (std::ranges::find(_lines, &track->second, &Line::track) != _lines.end())
				wrong("two patterns play this track at once: ", name.text());
			else if (auto line = words(text); !line.empty())
				_lines.push_back({&track->second, std::move(line)});
		}
	}

	void add_row(std::size_t number) {
		double row_time = 60 / _tempo / _music.rows_per_beat;
		Score::Row row{_time + (number % 2 ? _music.swing * row_time : 0), {}};
		for (const Line& line : _lines) {
			std::string_view word = line.words[number % line.words.size()];
			if (word == ".") continue;
			if (auto note = read_note(word)) {
				note->track = line.track;
				row.notes.push_back(std::move(*note));
			} else {
				wrong("not a note: ", word);
			}
		}
		_score.rows.push_back(std::move(row));
		_time += row_time;
	}

	const Music& _music;
	double _tempo, _time = 0;
	std::vector<Line> _lines;
	Score _score;
};
}

Score read_score(const Music& music) { return ScoreReader(music).read(); }

// Counts the rows without reading their notes. This function is called whenever a piece begins, so it must be quick.
Sound::Times Music::times() const {
	Times times;
	double time = 0, beats_a_minute = tempo;
	for (int entry = 0; entry < int(order.size()); entry++) {
		if (entry == loop_from) times.from = time;
		if (entry == loop_to) times.to = time;
		std::size_t rows = 0;
		for (std::string_view word : words(order[std::size_t(entry)])) {
			if (double changed = word[0] == '@' ? read_tempo(word) : 0; changed > 0) beats_a_minute = changed;
			if (auto pattern = find_pattern(*this, word))
				for (auto& [track, line] : *pattern) rows = std::max(rows, count_words(line));
		}
		time += double(rows) * 60 / beats_a_minute / rows_per_beat;
	}
	if (times.to <= 0) times.to = time;
	times.length = time + tail;
	return times;
}

MusicStream::MusicStream(const Music& music, bool looping)
    : _score(read_score(music)), _space(music.space), _end(std::int64_t(_score.times.length * sound_rate)),
      _looping(looping), _volume(db_to_linear(music.volume)) {}

void MusicStream::play_row(const Score::Row& row) {
	for (const Score::Note& note : row.notes) {
		for (Playing& old : _playing) {
			if (old.track != note.track || old.released) continue;
			for (LayerVoice& voice : old.voices) voice.release();
			old.released = true;
		}
		if (note.pitches.empty() || !note.track->instrument) continue;
		Playing playing{note.track, {}};
		double gain = db_to_linear(note.track->volume + note.volume) * _volume;
		for (double pitch : note.pitches)
			for (const SoundLayer& layer : note.track->instrument->layers)
				add_voices(playing.voices, layer, std::exp2(pitch / 12), gain, _seed);
		_playing.push_back(std::move(playing));
	}
}

void MusicStream::render(std::span<float> out) {
	while (!out.empty()) {
		if (_looping && _row == _score.loop_to) {
			auto back = std::int64_t((_score.times.to - _score.times.from) * sound_rate);
			if (_sample >= std::int64_t(_score.times.to * sound_rate) && back > 0)
				_sample -= back, _row = _score.loop_from;
		}
		while (_row < _score.rows.size() && _score.rows[_row].time * sound_rate <= double(_sample)) {
			if (_looping && _row == _score.loop_to) break;
			play_row(_score.rows[_row++]);
		}
		double next = _row < _score.rows.size() ? _score.rows[_row].time : _looping ? _score.times.to : 1e9;
		auto until = std::max<std::int64_t>(1, std::int64_t(std::ceil(next * sound_rate)) - _sample);
		std::size_t count = std::min({part, out.size() / 2, std::size_t(until)});
		render_part(out.first(count * 2));
		_sample += std::int64_t(count);
		out = out.subspan(count * 2);
	}
}

void MusicStream::render_part(std::span<float> out) {
	std::size_t count = out.size() / 2;
	std::array<float, part> mono, echo{}, room{}, left{}, right{};
	for (Playing& playing : _playing) {
		const MusicTrack& track = *playing.track;
		std::fill_n(mono.begin(), count, 0.f);
		std::erase_if(playing.voices, [&](LayerVoice& voice) { return !voice.add(std::span(mono).first(count)); });
		double angle = (track.pan + 1) * std::numbers::pi / 4;
		float l = float(std::cos(angle)), r = float(std::sin(angle)), e = float(track.echo), m = float(track.room);
		for (std::size_t i = 0; i < count; i++) {
			left[i] += mono[i] * l;
			right[i] += mono[i] * r;
			echo[i] += mono[i] * e;
			room[i] += mono[i] * m;
		}
	}
	std::erase_if(_playing, [](const Playing& playing) { return playing.voices.empty(); });
	_space.add(std::span(echo).first(count), std::span(room).first(count), std::span(left).first(count),
	           std::span(right).first(count));
	// Fade out all sound in the last second, so that no note is cut off.
	for (std::size_t i = 0; i < count; i++) {
		auto left_over = double(_end - _sample - std::int64_t(i)) / sound_rate;
		float fade = float(std::clamp(left_over, 0.0, 1.0));
		out[2 * i] = soft(left[i]) * fade;
		out[2 * i + 1] = soft(right[i]) * fade;
	}
}

void MusicStream::skip(double seconds) {
	std::vector<float> heard(part * 2);
	for (double at = 0; at < seconds && !over(); at += double(part) / sound_rate) render(heard);
}

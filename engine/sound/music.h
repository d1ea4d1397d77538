#pragma once
#include "engine/sound/recipe.h"
#include "engine/sound/synth.h"

// A piece of music as one long list of rows, in the order in which they are played.
struct Score {
	struct Note {
		const MusicTrack* track = nullptr;
		std::vector<double> pitches; // intervals from C4; if empty, the note that the track is playing ends
		double volume = 0;
	};
	struct Row {
		double time = 0; // seconds from the start
		std::vector<Note> notes;
	};
	std::vector<Row> rows;
	Sound::Times times;
	std::size_t loop_from = 0, loop_to = 0; // indices in `rows`
	std::vector<std::string> errors;        // reports words that are not notes, and unknown names
};
Score read_score(const Music& music);

// Makes the samples of a piece in small parts while it is played. So playing starts without delay, and the samples of a
// whole piece are never in memory.
class MusicStream {
public:
	// The piece must live as long as the stream.
	explicit MusicStream(const Music& music, bool looping = false);
	void set_looping(bool looping) { _looping = looping; }
	// Fills `out` with the next stereo samples (left, right, left, …). After the end of the piece, these are silence.
	void render(std::span<float> out);
	void skip(double seconds);
	bool over() const { return _sample >= _end; }

private:
	struct Playing {
		const MusicTrack* track;
		std::vector<LayerVoice> voices;
		bool released = false;
	};
	Score _score;
	SpaceEffect _space;
	std::vector<Playing> _playing;
	std::size_t _row = 0;
	std::int64_t _sample = 0, _end; // samples from the start of the piece
	bool _looping;
	std::uint32_t _seed = 0;
	double _volume;

	void play_row(const Score::Row& row);
	void render_part(std::span<float> out);
};

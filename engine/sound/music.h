#pragma once
#include "engine/sound/recipe.h"
#include "engine/sound/synth.h"

// A piece of music, its patterns laid out in the order in which they sound.
struct Score {
	struct Note {
		const MusicTrack* track = nullptr;
		std::vector<double> pitches; // intervals from C4; none: the track falls silent
		double volume = 0;
	};
	struct Row {
		double time = 0; // seconds from the start
		std::vector<Note> notes;
	};
	std::vector<Row> rows;
	Sound::Times times;
	std::size_t loop_from = 0, loop_to = 0; // rows
	std::vector<std::string> errors;        // words that are no notes, and unknown names
};
Score read_score(const Music& music);

// Makes the samples of a piece bit by bit, far quicker than it sounds. So nothing waits for a whole piece, and no piece
// is stored.
class MusicStream {
public:
	// The piece must live as long as the stream.
	explicit MusicStream(const Music& music, bool looping = false);
	void set_looping(bool looping) { _looping = looping; }
	// Fills `out` with stereo samples (left, right, left, …); with silence after the end.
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

#pragma once
#include "engine/core/resource.h"

// What sounds are made of. A recipe says how something sounds; synth.h and music.h make samples of it.

enum class Wave : std::uint8_t {
	Sine,
	Triangle,
	Square,
	Saw,
	White, // noise, from bright to dark
	Pink,
	Brown,
	Grain // noise that changes `frequency` times a second: gravel, water, old consoles
};
ENUM_NAMES(Wave, Sine, Triangle, Square, Saw, White, Pink, Brown, Grain)

// One tone or noise. An effect lays several over each other, an instrument too: there the layer sounds as written for
// the note C4 and moves with the note. Times are seconds, frequencies Hz, volumes dB, intervals semitones.
struct SoundLayer {
	Wave wave = Wave::Sine;
	double volume = 0;
	double start = 0;
	double frequency = 261.63;
	double sweep = 0;      // the frequency slides by this interval …
	double sweep_time = 0; // … in this time, quickly at first; 0: evenly over the whole note
	double width = 0.5;    // share of the upper half of a square wave
	double vibrato = 0, vibrato_rate = 6;

	std::vector<double> notes; // intervals played one after the other, each ringing on
	double note_time = 0.08;

	// The level rises, stays, falls to `sustain`, and from there to silence when the note is let go. An effect lets go
	// when the fall is over.
	double attack = 0.002, hold = 0, decay = 0.2, sustain = 0, release = 0.06;

	// A second sine bends the phase: bells and metal. Its strength falls in `fm_decay`, or stays when that is 0.
	double fm = 0, fm_ratio = 1, fm_decay = 0;

	// A filter with its corner at `low_pass` (0: open) that slides by an interval over the note.
	double low_pass = 0, low_pass_sweep = 0, resonance = 0;
	double high_pass = 0;
	double crush = 0; // keeps only so many samples a second

	STRUCT_FIELDS(SoundLayer, wave, volume, start, frequency, sweep, sweep_time, width, vibrato, vibrato_rate, notes,
	              note_time, attack, hold, decay, sustain, release, fm, fm_ratio, fm_decay, low_pass, low_pass_sweep,
	              resonance, high_pass, crush)
};

// Repeats of a sound that fade, and the room around it.
struct SoundSpace {
	double echo = 0; // share of the sound that comes back
	double echo_time = 0.12, echo_feedback = 0.35;
	double room = 0, room_time = 1.2;

	STRUCT_FIELDS(SoundSpace, echo, echo_time, echo_feedback, room, room_time)
};

// What a player can play.
class Sound : public Resource {
public:
	// All in seconds. A player that loops goes back to `from` when it gets to `to`.
	struct Times {
		double length = 0, from = 0, to = 0;
	};
	virtual Times times() const { return {}; }
	FIELDS(Sound, Resource)
};

// A short sound, made once and kept. Its loudness is measured and brought to `loudness`, so that effects stay balanced
// however they are made.
class SoundEffect : public Sound {
public:
	std::vector<SoundLayer> layers;
	SoundSpace space;
	double loudness = -20;
	double drive = 0;    // dB into a soft limit: more punch, and overtones that small speakers can play
	int variants = 1;    // repeated hits take another one each time …
	double spread = 0.6; // … which differ by up to this interval
	double loop = 0;     // time over which the end is blended into the start, for sounds that run on

	Times times() const override;
	FIELDS(SoundEffect, Sound, layers, space, loudness, drive, variants, spread, loop)
};

class Instrument : public Resource {
public:
	std::vector<SoundLayer> layers;
	FIELDS(Instrument, Resource, layers)
};

// An instrument's place in a piece: how loud, where (−1 left … 1 right), and how much of it goes to the echo and the
// room.
struct MusicTrack {
	Res<Instrument> instrument;
	double volume = 0, pan = 0, echo = 0, room = 0;
	STRUCT_FIELDS(MusicTrack, instrument, volume, pan, echo, room)
};

// A piece of music, written like a tracker's table: a pattern has a line for each track, and a line has a word for each
// row.
//
//	theme:
//	  bells: C5 . E5 . | G5+C6 . = .
//	  drum:  x . . . | x . x! .
//
// A note rings on through "." until the next one or "=", or until what is played has no line for its track. "+" joins
// notes into a chord, "x" plays the instrument as it is written; "!" after a note makes it louder, "," softer; "|" is
// for the eye. A line shorter than its pattern starts again.
//
// `order` lists what is played: names of patterns that sound together, and "@90" for a new tempo. While a player loops,
// the music goes back to entry `loop_from` when it gets to `loop_to`; what follows is the ending.
class Music : public Sound {
public:
	double tempo = 120; // beats a minute
	int rows_per_beat = 4;
	double swing = 0; // how late every second row comes, as a share of a row
	double volume = 0;
	double tail = 3; // time in which the last notes die away
	SoundSpace space;
	std::map<Id, MusicTrack> tracks;
	std::map<Id, std::map<Id, std::string>> patterns;
	std::vector<std::string> order;
	int loop_from = 0, loop_to = 0;

	Times times() const override;
	FIELDS(Music, Sound, tempo, rows_per_beat, swing, volume, tail, space, tracks, patterns, order, loop_from, loop_to)
};

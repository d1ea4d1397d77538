#pragma once
#include "engine/core/resource.h"

// Recipes for sounds. A recipe describes a sound; synth.h and music.h make samples from it.

enum class Wave : std::uint8_t {
	Sine,
	Triangle,
	Square,
	Saw,
	White, // noises, from bright (White) to dark (Brown)
	Pink,
	Brown,
	Grain // noise that changes `frequency` times a second: gravel, water, old consoles
};
ENUM_NAMES(Wave, Sine, Triangle, Square, Saw, White, Pink, Brown, Grain)

// One tone or noise. An effect or an instrument consists of several layers at once. In an instrument, the layer sounds
// as written for the note C4, and higher or lower for other notes. Times are seconds, frequencies Hz, volumes dB,
// intervals semitones.
struct SoundLayer {
	Wave wave = Wave::Sine;
	double volume = 0;
	double start = 0;
	double frequency = 261.63;
	double sweep = 0;      // the frequency slides by this interval …
	double sweep_time = 0; // … in this time, fast at first; 0: evenly over the whole note
	double width = 0.5;    // share of a square wave that is high
	double vibrato = 0, vibrato_rate = 6;

	std::vector<double> notes; // intervals that are played one after the other, `note_time` apart; each rings on
	double note_time = 0.08;

	// The level rises (`attack`), stays (`hold`), falls to `sustain` (`decay`), and falls to silence when the note is
	// released (`release`). An effect releases its notes when `decay` is over.
	double attack = 0.002, hold = 0, decay = 0.2, sustain = 0, release = 0.06;

	// A second sine changes the phase, for bells and metal. `fm` is its strength, which falls in `fm_decay` seconds, or
	// stays if that is 0.
	double fm = 0, fm_ratio = 1, fm_decay = 0;

	// A filter that dampens frequencies above `low_pass` (0: no filter). This corner slides by `low_pass_sweep` over
	// the note.
	double low_pass = 0, low_pass_sweep = 0, resonance = 0;
	double high_pass = 0;
	double crush = 0; // keeps only so many samples a second, for a rough sound; 0: all

	STRUCT_FIELDS(SoundLayer, wave, volume, start, frequency, sweep, sweep_time, width, vibrato, vibrato_rate, notes,
	              note_time, attack, hold, decay, sustain, release, fm, fm_ratio, fm_decay, low_pass, low_pass_sweep,
	              resonance, high_pass, crush)
};

// Echoes of a sound, and the room around it.
struct SoundSpace {
	double echo = 0; // loudness of the echoes, from 0 to 1
	double echo_time = 0.12, echo_feedback = 0.35;
	double room = 0, room_time = 1.2;

	STRUCT_FIELDS(SoundSpace, echo, echo_time, echo_feedback, room, room_time)
};

// Anything that a sound player can play.
class Sound : public Resource {
public:
	// Seconds. A player that loops jumps back to `from` when it reaches `to`.
	struct Times {
		double length = 0, from = 0, to = 0;
	};
	virtual Times times() const { return {}; }
	FIELDS(Sound, Resource)
};

// A short sound. Its samples are made once and kept. Their volume is set so that the sound is heard with `loudness`
// (dB), which keeps effects balanced however they are made.
class SoundEffect : public Sound {
public:
	std::vector<SoundLayer> layers;
	SoundSpace space;
	double loudness = -20;
	// How many dB it is driven into a soft limit: this gives more punch, and overtones that small speakers can play.
	double drive = 0;
	int variants = 1;    // number of variants; each time another one is played …
	double spread = 0.6; // … which differ by up to this interval
	double loop = 0;     // for sounds that run on: seconds over which the end is blended into the start

	Times times() const override;
	FIELDS(SoundEffect, Sound, layers, space, loudness, drive, variants, spread, loop)
};

class Instrument : public Resource {
public:
	std::vector<SoundLayer> layers;
	FIELDS(Instrument, Resource, layers)
};

// An instrument in a piece of music: how loud, from which side (−1 left … 1 right), and how much of it goes to the echo
// and the room.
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
	double swing = 0; // by how much of a row every second row comes late
	double volume = 0;
	double tail = 3; // seconds in which the last notes die away
	SoundSpace space;
	std::map<Id, MusicTrack> tracks;
	std::map<Id, std::map<Id, std::string>> patterns;
	std::vector<std::string> order;
	int loop_from = 0, loop_to = 0;

	Times times() const override;
	FIELDS(Music, Sound, tempo, rows_per_beat, swing, volume, tail, space, tracks, patterns, order, loop_from, loop_to)
};

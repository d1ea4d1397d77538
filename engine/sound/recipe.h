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

// One tone or noise. Effects and instruments consist of several layers that are played together. In an instrument,
// `frequency` is the pitch for the note C4; other notes change it. Times are seconds, frequencies Hz, volumes dB,
// intervals semitones.
struct SoundLayer {
	Wave wave = Wave::Sine;
	double volume = 0;
	double start = 0;
	double frequency = 261.63;
	double sweep = 0; // the frequency slides by this interval
	// Duration of the slide, which is fast at first. 0: the slide is even and lasts for the whole note.
	double sweep_time = 0;
	double width = 0.5; // for a square wave: the share of each period in which the wave is high
	double vibrato = 0, vibrato_rate = 6;

	// Notes that are played one after the other, `note_time` apart, as intervals from the layer's pitch. Earlier notes
	// continue to sound.
	std::vector<double> notes;
	double note_time = 0.08;

	// The volume rises for `attack` seconds, stays for `hold`, falls to the level `sustain` during `decay`, and after
	// the note's end falls to silence during `release`. In an effect, a note ends when `decay` is over.
	double attack = 0.002, hold = 0, decay = 0.2, sustain = 0, release = 0.06;

	// A second sine changes the phase, for bells and metal. `fm` is its strength, which falls to 0 in `fm_decay`
	// seconds (0: it stays the same).
	double fm = 0, fm_ratio = 1, fm_decay = 0;

	// A filter that dampens frequencies above `low_pass` (0: no filter). This limit slides by the interval
	// `low_pass_sweep` during the note.
	double low_pass = 0, low_pass_sweep = 0, resonance = 0;
	double high_pass = 0;
	double crush = 0; // reduces the sound to this many samples a second, which makes it rough; 0: no change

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
	// In seconds. When a looping player reaches `to`, it continues at `from`.
	struct Times {
		double length = 0, from = 0, to = 0;
	};
	virtual Times times() const { return {}; }
	FIELDS(Sound, Resource)
};

// A short sound. Its samples are made once and kept. They are scaled so that the whole sound has the loudness
// `loudness` (dB), whatever the volumes of its layers are.
class SoundEffect : public Sound {
public:
	std::vector<SoundLayer> layers;
	SoundSpace space;
	double loudness = -20;
	// Distortion: amplifies the sound by this many dB and then limits it softly. This gives more punch, and overtones
	// that small speakers can play.
	double drive = 0;
	int variants = 1;    // number of variants; the same one is never played twice in a row
	double spread = 0.6; // the pitch of the variants differs by up to this interval
	double loop = 0;     // for looping sounds: seconds over which the end is blended into the start

	Times times() const override;
	FIELDS(SoundEffect, Sound, layers, space, loudness, drive, variants, spread, loop)
};

class Instrument : public Resource {
public:
	std::vector<SoundLayer> layers;
	FIELDS(Instrument, Resource, layers)
};

// An instrument in a piece of music, with its volume, its side (−1 left … 1 right), and how much echo and room sound it
// gets.
struct MusicTrack {
	Res<Instrument> instrument;
	double volume = 0, pan = 0, echo = 0, room = 0;
	STRUCT_FIELDS(MusicTrack, instrument, volume, pan, echo, room)
};

// A piece of music. It consists of patterns. A pattern has a line of text for each track, and all lines are played
// together, word by word:
//
//	theme:
//	  bells: C5 . E5 . | G5+C6 . = .
//	  drum:  x . . . | x . x! .
//
// "." continues the note before it. A note ends at the next note, at "=", or when no playing pattern has a line for its
// track. "+" joins notes into a chord, "x" plays the note C4, for drums. "!" after a note makes it louder, "," makes it
// softer.
// "|" has no effect and only makes lines easier to read. A line that is shorter than the pattern is repeated.
//
// `order` lists what is played: names of patterns that sound together, and "@90" for a new tempo. A looping player goes
// back to entry `loop_from` when it reaches `loop_to`. The entries from `loop_to` on are the ending, which is played
// only when looping is switched off.
class Music : public Sound {
public:
	double tempo = 120; // beats a minute
	int rows_per_beat = 4;
	double swing = 0; // every second row is delayed by this share of a row
	double volume = 0;
	double tail = 3; // seconds that are added after the last row, in which the last notes fade
	SoundSpace space;
	std::map<Id, MusicTrack> tracks;
	std::map<Id, std::map<Id, std::string>> patterns;
	std::vector<std::string> order;
	int loop_from = 0, loop_to = 0;

	Times times() const override;
	FIELDS(Music, Sound, tempo, rows_per_beat, swing, volume, tail, space, tracks, patterns, order, loop_from, loop_to)
};

/*
 * Attaches ranges to number fields of the sound recipes, in the units that the header gives for
 * them. Fields without an entry here, such as `sweep` and `fm`, get no range. The synthesizer also
 * limits some values itself: `echo_feedback` ends at 0.9 here, while the echo code caps it at
 * 0.95.
 */
#include "engine/sound/recipe.h"

DEFINE_FIELDS(SoundLayer, field_range("volume", -60, 24), field_range("start", 0, 10),
              field_range("frequency", 1, 20000), field_range("width", 0.01, 0.99), field_range("attack", 0, 20),
              field_range("hold", 0, 20), field_range("decay", 0, 20), field_range("sustain", 0, 1),
              field_range("release", 0, 20), field_range("resonance", 0, 1), field_range("crush", 0, 48000))
DEFINE_FIELDS(SoundSpace, field_range("echo", 0, 1), field_range("echo_time", 0.01, 2),
              field_range("echo_feedback", 0, 0.9), field_range("room", 0, 1), field_range("room_time", 0.1, 10))
DEFINE_FIELDS(Sound)
DEFINE_FIELDS(SoundEffect, field_range("loudness", -60, -6), field_range("drive", 0, 30), field_range("variants", 1, 8),
              field_range("loop", 0, 5))
DEFINE_FIELDS(Instrument)
DEFINE_FIELDS(MusicTrack, field_range("volume", -60, 24), field_range("pan", -1, 1), field_range("echo", 0, 1),
              field_range("room", 0, 1))
DEFINE_FIELDS(Music, field_range("tempo", 20, 400), field_range("rows_per_beat", 1, 16), field_range("swing", 0, 0.9),
              field_range("tail", 0, 20))

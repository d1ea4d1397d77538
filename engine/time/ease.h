#pragma once
#include "engine/core/fields.h"

// How a value moves from its start to its end. The first part of a name is the kind of curve. The second part says
// where the motion differs from an even one: In at the start, Out at the end.
enum class Ease : std::uint8_t {
	// clang-format off
	Linear,
	SineIn, SineOut, SineInOut, SineOutIn,
	QuadIn, QuadOut, QuadInOut, QuadOutIn,
	CubicIn, CubicOut, CubicInOut, CubicOutIn,
	QuartIn, QuartOut, QuartInOut, QuartOutIn,
	QuintIn, QuintOut, QuintInOut, QuintOutIn,
	ExpoIn, ExpoOut, ExpoInOut, ExpoOutIn,
	CircIn, CircOut, CircInOut, CircOutIn,
	BackIn, BackOut, BackInOut, BackOutIn,
	ElasticIn, ElasticOut, ElasticInOut, ElasticOutIn,
	BounceIn, BounceOut, BounceInOut, BounceOutIn,
	SpringIn, SpringOut, SpringInOut, SpringOutIn,
	// clang-format on
	Hold, // keeps the first value until the end, then jumps
};
ENUM_NAMES(Ease, Linear, SineIn, SineOut, SineInOut, SineOutIn, QuadIn, QuadOut, QuadInOut, QuadOutIn, CubicIn,
           CubicOut, CubicInOut, CubicOutIn, QuartIn, QuartOut, QuartInOut, QuartOutIn, QuintIn, QuintOut, QuintInOut,
           QuintOutIn, ExpoIn, ExpoOut, ExpoInOut, ExpoOutIn, CircIn, CircOut, CircInOut, CircOutIn, BackIn, BackOut,
           BackInOut, BackOutIn, ElasticIn, ElasticOut, ElasticInOut, ElasticOutIn, BounceIn, BounceOut, BounceInOut,
           BounceOutIn, SpringIn, SpringOut, SpringInOut, SpringOutIn, Hold)

// Converts a share of the time (0 to 1) to a share of the way (0 at the start, 1 at the end). Some curves go below 0 or
// above 1 in between.
double eased(Ease ease, double time);

#pragma once
#include "engine/core/fields.h"

// How a value gets from one end to the other. The first part of a name is the curve, the second where the curve shows:
// In at the start, Out at the end.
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
	Hold, // stays at the first value until the end
};
ENUM_NAMES(Ease, Linear, SineIn, SineOut, SineInOut, SineOutIn, QuadIn, QuadOut, QuadInOut, QuadOutIn, CubicIn,
           CubicOut, CubicInOut, CubicOutIn, QuartIn, QuartOut, QuartInOut, QuartOutIn, QuintIn, QuintOut, QuintInOut,
           QuintOutIn, ExpoIn, ExpoOut, ExpoInOut, ExpoOutIn, CircIn, CircOut, CircInOut, CircOutIn, BackIn, BackOut,
           BackInOut, BackOutIn, ElasticIn, ElasticOut, ElasticInOut, ElasticOutIn, BounceIn, BounceOut, BounceInOut,
           BounceOutIn, SpringIn, SpringOut, SpringInOut, SpringOutIn, Hold)

// The share of the way (0 at the start, 1 at the end) after a share of the time. Some curves go beyond 0 or 1 on the
// way.
double eased(Ease ease, double time);

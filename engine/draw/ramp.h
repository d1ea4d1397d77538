#pragma once
#include "engine/core/fields.h"

// A number that depends on a place from 0 to 1. `points` are in order: x is the place, y the number. With `eased` the
// number leaves and reaches each point gently instead of in a straight line.
struct Curve {
	std::vector<Vec2> points;
	bool eased = false;
	STRUCT_FIELDS(Curve, points, eased)

	double at(double place, double otherwise = 1) const;
};

// A colour that depends on a place from 0 to 1.
struct ColorRamp {
	struct Stop {
		double at = 0;
		Color color;
		STRUCT_FIELDS(Stop, at, color)
	};
	std::vector<Stop> stops;
	STRUCT_FIELDS(ColorRamp, stops)

	Color at(double place) const;
};

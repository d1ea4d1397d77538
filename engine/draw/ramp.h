#pragma once
#include "engine/core/fields.h"

// A curve: gives a number for each x from 0 to 1. `points` are sorted by x; y is the number. With `eased` the curve is
// smooth at the points, instead of a chain of straight lines.
struct Curve {
	std::vector<Vec2> points;
	bool eased = false;
	STRUCT_FIELDS(Curve, points, eased)

	double at(double place, double otherwise = 1) const;
};

// A colour gradient: gives a colour for each place from 0 to 1.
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

#pragma once
#include "engine/core/fields.h"

// A number that changes along a way from 0 to 1: points in order, x being the place on the way. `eased` leaves and
// reaches each point gently instead of in a straight line.
struct Curve {
	std::vector<Vec2> points;
	bool eased = false;
	STRUCT_FIELDS(Curve, points, eased)

	double at(double place, double otherwise = 1) const;
};

// A colour that changes along a way from 0 to 1.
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

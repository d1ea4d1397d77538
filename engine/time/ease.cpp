#include "engine/time/ease.h"

namespace {
constexpr double pi = std::numbers::pi;

// One function for each family, in its "In" form; eased() makes the other forms from it.
double sine(double t) { return 1 - std::cos(t * pi / 2); }
double quad(double t) { return t * t; }
double cubic(double t) { return t * t * t; }
double quart(double t) { return t * t * t * t; }
double quint(double t) { return t * t * t * t * t; }
double expo(double t) { return t <= 0 ? 0 : std::exp2(10 * (t - 1)); }
double circ(double t) { return 1 - std::sqrt(std::max(0.0, 1 - t * t)); }
// First moves backwards by a tenth of the way, then forward.
double back(double t) { return t * t * (2.70158 * t - 1.70158); }
double elastic(double t) {
	constexpr double period = 0.3;
	return t <= 0 ? 0 : -std::exp2(10 * (t - 1)) * std::sin((t - 1 - period / 4) * 2 * pi / period);
}
double bounce(double t) {
	// s runs from the end to the start. Seen in this direction, a ball falls and bounces three times, lower each time.
	double s = 1 - t;
	constexpr double speed = 7.5625, part = 2.75;
	if (s < 1 / part) return 1 - speed * s * s;
	if (s < 2 / part) return s -= 1.5 / part, 1 - (speed * s * s + 0.75);
	if (s < 2.5 / part) return s -= 2.25 / part, 1 - (speed * s * s + 0.9375);
	return s -= 2.625 / part, 1 - (speed * s * s + 0.984375);
}
double spring(double t) {
	// s runs from the end to the start. Seen in this direction, the value swings around its goal, faster and faster,
	// until it stands still there.
	double s = 1 - t;
	double swing = std::sin(s * pi * (0.2 + 2.5 * s * s * s)) * std::pow(t, 2.2) + s;
	return 1 - swing * (1 + 1.2 * t);
}

constexpr double (*families[])(double) = {sine, quad, cubic, quart, quint, expo, circ, back, elastic, bounce, spring};
}

double eased(Ease ease, double time) {
	if (time <= 0) return 0;
	if (time >= 1) return 1;
	if (ease == Ease::Linear) return time;
	if (ease == Ease::Hold) return 0;
	int index = int(ease) - 1;
	auto in = families[index / 4];
	auto out = [in](double t) { return 1 - in(1 - t); };
	bool first_half = time < 0.5;
	switch (index % 4) {
	case 0: return in(time);
	case 1: return out(time);
	case 2: return first_half ? in(2 * time) / 2 : 0.5 + out(2 * time - 1) / 2;
	default: return first_half ? out(2 * time) / 2 : 0.5 + in(2 * time - 1) / 2;
	}
}

#pragma once
#include "engine/draw/canvas.h"
#include "engine/draw/ramp.h"
#include "engine/system/random.h"
#include "engine/time/timeline.h"
#include "engine/tree/canvas_node.h"

enum class EmissionShape : std::uint8_t { Point, Box, Ring };
ENUM_NAMES(EmissionShape, Point, Box, Ring)

// From one end to the other; each particle draws its own value.
struct Spread {
	double from = 0, to = 0;
	STRUCT_FIELDS(Spread, from, to)
};

// How particles are born, fly and look. Emitters may share one. Pixels, seconds and degrees.
class ParticleFlight : public Resource {
public:
	EmissionShape shape = EmissionShape::Point;
	Vec2 box; // half its size
	double inner_radius = 0, outer_radius = 0;
	Vec2 direction{0, -1};
	double spread = 0; // to both sides
	Spread speed;
	Vec2 gravity;
	Spread along;   // acceleration in the direction of flight,
	Spread outward; // away from the emitter
	Spread around;  // and around it
	Spread damping; // speed lost in a second
	Spread angle, spin;
	Spread size{1, 1}; // pixels, or times the picture's size
	Curve size_over_life;
	ColorRamp color_over_life;
	double turbulence = 0;         // speed of the swirls, px/s
	double turbulence_size = 24;   // of a swirl
	Spread turbulence_share{1, 1}; // how much of it a particle feels

	FIELDS(ParticleFlight, Resource, shape, box, inner_radius, outer_radius, direction, spread, speed, gravity, along,
	       outward, around, damping, angle, spin, size, size_over_life, color_over_life, turbulence, turbulence_size,
	       turbulence_share)
};

// Throws out particles and draws them as one batch.
class Particles : public Node2D, public Timed {
public:
	Signal<> finished; // a one-shot emitter's last particle is gone

	Res<ParticleFlight> flight;
	Res<Picture> picture; // none: squares
	int amount = 8;
	double life = 1;
	bool one_shot = false;
	double at_once = 0;    // 1: all are born at the same moment, 0: evenly over a life
	double randomness = 0; // of the moments of birth
	double pre_run = 0;    // seconds that have passed when it is first seen
	double speed = 1;
	int steps_per_second = 24; // 0: one a frame
	bool in_world = true;      // where they are born they stay when the emitter moves on

	// Off: no more are born, the others live on.
	bool emitting() const { return _emitting; }
	void set_emitting(bool on);
	void restart();
	int alive() const;

	void engine_enter() override;
	void engine_exit() override { Timed::unlink(); }
	void advance(const TimePassed& passed) override;
	void show_start() override;
	void draw(Canvas& canvas) override;
	FIELDS(Particles, Node2D, flight, picture, amount, life, one_shot, at_once, randomness, pre_run, speed,
	       steps_per_second, in_world)

private:
	struct Particle {
		Vec2 place, velocity;
		double age = -1; // below 0: not there
		double due = 0;  // time until it is born again
		double along, outward, around, damping, angle, spin, size, swirl;
	};
	void begin();
	void prepare();
	void step(double delta);
	void bear(Particle& particle);
	void fly(Particle& particle, double delta);

	std::vector<Particle> _particles;
	std::vector<Square> _squares;
	Random _random{1};
	double _waiting = 0; // time not yet stepped
	bool _emitting = true, _seen = false;
};

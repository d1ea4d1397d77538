#pragma once
#include "engine/draw/canvas.h"
#include "engine/draw/ramp.h"
#include "engine/system/random.h"
#include "engine/time/timeline.h"
#include "engine/tree/canvas_node.h"

enum class EmissionShape : std::uint8_t { Point, Box, Ring };
ENUM_NAMES(EmissionShape, Point, Box, Ring)

// A range from which each particle gets its own random value.
struct Spread {
	double from = 0, to = 0;
	STRUCT_FIELDS(Spread, from, to)
};

// How particles are born, fly and look. Several emitters may share one flight. Lengths are pixels, times seconds,
// angles degrees.
class ParticleFlight : public Resource {
public:
	EmissionShape shape = EmissionShape::Point;
	Vec2 box; // half the size of the box
	double inner_radius = 0, outer_radius = 0;
	Vec2 direction{0, -1};
	double spread = 0; // the largest angle between a particle's direction and `direction`
	Spread speed;
	Vec2 gravity;
	Spread along;   // acceleration in the direction of flight
	Spread outward; // acceleration away from the emitter
	Spread around;  // acceleration on a circle around the emitter
	Spread damping; // speed lost in each second
	Spread angle, spin;
	Spread size{1, 1}; // in pixels; with a picture, a factor for the picture's size
	Curve size_over_life;
	ColorRamp color_over_life;
	double turbulence = 0;         // speed of random swirls that move the particles, px/s
	double turbulence_size = 24;   // size of a swirl
	Spread turbulence_share{1, 1}; // a particle's own factor for the turbulence

	FIELDS(ParticleFlight, Resource, shape, box, inner_radius, outer_radius, direction, spread, speed, gravity, along,
	       outward, around, damping, angle, spin, size, size_over_life, color_over_life, turbulence, turbulence_size,
	       turbulence_share)
};

// Emits particles and draws them as one batch.
class Particles : public Node2D, public Timed {
public:
	Signal<> finished; // emitted when the last particle of a one-shot emitter is gone

	Res<ParticleFlight> flight;
	Res<Picture> picture; // null: draws squares
	int amount = 8;
	double life = 1;
	bool one_shot = false;
	double at_once = 0;    // 1: all particles are born at the same moment; 0: evenly spread over `life`
	double randomness = 0; // how irregular the moments of birth are, from 0 to 1
	double pre_run = 0;    // seconds that are simulated before the first drawing
	double speed = 1;
	int steps_per_second = 24; // 0: one step in each frame
	bool in_world = true;      // particles in flight do not move along with the emitter

	// While `emitting` is false, no new particles are born; living ones fly on.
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
		double age = -1; // seconds; below 0: not born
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
	double _waiting = 0; // seconds that have passed but are not simulated yet
	bool _emitting = true, _seen = false;
};

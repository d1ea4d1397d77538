/*
 * Simulates the particles of an emitter and draws the living ones in one canvas call. advance()
 * collects game time and spends it in steps; step() ages the particles, moves them with fly() and
 * starts them with bear(). The particles are a fixed set of slots: a negative age marks an empty
 * one, and `due` counts down to its next birth. prepare() must run before step(), because it
 * creates the slots.
 */
#include "engine/draw/particles.h"
#include "engine/draw/material.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(Curve)
DEFINE_FIELDS(ColorRamp::Stop, field_range("at", 0, 1))
DEFINE_FIELDS(ColorRamp)
DEFINE_FIELDS(Spread)
DEFINE_FIELDS(ParticleFlight)
DEFINE_FIELDS(Particles, field_range("amount", 1, 10000), field_range("life", 0.01, 600), field_range("at_once", 0, 1),
              field_range("randomness", 0, 1), field_range("pre_run", 0, 600), field_range("speed", 0, 100),
              field_range("steps_per_second", 0, 240),
              field_property<&Particles::emitting, &Particles::set_emitting>("emitting"),
              field_operation<&Particles::restart>("restart"))

double Curve::at(double place, double otherwise) const {
	if (points.empty()) return otherwise;
	// Finds the first point at or beyond `place`; outside the points the end values hold. Between
	// (0, 0) and (1, 10), place 0.25 gives 2.5, or about 1.56 when eased.
	for (std::size_t i = 0; i < points.size(); i++) {
		if (place > points[i].x) continue;
		if (i == 0) return points[0].y;
		Vec2 a = points[i - 1], b = points[i];
		double k = b.x > a.x ? (place - a.x) / (b.x - a.x) : 1;
		return lerp(a.y, b.y, eased ? k * k * (3 - 2 * k) : k);
	}
	return points.back().y;
}

Color ColorRamp::at(double place) const {
	if (stops.empty()) return {};
	// Two stops at the same place make a hard edge: exactly there the first one counts, just
	// beyond it the second.
	for (std::size_t i = 0; i < stops.size(); i++) {
		if (place > stops[i].at) continue;
		if (i == 0) return stops[0].color;
		const Stop &a = stops[i - 1], &b = stops[i];
		return lerp(a.color, b.color, b.at > a.at ? (place - a.at) / (b.at - a.at) : 1);
	}
	return stops.back().color;
}

void Particles::engine_enter() {
	_random.seed(object_id());
	_seen = false;
	tree()->timeline().begin(*this, Timeline::Emitters);
}

void Particles::set_emitting(bool on) {
	// Only a change from off to on plans new births; setting true again leaves the running round
	// alone.
	bool begins = on && !_emitting;
	_emitting = on;
	if (begins) begin();
}

void Particles::restart() {
	// The ages are cleared before begin(), which would otherwise hold back births until the living
	// particles had ended.
	for (Particle& particle : _particles) particle.age = -1;
	_waiting = 0;
	_emitting = true;
	_seen = false;
	begin();
}

// Sets the moments at which the particles are born, spread over one `life`. Particles that are still alive from an
// earlier round first live to their end.
void Particles::begin() {
	for (std::size_t i = 0; i < _particles.size(); i++) {
		Particle& particle = _particles[i];
		// With four particles, a `life` of 1 and no randomness, births fall at 0, 0.25, 0.5 and
		// 0.75; an `at_once` of 0.5 halves these times.
		double share = (double(i) + randomness * _random.real()) / double(_particles.size()) * (1 - at_once);
		particle.due = std::max(share * life, particle.age >= 0 ? life - particle.age : 0);
	}
}

int Particles::alive() const {
	return int(std::ranges::count_if(_particles, [](const Particle& particle) { return particle.age >= 0; }));
}

// Creates the particles. Before they are drawn for the first time, simulates `pre_run` seconds.
void Particles::prepare() {
	if (auto count = std::size_t(std::max(amount, 1)); count != _particles.size()) {
		_particles.resize(count);
		_squares.reserve(count);
		begin();
	}
	if (std::exchange(_seen, true)) return;
	step(0); // particles that are born at time 0 must be visible in the first frame
	for (double time = 0; time < pre_run; time += 1.0 / 24) step(1.0 / 24);
}

void Particles::show_start() {
	RunningCode code(*this);
	if (flight && life > 0) prepare();
}

void Particles::advance(const TimePassed& passed) {
	if (!runs() || !flight || life <= 0) return;
	RunningCode code(*this);
	prepare();
	double delta = passed.game, step_time = steps_per_second > 0 ? 1.0 / steps_per_second : delta * speed;
	_waiting += delta * speed;
	// After a stall, simulate at most one `life`: particles from before that time would be dead anyway.
	_waiting = std::min(_waiting, std::max(life, step_time));
	// With 60 frames and 24 steps per second, the third frame reaches 0.05 s, runs one step and
	// keeps about 0.008 s. The tolerance stops rounding errors from delaying a step.
	while (step_time > 0 && _waiting >= step_time - 1e-9) {
		_waiting -= step_time;
		step(step_time);
	}
}

void Particles::step(double delta) {
	constexpr double never = std::numeric_limits<double>::infinity();
	bool over = one_shot && _emitting;
	for (Particle& particle : _particles) {
		if (particle.age >= 0) {
			particle.age += delta;
			if (particle.age >= life)
				particle.age = -1;
			else
				fly(particle, delta);
		}
		if (_emitting && (particle.due -= delta) <= 0) {
			bear(particle);
			// The overshoot carries over: with a `life` of 1, a `due` of -0.02 becomes 0.98, so
			// births keep their rhythm. Infinity blocks a second birth in a one-shot round until
			// begin() sets new times.
			particle.due = one_shot ? never : std::max(particle.due + life, 0.0);
		}
		over = over && particle.age < 0 && particle.due == never;
	}
	if (!over) return;
	// Cleared before the signal, so that a handler that calls restart() is not overruled.
	_emitting = false;
	finished();
}

void Particles::bear(Particle& particle) {
	const ParticleFlight& how = *flight;
	auto draw = [&](const Spread& spread) { return lerp(spread.from, spread.to, _random.real()); };
	constexpr double degrees = std::numbers::pi / 180;
	particle = {.age = 0, .due = particle.due};
	if (how.shape == EmissionShape::Box) particle.place = how.box * Vec2{_random.real(-1, 1), _random.real(-1, 1)};
	if (how.shape == EmissionShape::Ring) {
		double inner = how.inner_radius, outer = std::max(how.outer_radius, inner);
		// The root spreads particles evenly over the area: with radii 0 and 10, a draw of 0.25
		// gives radius 5, which encloses a quarter of it.
		double radius = std::sqrt(lerp(inner * inner, outer * outer, _random.real()));
		particle.place = Vec2{radius, 0}.rotated(_random.real() * 2 * std::numbers::pi);
	}
	particle.velocity =
	    how.direction.normalized().rotated(_random.real(-1, 1) * how.spread * degrees) * draw(how.speed);
	particle.along = draw(how.along), particle.outward = draw(how.outward), particle.around = draw(how.around);
	particle.damping = draw(how.damping);
	particle.angle = draw(how.angle) * degrees, particle.spin = draw(how.spin) * degrees;
	particle.size = draw(how.size);
	particle.swirl = draw(how.turbulence_share);
	if (!in_world) return;
	particle.place = to_world(particle.place);
	particle.velocity = world_transform().basis(particle.velocity);
}

void Particles::fly(Particle& particle, double delta) {
	const ParticleFlight& how = *flight;
	Vec2 away = (particle.place - (in_world ? world_position() : Vec2{})).normalized();
	Vec2 force = how.gravity + particle.velocity.normalized() * particle.along + away * particle.outward +
	             Vec2{-away.y, away.x} * particle.around;
	particle.velocity += force * delta;
	double speed = particle.velocity.length();
	// Damping ends at rest and never reverses the flight: speed 10 with damping 30 over 0.5 s
	// gives 0, not -5.
	if (speed > 0 && particle.damping > 0) particle.velocity *= std::max(speed - particle.damping * delta, 0.0) / speed;
	Vec2 drift;
	if (how.turbulence > 0) {
		// Turbulence: two crossing waves form swirls, in which particles stay evenly spread.
		Vec2 p = particle.place / std::max(how.turbulence_size, 1.0) * 2 * std::numbers::pi;
		drift =
		    Vec2{std::sin(p.y + p.x * 0.3), std::sin(p.x * 0.8 - p.y * 0.2 + 1)} * (how.turbulence * particle.swirl);
	}
	particle.place += (particle.velocity + drift) * delta;
	particle.angle += particle.spin * delta;
}

void Particles::draw(Canvas& canvas) {
	if (!flight) return;
	_squares.clear();
	for (const Particle& particle : _particles) {
		if (particle.age < 0) continue;
		double share = particle.age / life;
		double size = particle.size * flight->size_over_life.at(share);
		if (size > 0) _squares.push_back({particle.place, size, flight->color_over_life.at(share), particle.angle});
	}
	// Places of `in_world` particles are already in world coordinates, so the inverse cancels the
	// node's own transform.
	auto inner = canvas.moved(in_world ? world_transform().inverse() : Transform{});
	canvas.squares(_squares, picture.get());
}

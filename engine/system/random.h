#pragma once
#include "engine/std.h"

// A generator of random numbers with distributions of its own, so that a seed gives the same numbers on every machine.
// The tree has a generator that the whole game shares. To get the same random numbers again, make your own generator
// from a seed.
class Random {
public:
	// Seeded differently at every start.
	Random();
	explicit Random(std::uint64_t seed) { this->seed(seed); }
	void seed(std::uint64_t seed);

	std::uint64_t bits();
	// From 0 to below 1.
	double real();
	// From 0 to 1, both included.
	double real_closed();
	// A random number between a and b, both included. a may be greater than b.
	double real(double a, double b);
	std::int64_t whole(std::int64_t a, std::int64_t b);
	double normal(double mean = 0, double deviation = 1);
	bool chance(double probability) { return real() < probability; }
	// Returns a random index; the probability of each index is proportional to its weight. Returns nothing if no weight
	// is greater than 0.
	std::optional<std::size_t> pick(std::span<const double> weights);
	std::optional<std::size_t> pick(std::initializer_list<double> weights) { return pick(std::span(weights)); }

	template <class List> void shuffle(List&& list) {
		for (std::size_t i = std::size(list); i > 1; i--)
			std::swap(list[i - 1], list[std::size_t(whole(0, std::int64_t(i) - 1))]);
	}
	// A random entry of a list. The list must not be empty.
	template <class List> auto& one_of(List&& list) {
		return list[std::size_t(whole(0, std::int64_t(std::size(list)) - 1))];
	}

	// For tests: sets the results of the next calls, whichever functions are called. A real from 0 to 1 chooses the
	// place in the range of possible results (0.5 gives the middle, or the mean for normal()). A whole number is
	// returned unchanged by whole() or pick().
	using Draw = std::variant<double, std::int64_t>;
	void script(std::initializer_list<Draw> draws) { _script.insert(_script.end(), draws); }
	std::size_t scripted() const { return _script.size(); }

private:
	std::array<std::uint64_t, 4> _state;
	std::deque<Draw> _script;

	std::optional<Draw> next_scripted();
};

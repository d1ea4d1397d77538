/*
 * Builds real, whole, normal and weighted random numbers from one 256-bit state, using its own
 * arithmetic instead of the standard distributions, whose results differ between libraries. bits()
 * advances the state, and the other draws get their randomness through it. Scripted results wait
 * in a queue that is asked first: an entry replaces the random bits, but mostly goes through the
 * same later steps as a drawn number. bits() itself ignores that queue.
 */
#include "engine/system/random.h"
#include <random>

// Some processors can multiply and add in one step, which rounds differently. Forbid that, so that the same seed gives
// the same random numbers on every machine.
#pragma STDC FP_CONTRACT OFF

namespace {
// The largest double below 1, since doubles from 0.5 to 1 lie 2^-53 apart.
constexpr double below_one = 1 - 0x1p-53;

// The inverse of the normal distribution: the value below which a share p of all random numbers lies. Wichura's
// algorithm AS 241, exact to 16 digits.
double normal_quantile(double p) {
	// Horner's rule: the factors begin with the highest power and end with the constant term.
	auto polynomial = [](double x, const std::array<double, 8>& factors) {
		double sum = 0;
		for (double factor : factors) sum = sum * x + factor;
		return sum;
	};
	constexpr std::array<double, 8> a{2509.0809287301226727, 33430.575583588128105, 67265.770927008700853,
	                                  45921.953931549871457, 13731.693765509461125, 1971.5909503065514427,
	                                  133.14166789178437745, 3.387132872796366608};
	constexpr std::array<double, 8> b{
	    5226.495278852854561,  28729.085735721942674, 39307.89580009271061,  21213.794301586595867,
	    5394.1960214247511077, 687.1870074920579083,  42.313330701600911252, 1};
	constexpr std::array<double, 8> c{7.7454501427834140764e-4, .0227238449892691845833, .24178072517745061177,
	                                  1.27045825245236838258,   3.64784832476320460504,  5.7694972214606914055,
	                                  4.6303378461565452959,    1.42343711074968357734};
	constexpr std::array<double, 8> d{
	    1.05075007164441684324e-9, 5.475938084995344946e-4, .0151986665636164571966, .14810397642748007459,
	    .68976733498510000455,     1.6763848301838038494,   2.05319162663775882187,  1};
	constexpr std::array<double, 8> e{2.01033439929228813265e-7, 2.71155556874348757815e-5, .0012426609473880784386,
	                                  .026532189526576123093,    .29656057182850489123,     1.7848265399172913358,
	                                  5.4637849111641143699,     6.6579046435011037772};
	constexpr std::array<double, 8> f{
	    2.04426310338993978564e-15, 1.4215117583164458887e-7, 1.8463183175100546818e-5, 7.868691311456132591e-4,
	    .0148753612908506148525,    .13692988092273580531,    .59983220655588793769,    1};
	double q = p - 0.5;
	// The middle, p from 0.075 to 0.925. 0.180625 is 0.425 squared, so r stays between 0 and that
	// value.
	if (std::abs(q) <= 0.425) {
		double r = 0.180625 - q * q;
		return q * polynomial(r, a) / polynomial(r, b);
	}
	// The tails work with the smaller of p and 1 - p. p must lie strictly between 0 and 1: at
	// either end the logarithm is infinite and the quotient becomes NaN.
	double r = std::sqrt(-std::log(q < 0 ? p : 1 - p));
	double size =
	    r <= 5 ? polynomial(r - 1.6, c) / polynomial(r - 1.6, d) : polynomial(r - 5, e) / polynomial(r - 5, f);
	return q < 0 ? -size : size;
}
}

Random::Random() {
	std::random_device device;
	seed(std::uint64_t(device()) << 32 | device());
}

// The state is filled by splitmix64, as the authors of xoshiro256** advise.
void Random::seed(std::uint64_t seed) {
	// The parameter itself is the counter. Its four values differ and the mixing is reversible, so
	// at most one part becomes 0. A state of four zeros would give zeros forever. Scripted entries
	// stay in the queue.
	for (auto& part : _state) {
		std::uint64_t z = seed += 0x9e3779b97f4a7c15u;
		z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9u;
		z = (z ^ (z >> 27)) * 0x94d049bb133111ebu;
		part = z ^ (z >> 31);
	}
}

// xoshiro256**
std::uint64_t Random::bits() {
	auto& s = _state;
	// Both values need the old s[1], so they are taken before the steps below change it.
	std::uint64_t result = std::rotl(s[1] * 5, 7) * 9, t = s[1] << 17;
	s[2] ^= s[0];
	s[3] ^= s[1];
	s[1] ^= s[2];
	s[0] ^= s[3];
	s[2] ^= t;
	s[3] = std::rotl(s[3], 45);
	return result;
}

std::optional<Random::Draw> Random::next_scripted() {
	if (_script.empty()) return {};
	Draw draw = _script.front();
	_script.pop_front();
	return draw;
}

// Only the value 1 is changed here. Because the result stays below 1, chance(1) always succeeds.
double Random::real() { return std::min(real_closed(), below_one); }

double Random::real_closed() {
	// A scripted whole number is accepted too: 7 counts as 1.
	if (auto draw = next_scripted())
		return std::visit([](auto value) { return std::clamp(double(value), 0.0, 1.0); }, *draw);
	// 53 random bits give 0 to 2^53 - 1. Dividing by that largest number makes 1 possible.
	return double(bits() >> 11) / 9007199254740991.0;
}

double Random::real(double a, double b) {
	double k = real_closed();
	// This form gives exactly a for k = 0 and b for k = 1, and avoids b - a, which could overflow.
	return a * (1 - k) + b * k;
}

std::int64_t Random::whole(std::int64_t a, std::int64_t b) {
	if (a > b) std::swap(a, b);
	if (auto draw = next_scripted()) {
		if (auto number = std::get_if<std::int64_t>(&*draw)) return std::clamp(*number, a, b);
		// For 1 to 6, a scripted 0.5 gives 1 + 3 = 4. A scripted 1 would give 7, hence the
		// minimum.
		return std::min(b, a + std::int64_t(std::get<double>(*draw) * (double(b) - double(a) + 1)));
	}
	// Unsigned, because b - a may not fit a signed number. For the full 64-bit range the count
	// wraps to 0, and any 64 bits are a fair result.
	std::uint64_t count = std::uint64_t(b) - std::uint64_t(a) + 1;
	if (count == 0) return std::int64_t(bits());
	// Random numbers below 2^64 % count are thrown away, so that all results are equally likely.
	std::uint64_t unfair = -count % count, drawn;
	// For a count of 6, unfair is 4: draws 0 to 3 are repeated, and the remaining 2^64 - 4 values
	// divide evenly by 6.
	do drawn = bits();
	while (drawn < unfair);
	return std::int64_t(std::uint64_t(a) + drawn % count);
}

double Random::normal(double mean, double deviation) {
	// real() may return 0, which normal_quantile() cannot take. The limits keep results within
	// about 8.3 deviations of the mean.
	return mean + deviation * normal_quantile(std::clamp(real(), 0x1p-54, below_one));
}

std::optional<std::size_t> Random::pick(std::span<const double> weights) {
	double total = 0;
	std::optional<std::size_t> last;
	for (std::size_t i = 0; i < weights.size(); i++) {
		// The negated comparison also skips NaN, not just zero and negative weights.
		if (!(weights[i] > 0)) continue;
		total += weights[i];
		last = i;
	}
	if (!last) return {};
	// A scripted whole number is the index itself, even if its weight is 0. A scripted real stays
	// queued for real() below.
	if (!_script.empty() && std::holds_alternative<std::int64_t>(_script.front()))
		return std::size_t(
		    std::clamp<std::int64_t>(std::get<std::int64_t>(*next_scripted()), 0, std::int64_t(weights.size()) - 1));
	double left = real() * total;
	// Weights 1, 0, 3 and a draw of 0.5 give left = 2: index 0 takes 1 away, index 1 is skipped,
	// and 2 is returned. Stopping before the last usable index keeps rounding errors from running
	// past it.
	for (std::size_t i = 0; i < *last; i++) {
		if (!(weights[i] > 0)) continue;
		if (left < weights[i]) return i;
		left -= weights[i];
	}
	return last;
}

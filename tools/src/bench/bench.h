#pragma once
#include "engine/std.h"
#include "tools/src/bench/allocations.h"
#include <benchmark/benchmark.h>

// A target limits how much longer one benchmark may take than another one. `tools/bench` runs the two in turns until
// their ratios agree, and judges the median ratio. So neither the machine's speed nor its other work matters. Each
// subject has a file here, with Google Benchmark's functions and the comparisons:
//
//	BENCHMARK(copying_a_record);
//	BENCHMARK(copying_a_struct);
//	const Comparison copy("copying_a_record", "copying_a_struct", 3);
//
// A benchmark with a counter called "allocations" must not allocate.
struct Comparison {
	// The first may take at most `target` times as long as the second.
	Comparison(std::string measured, std::string other, double target)
	    : measured(std::move(measured)), other(std::move(other)), target(target) {
		all().push_back(*this);
	}
	static std::vector<Comparison>& all() {
		static std::vector<Comparison> comparisons;
		return comparisons;
	}

	std::string measured, other;
	double target;
};

// Marks a benchmark that only runs when the command line names it, because it takes long or needs a process of its own.
struct OnlyByName {
	explicit OnlyByName(std::string name) { all().insert(std::move(name)); }
	static std::set<std::string>& all() {
		static std::set<std::string> names;
		return names;
	}
};

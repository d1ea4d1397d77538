#include "engine/core/record.h"
#include "tools/src/bench/bench.h"

// Many hooks copy the data of a hit, so a copy must cost about as much as copying a struct.
namespace {
constexpr int entries = 40;

void copying_a_hit_of_40_entries(benchmark::State& state) {
	Record hit;
	for (int i = 0; i < entries; i++) hit.set(Key<int>(Id("键" + std::to_string(i))), i);
	auto before = allocations();
	for (auto _ : state) {
		Record copy = hit;
		benchmark::DoNotOptimize(copy);
	}
	state.counters["allocations"] = double(allocations() - before);
}

void copying_a_struct_of_that_size(benchmark::State& state) {
	struct {
		std::byte bytes[sizeof(Record) * entries / Record::capacity];
	} hit{};
	for (auto _ : state) {
		benchmark::DoNotOptimize(hit);
		auto copy = hit;
		benchmark::DoNotOptimize(copy);
	}
}

BENCHMARK(copying_a_hit_of_40_entries);
BENCHMARK(copying_a_struct_of_that_size);
const Comparison copy("copying_a_hit_of_40_entries", "copying_a_struct_of_that_size", 3);
}

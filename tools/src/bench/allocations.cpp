#include "tools/src/bench/allocations.h"
#include <cstdlib>
#include <new>

namespace {
std::uint64_t count = 0;
}

std::uint64_t allocations() { return count; }

// All other forms of new and delete call these two.
void* operator new(std::size_t size) {
	count++;
	if (void* memory = std::malloc(size ? size : 1)) return memory;
	throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

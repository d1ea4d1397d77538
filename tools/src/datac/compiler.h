#pragma once
#include "engine/std.h"

struct CompiledData {
	std::string bytes;                 // empty when anything is wrong
	std::vector<std::string> problems; // each with its file and line
	std::size_t entries = 0;
};

// Compiles every .yaml file below a folder into one data file (engine/data/format.h). An entry's identity is its path
// below the folder. The compiler merges bases into the entries that build on them, so that the game doesn't have to.
CompiledData compile_data(const std::string& folder);

#pragma once
#include "engine/std.h"

// What a monkey did last, and its report. The logbook lies in memory that outlives the monkey's process, so that a
// crash is reported together with what led to it.
struct Logbook {
	static constexpr int most_lines = 16;
	char lines[most_lines][160];
	int written;
	bool aloud;           // also print every line
	char report[1 << 18]; // JSON; empty until the monkey is done

	void write(const std::string& line) {
		std::snprintf(lines[written % most_lines], sizeof lines[0], "%s", line.c_str());
		if (aloud) std::fprintf(stderr, "%s\n", line.c_str());
		written++;
	}
	std::vector<std::string> last() const {
		std::vector<std::string> found;
		for (int i = std::max(written - most_lines, 0); i < written; i++) found.push_back(lines[i % most_lines]);
		return found;
	}
};

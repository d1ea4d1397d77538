#pragma once
#include <gtest/gtest.h>
#include <set>
#include <source_location>

// Fails for each thing that is missing in a test's tables, and for each row whose thing doesn't exist.
inline void expect_rows(const std::set<std::string>& things, const std::set<std::string>& rows,
                        std::source_location here = std::source_location::current()) {
	for (auto& thing : things)
		if (!rows.contains(thing))
			ADD_FAILURE_AT(here.file_name(), int(here.line())) << thing << " needs a row in a table of this file";
	for (auto& row : rows)
		if (!things.contains(row)) ADD_FAILURE_AT(here.file_name(), int(here.line())) << "the game has no " << row;
}

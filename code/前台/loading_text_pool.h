#pragma once
#include "engine/core/resource.h"

class Random;

// A line of the loading page.
struct LoadingTextEntry {
	Id id;
	std::string text;
	double weight = 1;

	Id 获取有效id() const { return id.empty() ? Id(text) : id; }
	STRUCT_FIELDS(LoadingTextEntry, id, text, weight)
};

class LoadingTextPool : public Resource {
public:
	std::vector<LoadingTextEntry> entries;

	// Returns the previous entry again only if no other entry has a text. Returns null if no entry has a text.
	const LoadingTextEntry* pick_random_excluding(Id previous_id, Random& random) const;
	FIELDS(LoadingTextPool, Resource, entries)
};

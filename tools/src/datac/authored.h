#pragma once
#include "engine/std.h"

// A value as it was written in a YAML file, with its file and line.
struct Authored {
	enum class Kind : std::uint8_t { Null, Bool, Int, Real, Text, List, Dict };
	struct Part;

	Kind kind = Kind::Null;
	bool yes = false;
	std::int64_t whole = 0;
	double real = 0;
	std::string text;
	std::vector<Part> parts; // what a list or a dictionary contains; the parts of a list have no keys
	std::uint32_t file = 0, line = 0;

	bool is_dict() const { return kind == Kind::Dict; }
	const Authored* find(std::string_view key) const;
	Authored* find(std::string_view key) { return const_cast<Authored*>(std::as_const(*this).find(key)); }
	void set(std::string_view key, Authored value);
	void erase(std::string_view key);
};

struct Authored::Part {
	std::string key;
	Authored value;
};

// Everything that is wrong with the data, each with its file and line.
class Problems {
public:
	std::vector<std::string> files;
	std::vector<std::string> texts;

	void add(const Authored& at, const std::string& text) { add(at.file, at.line, text); }
	void add(std::uint32_t file, std::uint32_t line, const std::string& text) {
		auto full = files[file] + ":" + std::to_string(line) + ": " + text;
		// A problem in a base is found again in every entry that builds on the base: list it once.
		if (std::ranges::find(texts, full) == texts.end()) texts.push_back(std::move(full));
	}
};

// Reads YAML, more strictly than the library: no key twice, no number in a form that could mean something else.
Authored read_yaml(const std::string& text, std::uint32_t file, Problems& problems);

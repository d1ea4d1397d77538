#pragma once
#include "engine/std.h"

// A text with its 64-bit hash. Two ids are compared as numbers and sorted by their text. The compiler hashes literals;
// a text made at run time is stored once and never freed.
class Id {
public:
	constexpr Id() = default;
	consteval Id(const char* literal) : _hash(hash(literal)), _text(literal) {}
	explicit Id(std::string_view text);
	explicit Id(const std::string& text) : Id(std::string_view(text)) {}

	constexpr bool empty() const { return _hash == 0; }
	constexpr std::uint64_t hash() const { return _hash; }
	constexpr const char* c_str() const { return _text; }
	constexpr std::string_view text() const { return _text; }
	std::string str() const { return _text; }

	friend constexpr bool operator==(Id a, Id b) { return a._hash == b._hash; }
	friend constexpr std::strong_ordering operator<=>(Id a, Id b) {
		return a._hash == b._hash ? std::strong_ordering::equal : a.text() <=> b.text();
	}

	// FNV-1a with a final mixing step. Only the empty text has the hash 0.
	static constexpr std::uint64_t hash(std::string_view text) {
		if (text.empty()) return 0;
		std::uint64_t h = 0xcbf29ce484222325u;
		for (char c : text) h = (h ^ static_cast<unsigned char>(c)) * 0x100000001b3u;
		h = (h ^ (h >> 32)) * 0x9e3779b97f4a7c15u;
		h ^= h >> 29;
		return h ? h : 1;
	}

private:
	std::uint64_t _hash = 0;
	const char* _text = "";
};

template <> struct std::hash<Id> {
	std::size_t operator()(Id id) const { return id.hash(); }
};

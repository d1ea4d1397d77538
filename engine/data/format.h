#pragma once
#include "engine/std.h"

// The compiled data file, as tools/src/datac writes it and DataFile reads it. Its sections, in this order: header, ends
// of the texts, the texts themselves, entries sorted by their paths, values, places, seal. All numbers are little
// endian; a "varint" stores seven bits in each byte, the lowest bits first, and its last byte is below 128.
namespace data_format {
constexpr std::uint32_t magic = 0x32415444; // "DTA2"
// Limits that no valid file reaches.
constexpr std::size_t longest_text = 65535;
constexpr int deepest = 64;

struct Header {
	std::uint32_t magic;
	std::uint32_t text_count, entry_count;
	std::uint32_t texts, entries, values, places; // where the sections begin, in bytes
};

struct Entry {
	std::uint32_t path;  // index of a text
	std::uint32_t value; // offset in the section of values
	// Offset in the section of places, which only error messages need. That section lists a file (index of a text) and
	// a line as varints, first for the entry's value and then for each of its parts in the order of reading.
	std::uint32_t places;
};

// A value is stored as one of these tags, followed by the data described beside the tag.
enum Tag : std::uint8_t {
	null,
	no,
	yes,
	whole, // varint; the lowest bit is the sign
	real,  // 8 bytes
	text,  // varint: index of the text
	list,  // varint: number of values; then the values
	dict,  // varint: number of entries; then for each entry the index of its key's text (varint) and its value
};

// Keys that mean the same in every entry. The data compiler resolves the first two; the others are read when objects
// and nodes are made.
namespace key {
constexpr std::string_view entries = "条目"; // a table of entries in one file
constexpr std::string_view base = "基于";    // path of the definition that this one builds on; the game ignores it
constexpr std::string_view type = "类";      // the class
constexpr std::string_view children = "子";  // nodes by their names, in order
constexpr std::string_view groups = "组";    // a node's groups
}
}

#pragma once
#include "engine/core/value.h"
#include "engine/data/format.h"

// The compiled data of the game. Opening reads only the index; each call of value() decodes one entry. A damaged file
// gives missing values, but never a crash.
class DataFile {
public:
	// Returns null if the file is missing, damaged or not a data file.
	static std::shared_ptr<const DataFile> open(const std::string& path);
	static std::shared_ptr<const DataFile> from_bytes(std::string bytes);
	// The game's own data: data.bin in the program's folder.
	static std::shared_ptr<const DataFile> of_program();

	int size() const { return int(_entries.size()); }
	// Entries are numbered in the order of their paths.
	std::string_view path(int entry) const { return text(_entries[std::size_t(entry)].path); }
	std::optional<int> find(std::string_view path) const;
	std::optional<Value> value(int entry) const;
	// Where a part of an entry was written in the authored files, as "file:line". For error messages. `way` lists the
	// keys and indices that lead from the entry to this part.
	std::string place(int entry, std::span<const std::string> way) const;

private:
	std::string _bytes;
	data_format::Header _header;
	std::vector<std::uint32_t> _text_ends;
	std::vector<data_format::Entry> _entries;

	static std::shared_ptr<const DataFile> from_content(std::optional<std::string> content);
	bool read_index();
	std::string_view text(std::uint64_t number) const;
};

/*
 * Turns a folder of YAML files into the bytes of one data file, in two stages. Compiler first
 * reads all entries into a map by path and only then merges bases, since a base may stand in a
 * file that is read later; the merged entries are checked last. Writer then lays them out as
 * header, texts, index, values and places. All stages of Compiler add to one list of problems, and
 * Writer runs only if that list is empty.
 */
#include "tools/src/datac/compiler.h"
#include "engine/data/format.h"
#include "engine/data/seal.h"
#include "tools/src/datac/authored.h"
#include <filesystem>
#include <fstream>

namespace {
namespace fs = std::filesystem;
namespace key = data_format::key;

class Compiler {
public:
	Problems problems;

	void read_folder(const std::string& folder) {
		std::vector<fs::path> paths;
		std::error_code error;
		for (fs::recursive_directory_iterator it(folder, error), end; !error && it != end; it.increment(error))
			if (it->is_regular_file() && it->path().extension() == ".yaml") paths.push_back(it->path());
		if (error) {
			problems.texts.push_back(folder + ": " + error.message());
			return;
		}
		// The order of a directory listing is not specified. Sorting fixes the file numbers and
		// decides which of two entries with the same path counts as the first.
		std::ranges::sort(paths);
		for (auto& path : paths) read_file(path, fs::relative(path, folder).replace_extension().generic_string());
	}

	// All entries by path, with their bases merged in. The pointers are valid as long as the compiler lives.
	std::map<std::string, const Authored*> flatten_all() {
		std::map<std::string, const Authored*> result;
		for (auto& [path, entry] : _entries) result.emplace(path, &flattened(path, entry.own));
		// A missing base leaves gaps that the checks would report again as missing classes.
		if (problems.texts.empty())
			for (auto& [path, flat] : result) check(*flat, 1);
		return result;
	}

private:
	// `own` stays as it was read, and `flat` is valid once the state is Done. Busy marks an entry
	// whose bases are being merged right now.
	struct Entry {
		Authored own;
		std::shared_ptr<const Authored> defaults; // the fields that a table file sets for all its entries
		enum { Untouched, Busy, Done } state = Untouched;
		Authored flat;
	};
	std::map<std::string, Entry> _entries;

	void read_file(const fs::path& path, const std::string& name) {
		// The number is the index into `files`, so the name must be there before read_yaml can
		// report anything.
		auto file = std::uint32_t(problems.files.size());
		problems.files.push_back(path.string());
		std::ifstream stream(path, std::ios::binary);
		std::string text{std::istreambuf_iterator<char>(stream), {}};
		auto found = problems.texts.size();
		Authored root = read_yaml(text, file, problems);
		if (problems.texts.size() > found) return;
		if (!root.is_dict()) return problems.add(root.file, std::max(root.line, 1u), "an entry must be a dictionary");
		// Moving root hands its parts over without moving them in memory, so `table` stays valid
		// whichever argument is made first.
		if (auto table = root.find(key::entries))
			read_table(name, std::move(*table), std::move(root));
		else
			add_entry(name, {std::move(root), nullptr});
	}

	void read_table(const std::string& name, Authored table, Authored defaults) {
		if (!table.is_dict()) return problems.add(table, "条目 must name its entries");
		defaults.erase(key::entries);
		auto shared = std::make_shared<const Authored>(std::move(defaults));
		for (auto& [entry_name, own] : table.parts) {
			if (own.kind == Authored::Kind::Null) own.kind = Authored::Kind::Dict;
			if (!own.is_dict())
				problems.add(own, "an entry must be a dictionary");
			else
				add_entry(name + "/" + entry_name, {std::move(own), shared});
		}
	}

	void add_entry(const std::string& path, Entry entry) {
		// If the path exists, try_emplace leaves `entry` untouched, so its position can still be
		// reported. The first entry stays.
		auto [place, is_new] = _entries.try_emplace(path, std::move(entry));
		if (is_new) return;
		auto& first = place->second.own;
		problems.add(entry.own, "\"" + path + "\" exists already, in " + problems.files[first.file] + ":" +
		                            std::to_string(first.line));
	}

	// Merges an entry at the first request and returns the stored result afterwards. For a missing
	// base or a cycle it reports the problem and returns an empty dictionary, so that merging can
	// go on.
	const Authored& flattened(const std::string& path, const Authored& asked_by) {
		static const Authored nothing{.kind = Authored::Kind::Dict};
		auto found = _entries.find(path);
		if (found == _entries.end()) {
			problems.add(asked_by, "there is no \"" + path + "\" to build on");
			return nothing;
		}
		Entry& entry = found->second;
		if (entry.state == Entry::Busy) {
			problems.add(asked_by, "\"" + path + "\" builds on itself in the end");
			return nothing;
		}
		if (entry.state == Entry::Untouched) {
			// Set before merging, because flat_copy comes back here for the base: if a builds on b
			// and b on a, the second request for a finds it Busy.
			entry.state = Entry::Busy;
			entry.flat = entry.defaults ? with_defaults(*entry.defaults, entry.own) : flat_copy(entry.own);
			entry.state = Entry::Done;
		}
		return entry.flat;
	}

	// Adds the table's defaults to an entry. If the entry names a base, that replaces the table's base.
	Authored with_defaults(Authored defaults, const Authored& own) {
		if (own.find(key::base)) defaults.erase(key::base);
		Authored result = flat_copy(defaults);
		// From weakest to strongest: the table's defaults, the entry's base, the entry's own
		// fields. With 5 in the defaults and 8 in the entry's base, the result is 8.
		change(result, flat_copy(own));
		result.file = own.file;
		result.line = own.line;
		return result;
	}

	// The value with all bases merged in: its own and those of its parts.
	Authored flat_copy(const Authored& value) {
		Authored result = value;
		// The base field stays in a merged part. change_children relies on it to recognise a child
		// with a base of its own.
		for (auto& part : result.parts) part.value = flat_copy(part.value);
		auto base = result.is_dict() ? result.find(key::base) : nullptr;
		if (!base) return result;
		if (base->kind != Authored::Kind::Text) {
			problems.add(*base, "基于 must be the path of an entry");
			return result;
		}
		// A copy, since the stored base may serve other entries too. It takes the position of the
		// value that builds on it, while inherited parts keep theirs.
		Authored built = flattened(base->text, *base);
		built.file = value.file;
		built.line = value.line;
		change(built, std::move(result));
		return built;
	}

	// Applies the changes. Fields are replaced one by one; children are matched by their names.
	void change(Authored& to, Authored changes) {
		for (auto& [name, value] : changes.parts) {
			// Other dictionaries are replaced whole: {a: 1, b: 2} changed by {a: 3} leaves {a: 3}.
			auto old = name == key::children ? to.find(name) : nullptr;
			if (old && old->is_dict() && value.is_dict())
				change_children(*old, std::move(value));
			else
				to.set(name, std::move(value));
		}
	}

	// Null takes an inherited child away. A child that names a base replaces the old one; a
	// dictionary without a base changes only the fields it lists, and through `change` this goes
	// on into its own children.
	void change_children(Authored& to, Authored changes) {
		for (auto& [name, child] : changes.parts) {
			auto old = to.find(name);
			if (child.kind == Authored::Kind::Null) {
				if (old)
					to.erase(name);
				else
					problems.add(child, "there is no child \"" + name + "\" to leave out");
			} else if (old && child.is_dict() && !child.find(key::base))
				change(*old, std::move(child));
			else
				to.set(name, std::move(child));
		}
	}

	// All checks that are possible without knowing the classes.
	void check(const Authored& value, int depth) {
		if (depth > data_format::deepest) return problems.add(value, "nested too deeply");
		if (value.text.size() > data_format::longest_text) problems.add(value, "the text is too long");
		if (value.is_dict()) {
			if (depth == 1 && !value.find(key::type))
				problems.add(value, "an entry needs a class (类) or something to build on (基于)");
			if (auto children = value.find(key::children)) check_children(*children);
			if (auto groups = value.find(key::groups)) check_groups(*groups);
		}
		for (auto& part : value.parts) check(part.value, depth + 1);
	}

	void check_children(const Authored& children) {
		if (!children.is_dict()) return problems.add(children, "子 must name the children");
		for (auto& [name, child] : children.parts)
			if (!child.is_dict())
				problems.add(child, "the child \"" + name + "\" must be a dictionary");
			else if (!child.find(key::type))
				problems.add(child,
				             "the new child \"" + name + "\" needs a class (类) or something to build on (基于)");
	}

	void check_groups(const Authored& groups) {
		bool good = groups.kind == Authored::Kind::List;
		for (auto& group : groups.parts) good &= group.value.kind == Authored::Kind::Text;
		if (!good) problems.add(groups, "组 must be a list of names");
	}
};

// Fills two parallel streams: `_values` holds tags and contents, `_places` the file and line of
// each value in the same order. Texts are stored once and referred to by number. The streams are
// not emptied, so each call of `write` needs a new Writer.
class Writer {
public:
	std::string write(const std::map<std::string, const Authored*>& entries, const std::vector<std::string>& files) {
		std::vector<data_format::Entry> index;
		for (auto& [path, value] : entries) {
			index.push_back({number_of(path), std::uint32_t(_values.size()), std::uint32_t(_places.size())});
			put_value(*value, files);
		}
		// Must follow the loop above, which still collects texts. `ends` holds where each text
		// stops: "ab" and "cde" give 2 and 5.
		std::string ends, texts;
		for (auto text : _texts) {
			texts += *text;
			put(ends, std::uint32_t(texts.size()));
		}
		data_format::Header header{};
		header.magic = data_format::magic;
		header.text_count = std::uint32_t(_texts.size());
		header.entry_count = std::uint32_t(index.size());
		// Offsets count from the start of `out` and must match the order in which the pieces are
		// appended below.
		header.texts = std::uint32_t(sizeof header + ends.size());
		header.entries = header.texts + std::uint32_t(texts.size());
		header.values = header.entries + std::uint32_t(index.size() * sizeof(data_format::Entry));
		header.places = header.values + std::uint32_t(_values.size());
		std::string out;
		put(out, header);
		out += ends + texts;
		for (auto& entry : index) put(out, entry);
		return sealed(out + _values + _places);
	}

private:
	std::string _values, _places;
	std::unordered_map<std::string, std::uint32_t> _numbers;
	// Points at keys of `_numbers`, which stay where they are when the map grows.
	std::vector<const std::string*> _texts;

	template <class T> static void put(std::string& out, const T& value) {
		static_assert(std::endian::native == std::endian::little);
		out.append(reinterpret_cast<const char*>(&value), sizeof value);
	}
	// Seven bits per byte, lowest first; the top bit says that more follow. 300 becomes the bytes
	// AC 02.
	static void put_varint(std::string& out, std::uint64_t number) {
		for (; number >= 128; number >>= 7) out += static_cast<char>(number | 128);
		out += static_cast<char>(number);
	}

	std::uint32_t number_of(const std::string& text) {
		auto [place, is_new] = _numbers.try_emplace(text, std::uint32_t(_texts.size()));
		if (is_new) _texts.push_back(&place->first);
		return place->second;
	}

	void put_value(const Authored& value, const std::vector<std::string>& files) {
		using Kind = Authored::Kind;
		auto tag = [&](data_format::Tag tag) { _values += static_cast<char>(tag); };
		put_varint(_places, number_of(files[value.file]));
		put_varint(_places, value.line);
		switch (value.kind) {
		case Kind::Null: tag(data_format::null); break;
		case Kind::Bool: tag(value.yes ? data_format::yes : data_format::no); break;
		case Kind::Int:
			tag(data_format::whole);
			// Moves the sign to the lowest bit, so that small negative numbers stay short: 3
			// becomes 6, -3 becomes 5.
			put_varint(_values, std::uint64_t(value.whole) << 1 ^ std::uint64_t(value.whole >> 63));
			break;
		case Kind::Real:
			tag(data_format::real);
			put(_values, value.real);
			break;
		case Kind::Text:
			tag(data_format::text);
			put_varint(_values, number_of(value.text));
			break;
		case Kind::List:
		case Kind::Dict:
			tag(value.is_dict() ? data_format::dict : data_format::list);
			put_varint(_values, value.parts.size());
			for (auto& part : value.parts) {
				if (value.is_dict()) put_varint(_values, number_of(part.key));
				put_value(part.value, files);
			}
			break;
		}
	}
};
}

CompiledData compile_data(const std::string& folder) {
	Compiler compiler;
	compiler.read_folder(folder);
	auto entries = compiler.flatten_all();
	CompiledData result;
	result.entries = entries.size();
	result.problems = std::move(compiler.problems.texts);
	// `entries` points into the compiler, which must still exist here. Only the problem texts have
	// been moved out of it, not the file names.
	if (result.problems.empty()) result.bytes = Writer().write(entries, compiler.problems.files);
	return result;
}

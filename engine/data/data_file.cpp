#include "engine/data/data_file.h"
#include "engine/data/seal.h"
#include "engine/system/log.h"

namespace {
// Reads a section from front to back. After an attempt to read past the end, `good` is false and every read gives 0.
struct Cursor {
	std::string_view bytes;
	bool good = true;

	std::uint8_t byte() {
		if (bytes.empty()) good = false;
		if (!good) return 0;
		auto result = static_cast<std::uint8_t>(bytes.front());
		bytes.remove_prefix(1);
		return result;
	}
	std::uint64_t varint() {
		std::uint64_t result = 0;
		for (int shift = 0; shift < 64; shift += 7) {
			auto part = byte();
			result |= std::uint64_t(part & 127) << shift;
			if (part < 128) return good ? result : 0;
		}
		good = false;
		return 0;
	}
	double real() {
		double result = 0;
		if (bytes.size() < sizeof result) good = false;
		if (!good) return 0;
		std::memcpy(&result, bytes.data(), sizeof result);
		bytes.remove_prefix(sizeof result);
		return result;
	}
};

template <class Text> Value decode(Cursor& at, const Text& text, int depth) {
	auto tag = at.byte();
	switch (tag) {
	case data_format::null: return {};
	case data_format::no:
	case data_format::yes: return tag == data_format::yes;
	case data_format::whole: {
		auto number = at.varint();
		return std::int64_t(number >> 1 ^ -(number & 1));
	}
	case data_format::real: return at.real();
	case data_format::text: return text(at);
	case data_format::list:
	case data_format::dict: break;
	default: at.good = false; return {};
	}
	auto count = at.varint();
	if (depth == data_format::deepest || count > at.bytes.size()) at.good = false;
	if (tag == data_format::list) {
		Value::List list;
		for (; count > 0 && at.good; count--) list.push_back(decode(at, text, depth + 1));
		return list;
	}
	Value::Dict dict;
	for (; count > 0 && at.good; count--) {
		auto key = text(at);
		dict.set(key, decode(at, text, depth + 1));
	}
	return dict;
}

int all_values(const Value& value) {
	int count = 1;
	if (auto list = value.as_list())
		for (auto& part : *list) count += all_values(part);
	if (auto dict = value.as_dict())
		for (auto& part : *dict) count += all_values(part.second);
	return count;
}

// Returns how many values are stored before a part of `value`; −1 if there is no such part. `way` lists the keys and
// indices that lead to the part.
int values_before(const Value& value, std::span<const std::string> way) {
	if (way.empty()) return 0;
	int before = 1, index = 0;
	auto step = [&](std::string_view key, const Value& part) {
		if (key != way.front()) {
			before += all_values(part);
			return false;
		}
		int rest = values_before(part, way.subspan(1));
		before = rest < 0 ? -1 : before + rest;
		return true;
	};
	if (auto list = value.as_list())
		for (auto& part : *list)
			if (step(std::to_string(index++), part)) return before;
	if (auto dict = value.as_dict())
		for (auto& [key, part] : *dict)
			if (step(key, part)) return before;
	return -1;
}
}

std::shared_ptr<const DataFile> DataFile::open(const std::string& path) { return from_content(read_sealed(path)); }

std::shared_ptr<const DataFile> DataFile::of_program() {
	auto file = open(beside_program("data.bin"));
	if (!file) log_error("The game's data are missing or damaged");
	return file;
}

std::shared_ptr<const DataFile> DataFile::from_bytes(std::string bytes) {
	return from_content(unsealed(std::move(bytes)));
}

std::shared_ptr<const DataFile> DataFile::from_content(std::optional<std::string> content) {
	if (!content) return nullptr;
	auto file = std::make_shared<DataFile>();
	file->_bytes = std::move(*content);
	return file->read_index() ? file : nullptr;
}

bool DataFile::read_index() {
	auto& h = _header;
	if (_bytes.size() < sizeof h) return false;
	std::memcpy(&h, _bytes.data(), sizeof h);
	auto table = [&](auto& into, std::uint64_t begin, std::uint64_t count, std::uint64_t end) {
		auto size = count * sizeof into[0];
		if (begin > end || end > _bytes.size() || size > end - begin) return false;
		into.resize(std::size_t(count));
		if (count > 0) std::memcpy(into.data(), _bytes.data() + begin, std::size_t(size));
		return true;
	};
	return h.magic == data_format::magic && h.texts <= h.entries && h.values <= h.places && h.places <= _bytes.size() &&
	       table(_text_ends, sizeof h, h.text_count, h.texts) && table(_entries, h.entries, h.entry_count, h.values);
}

std::string_view DataFile::text(std::uint64_t number) const {
	if (number >= _text_ends.size()) return {};
	std::size_t begin = number == 0 ? 0 : _text_ends[std::size_t(number) - 1], end = _text_ends[std::size_t(number)];
	if (begin > end || end > _header.entries - _header.texts || end - begin > data_format::longest_text) return {};
	return std::string_view(_bytes).substr(_header.texts + begin, end - begin);
}

std::optional<int> DataFile::find(std::string_view path) const {
	auto found = std::ranges::lower_bound(_entries, path, {}, [&](auto& entry) { return text(entry.path); });
	if (found == _entries.end() || text(found->path) != path) return {};
	return int(found - _entries.begin());
}

std::optional<Value> DataFile::value(int entry) const {
	std::size_t i = std::size_t(entry), begin = _entries[i].value, size = _header.places - _header.values;
	std::size_t end = i + 1 < _entries.size() ? _entries[i + 1].value : size;
	if (begin > end || end > size) return {};
	Cursor at{std::string_view(_bytes).substr(_header.values + begin, end - begin)};
	Value result = decode(
	    at, [this](Cursor& from) { return text(from.varint()); }, 0);
	if (!at.good || !at.bytes.empty()) return {};
	return result;
}

std::string DataFile::place(int entry, std::span<const std::string> way) const {
	auto whole = value(entry);
	int skipped = whole ? values_before(*whole, way) : -1;
	std::size_t begin = std::size_t(_header.places) + _entries[std::size_t(entry)].places;
	if (skipped < 0 || begin > _bytes.size()) return std::string(path(entry));
	Cursor at{std::string_view(_bytes).substr(begin)};
	for (int i = 0; i < 2 * skipped; i++) at.varint();
	auto file = text(at.varint());
	return std::string(file) + ":" + std::to_string(at.varint());
}

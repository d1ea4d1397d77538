/*
 * Writes a Value as CBOR bytes and reads such bytes back. Both directions walk lists and
 * dictionaries recursively; each item starts with a byte for its kind, which also holds or
 * announces its number or length. The Reader removes bytes from the front of its view as it goes,
 * so a failure inside an entry ends the whole parse. It accepts just the part of CBOR that the
 * writer uses: byte strings, tags, shorter reals and items of open length are refused.
 */
#include "engine/system/cbor.h"
#include "engine/system/text.h"

namespace {
// The upper three bits of the first byte are the kind. The other five are a small number, or the size of a larger
// number that follows.
enum Major : std::uint8_t { positive = 0, negative = 1, text = 3, list = 4, dict = 5, simple = 7 };
// Complete first bytes: kind 7 in the upper three bits, and 20, 21, 22 or 27 in the lower five.
enum Simple : std::uint8_t { false_byte = 0xF4, true_byte = 0xF5, null_byte = 0xF6, real_byte = 0xFB };

void put_big_endian(std::string& out, std::uint64_t number, int bytes) {
	for (int i = bytes - 1; i >= 0; i--) out += static_cast<char>(number >> (8 * i));
}

// Not-a-number has many bit patterns; only one of them is ever written.
std::uint64_t bits_of(double real) {
	return std::bit_cast<std::uint64_t>(std::isnan(real) ? std::numeric_limits<double>::quiet_NaN() : real);
}

void put_head(std::string& out, Major major, std::uint64_t number) {
	// −1 means that the number fits into the first byte; otherwise 1 << size bytes follow. 10
	// becomes 0A, and 500 becomes 19 01 F4.
	int size = number < 24 ? -1 : number <= 0xFF ? 0 : number <= 0xFFFF ? 1 : number <= 0xFFFFFFFF ? 2 : 3;
	out += static_cast<char>(major << 5 | (size < 0 ? int(number) : 24 + size));
	if (size >= 0) put_big_endian(out, number, 1 << size);
}

void put_text(std::string& out, std::string_view value) {
	// repaired_utf8 must return valid UTF-8, or this call would repeat without end.
	if (!is_utf8(value)) return put_text(out, repaired_utf8(value));
	put_head(out, text, value.size());
	out += value;
}

void put(std::string& out, const Value& value) {
	switch (value.kind()) {
	case Value::Kind::Null: out += static_cast<char>(null_byte); break;
	case Value::Kind::Bool: out += static_cast<char>(*value.as_bool() ? true_byte : false_byte); break;
	case Value::Kind::Int: {
		std::int64_t number = *value.as_int();
		// CBOR stores a negative number n as −1 − n, which is ~n: −500 is stored as 499. Unlike
		// −n, this cannot overflow for the smallest integer.
		put_head(out, number < 0 ? negative : positive, std::uint64_t(number < 0 ? ~number : number));
		break;
	}
	case Value::Kind::Real:
		out += static_cast<char>(real_byte);
		put_big_endian(out, bits_of(*value.as_real()), 8);
		break;
	case Value::Kind::Text: put_text(out, *value.as_text()); break;
	case Value::Kind::List:
		put_head(out, list, value.as_list()->size());
		for (auto& entry : *value.as_list()) put(out, entry);
		break;
	case Value::Kind::Dict:
		put_head(out, dict, value.as_dict()->size());
		for (auto& [key, entry] : *value.as_dict()) {
			put_text(out, key);
			put(out, entry);
		}
		break;
	}
}

// Each function returns false if the bytes are damaged. Memory is allocated only as values are read: the length of a
// list in a damaged file may be far too large.
class Reader {
public:
	explicit Reader(std::string_view bytes) : _bytes(bytes) {}
	bool at_end() const { return _bytes.empty(); }

	bool read(Value& out, int depth) {
		if (_bytes.empty()) return false;
		auto first = static_cast<std::uint8_t>(_bytes.front());
		if (first >> 5 == simple) return read_simple(out, first);
		std::uint64_t number = 0;
		if (!read_head(Major(first >> 5), number)) return false;
		switch (first >> 5) {
		case positive:
		case negative:
			// One limit serves both signs, since ~ of the largest integer is the smallest one.
			if (number > std::uint64_t(std::numeric_limits<std::int64_t>::max())) return false;
			out = first >> 5 == negative ? ~std::int64_t(number) : std::int64_t(number);
			return true;
		case text: {
			std::string value;
			if (!read_characters(value, number)) return false;
			out = std::move(value);
			return true;
		}
		// The depth limit keeps deeply nested input from using up the stack.
		case list: return depth < Value::deepest && read_list(out, number, depth + 1);
		case dict: return depth < Value::deepest && read_dict(out, number, depth + 1);
		default: return false;
		}
	}

private:
	std::string_view _bytes;

	bool read_big_endian(std::uint64_t& out, std::size_t bytes) {
		if (_bytes.size() < bytes) return false;
		out = 0;
		for (std::size_t i = 0; i < bytes; i++) out = out << 8 | static_cast<std::uint8_t>(_bytes[i]);
		_bytes.remove_prefix(bytes);
		return true;
	}

	bool read_head(Major major, std::uint64_t& number) {
		if (_bytes.empty() || static_cast<std::uint8_t>(_bytes.front()) >> 5 != major) return false;
		int size = _bytes.front() & 31;
		_bytes.remove_prefix(1);
		number = std::uint64_t(size);
		if (size < 24) return true;
		// Sizes 24 to 27 announce 1, 2, 4 or 8 bytes. The check after this requires that the upper
		// half of these bytes is not empty: 19 00 05 is refused, because 5 fits into the first
		// byte.
		if (size > 27 || !read_big_endian(number, std::size_t(1) << (size - 24))) return false;
		// Accept a number only in its shortest form, as write_cbor writes it, so that each value has exactly one binary
		// form.
		return size == 24 ? number >= 24 : number >> (4 << (size - 24)) != 0;
	}

	bool read_simple(Value& out, std::uint8_t first) {
		_bytes.remove_prefix(1);
		switch (first) {
		case null_byte: out = nullptr; return true;
		case true_byte: out = true; return true;
		case false_byte: out = false; return true;
		case real_byte: {
			std::uint64_t bits = 0;
			if (!read_big_endian(bits, 8)) return false;
			auto real = std::bit_cast<double>(bits);
			out = real;
			// Differs only for a not-a-number with another bit pattern than the one that is
			// written.
			return bits == bits_of(real);
		}
		default: return false;
		}
	}

	bool read_characters(std::string& out, std::uint64_t length) {
		if (length > _bytes.size()) return false;
		out = _bytes.substr(0, std::size_t(length));
		_bytes.remove_prefix(std::size_t(length));
		return is_utf8(out);
	}

	bool read_list(Value& out, std::uint64_t count, int depth) {
		// Each entry takes at least one byte, so a larger count cannot be true. This is checked
		// before any entry is made.
		if (count > _bytes.size()) return false;
		Value::List entries;
		for (; count > 0; count--)
			if (!read(entries.emplace_back(), depth)) return false;
		out = std::move(entries);
		return true;
	}

	bool read_dict(Value& out, std::uint64_t count, int depth) {
		// An entry needs at least two bytes, one for the key and one for the value.
		if (count > _bytes.size() / 2) return false;
		Value::Dict entries;
		for (; count > 0; count--) {
			std::uint64_t length = 0;
			std::string key;
			// Keys must be text, and a repeated key makes the data invalid instead of replacing
			// the earlier entry.
			if (!read_head(text, length) || !read_characters(key, length) || entries.has(key)) return false;
			if (!read(entries[key], depth)) return false;
		}
		out = std::move(entries);
		return true;
	}
};
}

std::string write_cbor(const Value& value) {
	std::string out;
	put(out, value);
	return out;
}

std::optional<Value> parse_cbor(std::string_view bytes) {
	Reader reader(bytes);
	Value value;
	// Bytes left over after the value also count as damage.
	if (!reader.read(value, 0) || !reader.at_end()) return {};
	return value;
}

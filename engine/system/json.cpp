#include "engine/system/json.h"
#include "engine/system/text.h"
#include <charconv>

namespace {
// Reads values from the front of a text. Each function returns false if the text is not valid JSON.
class Parser {
public:
	explicit Parser(std::string_view text) : _text(text) {}

	std::optional<Value> document() {
		Value value;
		if (!read(value, 0)) return {};
		skip_spaces();
		if (!_text.empty()) return {};
		return value;
	}

private:
	std::string_view _text;

	char next() const { return _text.empty() ? '\0' : _text.front(); }
	void skip_spaces() { _text.remove_prefix(std::min(_text.find_first_not_of(" \t\r\n"), _text.size())); }
	bool take(std::string_view expected) {
		if (!_text.starts_with(expected)) return false;
		_text.remove_prefix(expected.size());
		return true;
	}

	bool read(Value& out, int depth) {
		skip_spaces();
		switch (next()) {
		case '{': return depth < Value::deepest && read_dict(out, depth + 1);
		case '[': return depth < Value::deepest && read_list(out, depth + 1);
		case '"': {
			std::string text;
			if (!read_text(text)) return false;
			out = std::move(text);
			return true;
		}
		case 't': out = true; return take("true");
		case 'f': out = false; return take("false");
		case 'n': out = nullptr; return take("null");
		default: return read_number(out);
		}
	}

	bool read_list(Value& out, int depth) {
		Value::List list;
		take("[");
		skip_spaces();
		if (!take("]")) {
			do {
				if (!read(list.emplace_back(), depth)) return false;
				skip_spaces();
			} while (take(","));
			if (!take("]")) return false;
		}
		out = std::move(list);
		return true;
	}

	bool read_dict(Value& out, int depth) {
		Value::Dict dict;
		take("{");
		skip_spaces();
		if (!take("}")) {
			do {
				std::string key;
				skip_spaces();
				if (!read_text(key)) return false;
				skip_spaces();
				if (!take(":") || !read(dict[key], depth)) return false;
				skip_spaces();
			} while (take(","));
			if (!take("}")) return false;
		}
		out = std::move(dict);
		return true;
	}

	bool read_text(std::string& out) {
		if (!take("\"")) return false;
		while (true) {
			std::size_t plain = 0;
			while (plain < _text.size() && _text[plain] != '"' && _text[plain] != '\\') {
				if (static_cast<unsigned char>(_text[plain]) < 0x20) return false;
				plain++;
			}
			if (plain == _text.size()) return false;
			out += _text.substr(0, plain);
			_text.remove_prefix(plain);
			if (take("\"")) return is_utf8(out);
			if (!read_escape(out)) return false;
		}
	}

	bool read_escape(std::string& out) {
		take("\\");
		char kind = next();
		if (kind == '\0') return false;
		_text.remove_prefix(1);
		constexpr std::string_view names = "\"\\/bfnrt", meanings = "\"\\/\b\f\n\r\t";
		if (auto i = names.find(kind); i != names.npos) {
			out += meanings[i];
			return true;
		}
		auto first = kind == 'u' ? read_unit() : std::nullopt;
		if (!first || (*first >= 0xDC00 && *first < 0xE000)) return false;
		if (*first < 0xD800 || *first >= 0xE000) {
			append_character(out, *first);
			return true;
		}
		// A character beyond U+FFFF is written as a pair of \u escapes.
		auto second = take("\\u") ? read_unit() : std::nullopt;
		if (!second || *second < 0xDC00 || *second >= 0xE000) return false;
		append_character(out, 0x10000 + ((*first - 0xD800) << 10) + (*second - 0xDC00));
		return true;
	}

	std::optional<char32_t> read_unit() {
		if (_text.size() < 4) return {};
		std::uint16_t unit = 0;
		auto end = std::from_chars(_text.data(), _text.data() + 4, unit, 16).ptr;
		if (end != _text.data() + 4) return {};
		_text.remove_prefix(4);
		return unit;
	}

	std::size_t count_digits(std::size_t from) const {
		return std::min(_text.find_first_not_of("0123456789", from), _text.size()) - from;
	}

	bool read_number(Value& out) {
		auto at = [&](std::size_t i, std::string_view any_of) {
			return i < _text.size() && any_of.find(_text[i]) != any_of.npos;
		};
		std::size_t length = at(0, "-") ? 1 : 0;
		std::size_t digits = count_digits(length);
		if (digits == 0 || (digits > 1 && _text[length] == '0')) return false;
		length += digits;
		bool whole = true;
		if (at(length, ".")) {
			whole = false;
			digits = count_digits(++length);
			if (digits == 0) return false;
			length += digits;
		}
		if (at(length, "eE")) {
			whole = false;
			length += at(length + 1, "+-") ? 2 : 1;
			digits = count_digits(length);
			if (digits == 0) return false;
			length += digits;
		}
		const char *begin = _text.data(), *end = begin + length;
		std::int64_t number = 0;
		double real = 0;
		if (whole && std::from_chars(begin, end, number).ec == std::errc())
			out = number;
		else if (std::from_chars(begin, end, real).ec == std::errc())
			out = real;
		else
			return false;
		_text.remove_prefix(length);
		return true;
	}
};

class Writer {
public:
	Writer(std::string& out, JsonStyle style) : _out(out), _style(style) {}

	void write(const Value& value) {
		switch (value.kind()) {
		case Value::Kind::Null: _out += "null"; break;
		case Value::Kind::Bool: _out += *value.as_bool() ? "true" : "false"; break;
		case Value::Kind::Int: _out += std::to_string(*value.as_int()); break;
		case Value::Kind::Real: write_real(*value.as_real()); break;
		case Value::Kind::Text: write_text(*value.as_text()); break;
		case Value::Kind::List: write_all('[', *value.as_list(), ']', [&](const Value& v) { write(v); }); break;
		case Value::Kind::Dict: write_dict(*value.as_dict()); break;
		}
	}

private:
	std::string& _out;
	JsonStyle _style;
	int _depth = 0;

	void new_line() {
		if (_style.indent.empty()) return;
		_out += '\n';
		for (int i = 0; i < _depth; i++) _out += _style.indent;
	}

	template <class Parts, class Write> void write_all(char open, const Parts& parts, char close, Write write_part) {
		_out += open;
		_depth++;
		bool first = true;
		for (auto& part : parts) {
			if (!first) _out += ',';
			first = false;
			new_line();
			write_part(part);
		}
		_depth--;
		if (!first) new_line();
		_out += close;
	}

	void write_dict(const Value::Dict& dict) {
		std::vector<const Value::Dict::Entry*> entries;
		for (auto& entry : dict) entries.push_back(&entry);
		if (_style.sorted)
			std::ranges::sort(
			    entries, {}, [](auto* entry) -> auto& { return entry->first; });
		write_all('{', entries, '}', [&](auto* entry) {
			write_text(entry->first);
			_out += _style.indent.empty() ? ":" : ": ";
			write(entry->second);
		});
	}

	void write_real(double real) {
		if (!std::isfinite(real)) return void(_out += "null");
		auto text = real_text(real);
		_out += text;
		// Add ".0" to a real such as 3, or it would be read back as a whole number.
		if (text.find_first_of(".e") == text.npos) _out += ".0";
	}

	void write_text(std::string_view text) {
		if (!is_utf8(text)) return write_text(repaired_utf8(text));
		_out += '"';
		for (char c : text) {
			if (c == '"' || c == '\\')
				(_out += '\\') += c;
			else if (c == '\n')
				_out += "\\n";
			else if (c == '\t')
				_out += "\\t";
			else if (static_cast<unsigned char>(c) < 0x20)
				_out += formatted("\\u%04x", unsigned(c));
			else
				_out += c;
		}
		_out += '"';
	}
};
}

std::optional<Value> parse_json(std::string_view text) { return Parser(text).document(); }

std::string write_json(const Value& value, JsonStyle style) {
	std::string out;
	Writer(out, style).write(value);
	return out;
}

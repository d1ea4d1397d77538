/*
 * Builds a tree of Authored values from the events that yaml-cpp sends while it parses, and edits
 * such trees. read_yaml hands one Builder to the parser; lists and dictionaries wait on a stack
 * until they end, and a finished value goes into the innermost open one or, if none is open,
 * becomes the result. What breaks the stricter rules is added to Problems and parsing goes on, so
 * one pass can report several mistakes. An exception from the parser ends it early. A caller must
 * therefore look at the problems before it uses the result.
 */
#include "tools/src/datac/authored.h"
#include <charconv>
#include <sstream>
#include <yaml-cpp/eventhandler.h>
#include <yaml-cpp/exceptions.h>
#include <yaml-cpp/mark.h>
#include <yaml-cpp/parser.h>

// Searches in order and returns the first match. The pointer leads into `parts`, so adding or
// erasing parts can make it invalid.
const Authored* Authored::find(std::string_view key) const {
	auto part = std::ranges::find(parts, key, &Part::key);
	return part == parts.end() ? nullptr : &part->value;
}

// A replaced value keeps its place in the order; a new key goes to the end.
void Authored::set(std::string_view key, Authored value) {
	if (auto old = find(key))
		*old = std::move(value);
	else
		parts.push_back({std::string(key), std::move(value)});
}

void Authored::erase(std::string_view key) {
	std::erase_if(parts, [&](auto& part) { return part.key == key; });
}

namespace {
bool all_digits(std::string_view text) { return !text.empty() && text.find_first_not_of("0123456789") == text.npos; }

// True for "-12", "0.5" and "1e-3"; false for "010", ".5" and "+3".
bool is_plain_number(std::string_view text, bool& whole) {
	if (text.starts_with('-')) text.remove_prefix(1);
	// The search yields npos when only digits are left; `min` turns that into the length.
	auto end = std::min(text.find_first_not_of("0123456789"), text.size());
	// A single "0" passes, because a leading zero counts only if another digit follows.
	if (end == 0 || (end > 1 && text[0] == '0')) return false;
	text.remove_prefix(end);
	// Decided before fraction and exponent: "12" leaves nothing and is whole, "1e3" leaves "e3"
	// and becomes a real number.
	whole = text.empty();
	if (text.starts_with('.')) {
		end = std::min(text.find_first_not_of("0123456789", 1), text.size());
		if (end == 1) return false;
		text.remove_prefix(end);
	}
	if (text.starts_with('e') || text.starts_with('E')) {
		// "e-3" loses two characters, "e3" one. The rest must be digits, so "1e" and "1e-" fail.
		text.remove_prefix(text.size() > 1 && (text[1] == '-' || text[1] == '+') ? 2 : 1);
		return all_digits(text);
	}
	return text.empty();
}

// Whether somebody may have meant a number: "010", "0x1F", "+3", ".5", "1_000", "5.", ".inf".
bool looks_like_number(std::string_view text) {
	if (text.starts_with('-') || text.starts_with('+')) text.remove_prefix(1);
	if (text == ".inf" || text == ".nan" || text == ".Inf" || text == ".NaN") return true;
	if (text.starts_with("0x") || text.starts_with("0o"))
		return text.find_first_not_of("0123456789abcdefABCDEF", 2) == text.npos;
	return text.find_first_of("0123456789") != text.npos && text.find_first_not_of("0123456789._,") == text.npos &&
	       std::ranges::count(text, '.') <= 1;
}

class Builder : public YAML::EventHandler {
public:
	Builder(std::uint32_t file, Problems& problems) : _file(file), _problems(problems) {}
	Authored result;

	void OnDocumentStart(const YAML::Mark&) override {}
	void OnDocumentEnd() override {}
	void OnNull(const YAML::Mark& mark, YAML::anchor_t anchor) override {
		if (_open.empty() || !_open.back().is_dict() || _has_key.back())
			return add(start(mark, Authored::Kind::Null, anchor));
		complain(mark, "a key is missing");
		// The empty key gives the value that follows a part to go to.
		take_key("", mark);
	}
	void OnAlias(const YAML::Mark& mark, YAML::anchor_t) override {
		complain(mark, "aliases are not used here; an entry builds on another with 基于");
		// A null stands in for the alias, so that keys and values keep alternating.
		OnNull(mark, 0);
	}
	void OnScalar(const YAML::Mark& mark, const std::string& tag, YAML::anchor_t anchor,
	              const std::string& text) override {
		// In the place of a key a scalar is taken as text: 12 gives the key "12".
		if (!_open.empty() && _open.back().is_dict() && !_has_key.back()) return take_key(text, mark);
		Authored value = start(mark, Authored::Kind::Text, anchor);
		// yaml-cpp passes "?" for a plain scalar without a tag and "!" for a quoted one. Only the
		// plain one may become a number or a truth value.
		if (tag == "?")
			read_plain(value, text);
		else
			value.text = text;
		if (tag != "?" && tag != "!") complain(mark, "tags are not used here");
		add(std::move(value));
	}
	void OnSequenceStart(const YAML::Mark& mark, const std::string&, YAML::anchor_t anchor,
	                     YAML::EmitterStyle::value) override {
		open(start(mark, Authored::Kind::List, anchor));
	}
	void OnMapStart(const YAML::Mark& mark, const std::string&, YAML::anchor_t anchor,
	                YAML::EmitterStyle::value) override {
		open(start(mark, Authored::Kind::Dict, anchor));
	}
	void OnSequenceEnd() override { close(); }
	void OnMapEnd() override { close(); }

private:
	std::uint32_t _file;
	Problems& _problems;
	// Lists and dictionaries that are still being read, the innermost last. `_has_key` is true for a dictionary whose
	// newest part has its key, but not yet its value.
	std::vector<Authored> _open;
	// Grows and shrinks together with `_open`; stays false for a list.
	std::vector<bool> _has_key;

	void complain(const YAML::Mark& mark, const std::string& text) {
		_problems.add(_file, std::uint32_t(mark.line) + 1, text);
	}

	Authored start(const YAML::Mark& mark, Authored::Kind kind, YAML::anchor_t anchor) {
		if (anchor) complain(mark, "anchors are not used here; an entry builds on another with 基于");
		Authored value;
		value.kind = kind;
		value.file = _file;
		value.line = std::uint32_t(mark.line) + 1;
		return value;
	}

	void read_plain(Authored& value, const std::string& text) {
		bool whole = false;
		auto begin = text.data(), end = begin + text.size();
		if (text == "true" || text == "false") {
			value.kind = Authored::Kind::Bool;
			value.yes = text == "true";
		} else if (is_plain_number(text, whole)) {
			value.kind = whole ? Authored::Kind::Int : Authored::Kind::Real;
			auto error =
			    whole ? std::from_chars(begin, end, value.whole).ec : std::from_chars(begin, end, value.real).ec;
			// A number of the right form can still be too large: 9223372036854775808 is one more
			// than a signed 64-bit integer holds.
			if (error != std::errc()) _problems.add(value, "the number " + text + " is out of range");
		} else {
			if (looks_like_number(text))
				_problems.add(value, text + " is no plain number; write it in quotes if it is a text");
			value.text = text;
		}
	}

	void take_key(const std::string& key, const YAML::Mark& mark) {
		auto& dict = _open.back();
		if (dict.find(key)) complain(mark, "\"" + key + "\" stands here twice");
		// The part waits with an empty value until `add` fills it; meanwhile it remembers the
		// key's line.
		dict.parts.push_back({key, {}});
		dict.parts.back().value.line = std::uint32_t(mark.line) + 1;
		_has_key.back() = true;
	}

	void open(Authored value) {
		if (!_open.empty() && _open.back().is_dict() && !_has_key.back()) {
			_problems.add(value, "a key must be a text");
			_open.back().parts.push_back({"", {}});
			_has_key.back() = true;
		}
		_open.push_back(std::move(value));
		_has_key.push_back(false);
	}

	void close() {
		// Off the stack first, so that `add` sees the surrounding list or dictionary as the
		// innermost.
		Authored value = std::move(_open.back());
		_open.pop_back();
		_has_key.pop_back();
		add(std::move(value));
	}

	void add(Authored value) {
		if (_open.empty()) {
			result = std::move(value);
			return;
		}
		auto& owner = _open.back();
		if (owner.is_dict()) {
			// A problem with a field is reported at the line of its name.
			value.line = std::max(owner.parts.back().value.line, 1u);
			owner.parts.back().value = std::move(value);
			_has_key.back() = false;
		} else
			owner.parts.push_back({"", std::move(value)});
	}
};
}

Authored read_yaml(const std::string& text, std::uint32_t file, Problems& problems) {
	Builder builder(file, problems);
	try {
		std::istringstream stream(text);
		YAML::Parser parser(stream);
		parser.HandleNextDocument(builder);
		if (parser.HandleNextDocument(builder)) problems.add(file, 1, "holds more than one document");
	} catch (const YAML::Exception& error) {
		problems.add(file, std::uint32_t(std::max(error.mark.line, 0)) + 1,
		             error.msg + " (is the line indented like its neighbours, and is each bracket closed?)");
	}
	return std::move(builder.result);
}

#include "engine/text/markup.h"
#include "engine/draw/picture.h"
#include "engine/system/text.h"
#include <charconv>

DEFINE_FIELDS(TextEffect)

namespace {
std::optional<double> number_in(std::string_view text) {
	double number = 0;
	auto end = text.data() + text.size();
	auto [stopped, error] = std::from_chars(text.data(), end, number);
	if (error != std::errc() || stopped != end || !std::isfinite(number)) return {};
	return number;
}
}

// --- Parameters of tags

TagParameters::TagParameters(std::string_view text) {
	for (text = trimmed(text); !text.empty(); text = trimmed(text)) {
		std::string_view part = text.substr(0, text.find(' '));
		text.remove_prefix(part.size());
		auto equals = part.find('=');
		if (equals == std::string_view::npos) continue;
		std::string_view value = part.substr(equals + 1);
		auto number = number_in(value);
		_entries.push_back(
		    {Id::hash(part.substr(0, equals)), std::string(value), number.value_or(0), number.has_value()});
	}
}

const TagParameters::Entry* TagParameters::find(Id name) const {
	for (const Entry& entry : _entries)
		if (entry.name == name.hash()) return &entry;
	return nullptr;
}

double TagParameters::number(Id name, double otherwise) const {
	const Entry* entry = find(name);
	return entry && entry->is_number ? entry->number : otherwise;
}

std::string_view TagParameters::text(Id name, std::string_view otherwise) const {
	const Entry* entry = find(name);
	return entry ? std::string_view(entry->text) : otherwise;
}

// --- Reading markup

namespace {
class MarkupReader {
public:
	explicit MarkupReader(const MarkupNames& names) : _names(names) {}

	MarkedText read(std::string_view text) {
		while (!text.empty()) {
			if (text.front() == '[' && take_tag(text)) continue;
			add(next_character(text));
		}
		while (!_open.empty()) close(_open.size() - 1);
		return std::move(_result);
	}

private:
	struct Open {
		std::string_view name;
		MarkedText::Stretch before; // the look before this tag
		std::uint32_t first = 0;
		Res<TextEffect> effect;
		TagParameters parameters;
	};

	void add(char32_t character) {
		auto& stretches = _result.stretches;
		_result.characters += character;
		_now.end = stretches.empty() ? 0 : stretches.back().end;
		if (stretches.empty() || !(stretches.back() == _now)) stretches.push_back(_now);
		stretches.back().end = std::uint32_t(_result.characters.size());
	}

	// Reads the tag at the beginning of the text and removes it from the text. Returns false if it is not a known tag.
	bool take_tag(std::string_view& text) {
		auto end = text.find(']');
		if (end == std::string_view::npos) return false;
		std::string_view tag = text.substr(1, end - 1), after = text.substr(end + 1);
		if (tag == "lb" || tag == "rb")
			add(tag == "lb" ? '[' : ']');
		else if (tag.starts_with('/')) {
			std::size_t i = _open.size();
			while (i > 0 && _open[i - 1].name != tag.substr(1)) i--;
			if (i == 0) return false;
			close(i - 1);
		} else if (tag == "img" || tag.starts_with("img=") || tag.starts_with("img ")) {
			auto closing = after.find("[/img]");
			if (closing == std::string_view::npos || !add_picture(tag, after.substr(0, closing))) return false;
			after.remove_prefix(closing + 6);
		} else if (!open(tag))
			return false;
		text = after;
		return true;
	}

	bool open(std::string_view tag) {
		auto name = tag.substr(0, tag.find_first_of(" ="));
		Open open{name, _now, std::uint32_t(_result.characters.size()), {}, TagParameters()};
		if (tag == "b")
			_now.bold = true;
		else if (tag == "i")
			_now.italic = true;
		else if (tag == "center")
			_now.centered = true;
		else if (tag.starts_with("color=")) {
			auto color = Color::parse(trimmed(tag.substr(6)));
			if (!color) return false;
			_now.color = color;
		} else {
			auto effect = std::ranges::find_if(_names.effects, [&](auto& entry) { return entry.first.text() == name; });
			if (effect == _names.effects.end() || !effect->second) return false;
			open.effect = effect->second;
			open.parameters = TagParameters(tag.substr(name.size()));
		}
		_open.push_back(std::move(open));
		return true;
	}

	// Ends a tag. Tags may overlap, as in [b][i][/b][/i], so this resets only what this tag has changed.
	void close(std::size_t at) {
		Open open = std::move(_open[at]);
		_open.erase(_open.begin() + std::ptrdiff_t(at));
		auto now = std::uint32_t(_result.characters.size());
		if (open.effect) {
			if (now == open.first) return;
			// Insert this tag before the tags inside it, which have ended earlier: outer effects must change a glyph
			// first.
			auto inner = std::ranges::find_if(_result.tags, [&](auto& tag) { return tag.first >= open.first; });
			_result.tags.insert(inner, {open.first, now, std::move(open.effect), std::move(open.parameters)});
			return;
		}
		auto take_back = [&](MarkedText::Stretch& from) {
			if (open.name == "b")
				from.bold = open.before.bold;
			else if (open.name == "i")
				from.italic = open.before.italic;
			else if (open.name == "center")
				from.centered = open.before.centered;
			else
				from.color = open.before.color;
		};
		// `open` is the tag that ends here. A later tag of the same name may still be open: then the look of the later
		// tag stays. When the later tag ends, the look from before `open` returns.
		for (std::size_t i = at; i < _open.size(); i++)
			if (_open[i].name == open.name) return take_back(_open[i].before);
		take_back(_now);
	}

	// Adds the picture of a tag such as [img], [img=24], [img=24x16] or [img width=24 height=16].
	bool add_picture(std::string_view tag, std::string_view path) {
		Res<Picture> picture = _names.pictures ? _names.pictures(Id(trimmed(path))) : Res<Picture>();
		if (!picture) return false;
		Vec2 size;
		if (tag.starts_with("img=")) {
			tag.remove_prefix(4);
			auto cross = tag.find('x');
			size.x = number_in(tag.substr(0, cross)).value_or(0);
			if (cross != std::string_view::npos) size.y = number_in(tag.substr(cross + 1)).value_or(0);
		} else {
			TagParameters parameters(tag.substr(3));
			size = {parameters.number("width"), parameters.number("height")};
		}
		constexpr double largest = 4096;
		Vec2 own = picture->size();
		size = {std::clamp(size.x, 0.0, largest), std::clamp(size.y, 0.0, largest)};
		// If only one side is given, calculate the other one from the picture's proportions.
		if (size.x <= 0 && size.y <= 0)
			size = own;
		else if (size.y <= 0)
			size.y = own.x > 0 ? size.x * own.y / own.x : size.x;
		else if (size.x <= 0)
			size.x = own.y > 0 ? size.y * own.x / own.y : size.y;
		auto text = _now;
		_now.picture = picture;
		_now.picture_size = size;
		add(MarkedText::picture);
		_now = text;
		return true;
	}

	const MarkupNames& _names;
	MarkedText _result;
	MarkedText::Stretch _now;
	std::vector<Open> _open;
};
}

std::string as_markup(std::string_view text) {
	std::string result;
	for (char character : text) character == '[' ? result += "[lb]" : result += character;
	return result;
}

MarkedText MarkedText::read(std::string_view text, const MarkupNames& names) { return MarkupReader(names).read(text); }

MarkedText MarkedText::plain(std::string_view text) {
	MarkedText result;
	result.set_plain(text);
	return result;
}

void MarkedText::set_plain(std::string_view text) {
	characters.clear();
	characters.reserve(text.size());
	while (!text.empty()) characters += next_character(text);
	stretches.clear();
	if (!characters.empty()) stretches.emplace_back().end = std::uint32_t(characters.size());
	tags.clear();
}

std::string MarkedText::text() const {
	std::string result;
	for (char32_t character : characters) append_character(result, character);
	return result;
}

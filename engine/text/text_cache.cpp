#include "engine/text/text.h"

namespace {
std::size_t hash_of(std::string_view text, const TextStyle& style, const TextRoom& room) {
	std::size_t hash = std::hash<std::string_view>()(text);
	auto add = [&](double value) {
		hash = (hash ^ std::bit_cast<std::uint64_t>(value + 0.0)) * 0x9e3779b97f4a7c15u, hash ^= hash >> 32;
	};
	auto add_color = [&](const Color& color) { add(color.r + color.g * 1e3 + color.b * 1e6), add(color.a); };
	for (double value :
	     {style.size, style.bold, double(style.italic), style.highlight_share, style.outline, style.shadow.x,
	      style.shadow.y, style.line_spacing, room.width, double(room.lines), double(room.align)})
		add(value);
	for (auto color : {&style.color, &style.highlight, &style.outline_color, &style.shadow_color}) add_color(*color);
	return hash;
}

// The layouts that lay_out() has returned recently. When `_texts` contains `enough` characters, its layouts
// move to `_older`, and those that were in `_older` before are dropped. This limits the memory: a drawn text takes some
// hundred bytes for each character.
class TextCache {
public:
	static TextCache& shared() {
		static TextCache& cache = *new TextCache;
		return cache;
	}

	std::shared_ptr<const TextLayout> find(std::string_view text, const TextStyle& style, const TextRoom& room) {
		constexpr int enough = 10'000; // characters
		std::size_t hash = hash_of(text, style, room);
		auto is_it = [&](auto found, auto& texts) {
			return found != texts.end() && found->second.text == text && found->second.layout->style() == style &&
			       found->second.layout->room() == room;
		};
		if (auto found = _texts.find(hash); is_it(found, _texts)) return found->second.layout;
		Entry entry;
		if (auto found = _older.find(hash); is_it(found, _older))
			entry = std::move(_older.extract(found).mapped());
		else
			entry = {std::string(text), std::make_shared<const TextLayout>(text, style, room)};
		constexpr int least = 10; // each text counts as at least this many characters, because of its fixed memory
		if ((_characters += least + entry.layout->character_count()) > enough) {
			std::swap(_texts, _older);
			_texts.clear();
			_characters = 0;
		}
		return _texts.insert_or_assign(hash, std::move(entry)).first->second.layout;
	}

private:
	struct Entry {
		std::string text;
		std::shared_ptr<const TextLayout> layout;
	};
	std::unordered_map<std::size_t, Entry> _texts, _older;
	int _characters = 0; // number of characters in `_texts`
};
}

std::shared_ptr<const TextLayout> lay_out(std::string_view text, const TextStyle& style, const TextRoom& room) {
	return TextCache::shared().find(text, style, room);
}

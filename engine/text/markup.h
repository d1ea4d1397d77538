#pragma once
#include "engine/core/id.h"
#include "engine/core/resource.h"

class Picture;

// The parameters after the name of an opening tag: [wave amp=5 speed=2.5].
class TagParameters {
public:
	explicit TagParameters(std::string_view text = {});
	double number(Id name, double otherwise = 0) const;
	std::string_view text(Id name, std::string_view otherwise = {}) const;

private:
	struct Entry {
		std::uint64_t name;
		std::string text;
		double number;
		bool is_number;
	};
	const Entry* find(Id name) const;
	std::vector<Entry> _entries;
};

// A glyph inside one of the game's own tags, just before it is drawn.
struct TaggedGlyph {
	int index = 0; // counted from the first glyph in the tag
	char32_t character = 0;
	Vec2 offset; // design pixels
	Color tint;
	bool visible = true;
	double time = 0; // seconds of the player's clock, which runs on in a pause
};

// The effect of one of the game's own tags. At every drawing, change() is called for each glyph in the tag.
class TextEffect : public Resource {
public:
	virtual void change(TaggedGlyph& glyph, const TagParameters& parameters) const = 0;
	FIELDS(TextEffect, Resource)
};
using TextEffects = std::map<Id, Res<TextEffect>>; // by the names of their tags

// Markup that shows exactly this text, brackets included.
std::string as_markup(std::string_view text);

// The game's own tags and pictures that markup may use.
struct MarkupNames {
	TextEffects effects;
	std::function<Res<Picture>(Id path)> pictures; // for [img]
};

// A text whose markup has been read: its characters, and the looks and tags that belong to ranges of them.
struct MarkedText {
	static constexpr char32_t picture = 0xFFFC; // stands for a picture

	struct Stretch {
		std::uint32_t end = 0; // index of the character after it; it begins where the stretch before ends
		std::optional<Color> color;
		bool bold = false, italic = false, centered = false;
		Res<Picture> picture;
		Vec2 picture_size; // design pixels

		bool operator==(const Stretch&) const = default;
	};
	struct Tag {
		std::uint32_t first = 0, end = 0;
		Res<TextEffect> effect;
		TagParameters parameters;
	};

	std::u32string characters;
	std::vector<Stretch> stretches; // they cover all characters
	std::vector<Tag> tags;          // outer ones first

	// A text without markup.
	static MarkedText plain(std::string_view text);
	// Becomes a text without markup and reuses its memory.
	void set_plain(std::string_view text);
	// Knows [color=#rrggbb], [b], [i], [center], [img], [lb], [rb] and the tags in `names`. Whatever else stands in
	// brackets is shown as it is; a tag that is never closed holds until the end.
	static MarkedText read(std::string_view text, const MarkupNames& names = {});
	// The characters alone.
	std::string text() const;
};

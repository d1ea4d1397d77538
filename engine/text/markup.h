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

// A glyph inside one of the game's own tags. Its effect can change these values before the glyph is drawn.
struct TaggedGlyph {
	int index = 0; // counted from the first glyph in the tag
	char32_t character = 0;
	Vec2 offset; // design pixels
	Color tint;
	bool visible = true;
	double time = 0; // in seconds; also runs while the game is paused
};

// The effect of one of the game's own tags, such as waving letters. Whenever the text is drawn, change() is called for
// each glyph in the tag.
class TextEffect : public Resource {
public:
	virtual void change(TaggedGlyph& glyph, const TagParameters& parameters) const = 0;
	FIELDS(TextEffect, Resource)
};
using TextEffects = std::map<Id, Res<TextEffect>>; // the key is the name of the tag

// Escapes a text, so that markup shows exactly this text, including its brackets.
std::string as_markup(std::string_view text);

// The game's own tags and pictures that markup may use.
struct MarkupNames {
	TextEffects effects;
	std::function<Res<Picture>(Id path)> pictures; // returns the picture for an [img] tag
};

// A text whose markup has been read: its characters, and the looks and tags that belong to ranges of them.
struct MarkedText {
	static constexpr char32_t picture = 0xFFFC; // the character in `characters` at the place of a picture

	struct Stretch {
		std::uint32_t end = 0; // index after the last character; a stretch begins at the end of the one before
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
	std::vector<Stretch> stretches; // consecutive; together they cover all characters
	std::vector<Tag> tags;          // outer tags before inner ones

	// Makes a MarkedText from a text without markup.
	static MarkedText plain(std::string_view text);
	// Replaces the content by a text without markup, and reuses the memory.
	void set_plain(std::string_view text);
	// Reads a text with the tags [color=#rrggbb], [b], [i], [center], [img], [lb], [rb] and those in `names`. Unknown
	// tags are shown as text. A tag that is never closed applies until the end of the text.
	static MarkedText read(std::string_view text, const MarkupNames& names = {});
	// Returns only the characters, without looks and tags.
	std::string text() const;
};

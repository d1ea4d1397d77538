#pragma once
#include "engine/core/id.h"
#include "engine/core/resource.h"

class Picture;

// What an opening tag says after its name: [wave amp=5 speed=2.5].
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

// A glyph inside a tag of the game's own, as it is about to be drawn.
struct TaggedGlyph {
	int index = 0; // counted from the tag's first one
	char32_t character = 0;
	Vec2 offset; // design pixels
	Color tint;
	bool visible = true;
	double time = 0; // seconds of the player's clock, which runs on in a pause
};

// What a tag of the game's own does: it is asked for each of its glyphs at every drawing.
class TextEffect : public Resource {
public:
	virtual void change(TaggedGlyph& glyph, const TagParameters& parameters) const = 0;
	FIELDS(TextEffect, Resource)
};
using TextEffects = std::map<Id, Res<TextEffect>>; // by the names of their tags

// Markup that shows just this text.
std::string as_markup(std::string_view text);

// What markup may refer to.
struct MarkupNames {
	TextEffects effects;
	std::function<Res<Picture>(Id path)> pictures; // for [img]
};

// A text whose markup has been read: its characters, and what was said about stretches of them.
struct MarkedText {
	static constexpr char32_t picture = 0xFFFC; // stands for a picture

	struct Stretch {
		std::uint32_t end = 0; // it begins where the one before ends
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
	// Becomes one, in the memory that it has.
	void set_plain(std::string_view text);
	// Knows [color=#rrggbb], [b], [i], [center], [img], [lb], [rb] and the names given. Whatever else stands in
	// brackets is shown as it is; a tag that is never closed holds until the end.
	static MarkedText read(std::string_view text, const MarkupNames& names = {});
	// The characters alone.
	std::string text() const;
};

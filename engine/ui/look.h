#pragma once
#include "engine/draw/picture.h"
#include "engine/text/text.h"
#include "engine/ui/control.h"

class Canvas;

// The theme: how controls look. Its entries are in data/主题.yaml. Each kind of control has a default entry. The field
// `look` of a control chooses another entry, and may change single values: look: { 基于: 主题/标题, size: 24 }.

class TextLook : public Resource, public TextStyle {
public:
	FIELDS(TextLook, Resource, size, bold, italic, color, highlight, highlight_share, outline, outline_color, shadow,
	       shadow_color, line_spacing)
};

// The background of a panel or another control: a picture that is stretched as a nine-part frame, or a flat colour with
// a border.
class FrameLook : public Resource {
public:
	Res<Picture> picture;
	Color tint;
	Color color{0, 0, 0, 0}, border_color{0, 0, 0, 0};
	double border = 0, radius = 0;
	Sides margins; // free space between the frame and its content

	void draw(Canvas& canvas, const Rect& to) const;
	FIELDS(FrameLook, Resource, picture, tint, color, border_color, border, radius, margins)
};

class ButtonLook : public Resource {
public:
	Res<Picture> normal, pressed, disabled;
	Res<Picture> on; // for a toggle button that is on; if not set, `pressed` is used
	Res<TextLook> text;
	Color disabled_text = Color::hex(0x8a86a3);
	double sinks = 2; // how far the content moves down when the button is pressed
	double lip = 4;   // height of the button's lower edge; text and icon are centred above it
	Sides margins{12, 10, 12, 10};
	double gap = 6; // between icon and text

	FIELDS(ButtonLook, Resource, normal, pressed, disabled, on, text, disabled_text, sinks, lip, margins, gap)
};

class BarLook : public Resource {
public:
	Res<Picture> ground, fill, lost;
	// Colours that are used if there are no pictures.
	Color ground_color = Color::hex(0x17132b), fill_color = Color::hex(0x6fd457), lost_color = Color::hex(0xfff0d0);
	double edge = 2; // width of the ground's edge around the filled part

	FIELDS(BarLook, Resource, ground, fill, lost, ground_color, fill_color, lost_color, edge)
};

class SliderLook : public Resource {
public:
	Res<BarLook> bar;
	double bar_height = 12;
	Res<Picture> knob;
	Vec2 knob_size{28, 30};

	FIELDS(SliderLook, Resource, bar, bar_height, knob, knob_size)
};

// Text and number fields.
class FieldLook : public Resource {
public:
	Res<FrameLook> frame, focused;
	Res<TextLook> text;
	Color hint_color = Color::hex(0x8a86a3), caret_color = Color::hex(0xffe89a);
	Color selection_color = Color::hex(0x5a4bb0);

	FIELDS(FieldLook, Resource, frame, focused, text, hint_color, caret_color, selection_color)
};

// Returns an entry of the theme; null if the control is not in a tree or there is no such entry.
Res<Resource> theme_entry(const Control& control, Id path);
// Returns the chosen look, or else the theme's default for this kind of control, or else a plain look.
template <class T> const T& look_or_usual(const Control& control, const Res<T>& chosen, Id usual) {
	static const Res<T> plain = make_resource<T>();
	if (chosen) return *chosen;
	auto found = theme_entry(control, usual).template as<T>();
	return found ? *found : *plain;
}

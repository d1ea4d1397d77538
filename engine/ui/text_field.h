#pragma once
#include "engine/ui/range.h"

// An input field for one line of text.
class TextField : public Control {
public:
	Signal<const std::string&> changed;   // emitted only for changes by the player
	Signal<const std::string&> submitted; // emitted when the player presses the return key

	TextField() { pointer_mode = PointerMode::Stop; }
	const std::string& text() const { return _text; }
	void set_text(std::string text);
	std::string hint;        // shown while the field is empty
	int most_characters = 0; // 0: any number
	bool disabled = false;
	const Res<FieldLook>& look() const { return _look; }
	void set_look(Res<FieldLook> look);

	// The position of the caret: the number of characters before it. Dragging over the text selects a part of it, and
	// typing replaces this part.
	int caret() const { return _caret; }
	void set_caret(int place);
	void select_all();
	std::string_view selected() const;

	bool keeps_drags() const override { return has_focus(); }
	void pointer(InputEvent& event) override;
	void key(InputEvent& event) override;
	bool writes() const override { return true; }
	void draw(Canvas& canvas) override;
	FIELDS(TextField, Control, hint, most_characters, disabled)

protected:
	Vec2 content_size() const override;
	void engine_enter() override;

private:
	const FieldLook& shown_look() const { return look_or_usual(*this, _look, "主题/输入框"); }
	const TextLayout& layout() const;
	int selection_begin() const { return std::min(_caret, _selected_from); }
	int selection_size() const { return std::abs(_caret - _selected_from); }
	void write(std::string_view added);
	void replace(int from, int count, std::string_view with);

	std::string _text;
	Res<FieldLook> _look;
	// The selected text lies between these two positions. If they are equal, nothing is selected.
	int _caret = 0, _selected_from = 0;
	double _scrolled = 0;
	mutable std::shared_ptr<const TextLayout> _layout;
};

// An input field for a number, with buttons to decrease and increase it.
class NumberField : public Range {
public:
	NumberField();
	std::string unit;
	const Res<FieldLook>& look() const { return _look; }
	void set_look(Res<FieldLook> look);

	bool keeps_drags() const override { return _direction != 0; }
	void pointer(InputEvent& event) override;
	void pointer_lost() override { _direction = 0; }
	void key(InputEvent& event) override;
	bool writes() const override { return true; }
	void focus_changed(bool has_it) override;
	void draw(Canvas& canvas) override;
	void frame(double delta) override;
	FIELDS(NumberField, Range, unit)

protected:
	Vec2 content_size() const override;

private:
	const FieldLook& shown_look() const { return look_or_usual(*this, _look, "主题/输入框"); }
	double button_width() const { return given_size().y; }
	void take_step();
	Res<FieldLook> _look;
	std::string _typed;
	int _direction = 0; // −1 while the button to decrease is held, 1 while the button to increase is held, else 0
	std::int64_t _next_step = 0;
};

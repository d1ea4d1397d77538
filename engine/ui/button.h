#pragma once
#include "engine/ui/look.h"

// A button with a text, an icon, or any children. The children move down with the button when it is pressed.
class Button : public Control {
public:
	static constexpr double least_touch = 44; // design pixels; smaller buttons also react to touches beside their edges

	Signal<> pressed;
	Signal<bool> toggled; // emitted only when the player switches the button, not after set_on()
	// Emitted when a finger touches the button and when it lets go, even if `pressed` is not emitted.
	Signal<> went_down, went_up;

	Button() {
		pointer_mode = PointerMode::Stop;
		press_after = usual_wait;
	}

	const std::string& text() const { return _text; }
	void set_text(std::string text) { change(_text, std::move(text)); }
	// Whether a long text is broken into several lines.
	bool wrap() const { return _wrap; }
	void set_wrap(bool on) { change(_wrap, on); }
	const Res<Picture>& icon() const { return _icon; }
	void set_icon(Res<Picture> icon) { change(_icon, std::move(icon)); }
	const Res<ButtonLook>& look() const { return _look; }
	void set_look(Res<ButtonLook> look) { change(_look, std::move(look)); }
	std::optional<double> font_size() const { return _font_size; }
	void set_font_size(std::optional<double> size) { change(_font_size, size); }

	// True: the button acts when it is touched. False: it acts when the finger is lifted.
	bool on_press = false;
	bool toggle = false;
	// Ignores the second tap of a double tap. For buttons that must not act twice by mistake, such as those that buy
	// something.
	bool one_at_a_time = false;
	bool on() const { return _on; }
	void set_on(bool on);
	bool disabled() const { return _disabled; }
	void set_disabled(bool disabled);
	bool held() const { return _held; }
	// Has the same effect as a tap by the player.
	void press();

	// How far beside its edges a control reacts to touches, in its own pixels. This makes small controls easier to hit.
	static double reach_of(const Control& control);
	double reach() const override { return reach_of(*this); }
	void pointer(InputEvent& event) override;
	void pointer_lost() override { let_go(); }
	void draw(Canvas& canvas) override;
	FIELDS(Button, Control, on_press, toggle, one_at_a_time)

protected:
	Vec2 content_size() const override;
	void arrange() override;
	void size_changed() override;
	void engine_enter() override;
	void engine_exit() override;

private:
	template <class T> void change(T& field, T value) {
		if (field == value) return;
		field = std::move(value);
		_layout = nullptr;
		needs_changed();
	}
	const ButtonLook& shown_look() const { return look_or_usual(*this, _look, "主题/按钮"); }
	const TextLayout& layout() const;
	double text_width() const;
	Vec2 label_size() const;
	bool sunk() const { return !_disabled && ((_held && _inside) || _rising || _on); }
	void hold(bool inside);
	void let_go();

	std::string _text;
	Res<Picture> _icon;
	Res<ButtonLook> _look;
	std::optional<double> _font_size;
	bool _wrap = false, _on = false, _disabled = false;
	bool _held = false, _inside = false, _rising = false;
	mutable std::shared_ptr<const TextLayout> _layout;
	mutable double _laid_out_for = 0;
};

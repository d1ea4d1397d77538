#pragma once
#include "engine/ui/look.h"

// Base class of controls for a number between two limits. `changed` is emitted only when the player changes the value,
// not when code does.
class Range : public Control {
public:
	Signal<double> changed;

	double value() const { return _value; }
	void set_value(double value);
	double lowest() const { return _lowest; }
	double highest() const { return _highest; }
	void set_lowest(double lowest);
	void set_highest(double highest);
	double step = 0; // 0: any value
	// The value as a share of the way from the lowest to the highest, from 0 to 1.
	double share() const { return _highest > _lowest ? std::min((_value - _lowest) / (_highest - _lowest), 1.0) : 0; }
	FIELDS(Range, Control, step)

protected:
	// The nearest value that the limits and the step allow.
	double fitting(double value) const;
	void choose(double value);
	virtual void value_changed(double before) {}

private:
	double _value = 0, _lowest = 0, _highest = 100;
	double _wanted = 0; // the value as it was set, before limiting: a scene may set the value before the limits
};

// A bar that shows the value. With `lingers`, a part that was just lost stays visible for a moment.
class ProgressBar : public Range {
public:
	const Res<BarLook>& look() const { return _look; }
	void set_look(Res<BarLook> look) { _look = std::move(look); }
	Color fill_tint;
	bool from_right = false;
	bool lingers = false;
	double linger_time = 0.35; // seconds before the lost part begins to shrink; shrinking takes the same time again
	bool lingering() const { return _lost_for > 0; }
	void draw(Canvas& canvas) override;
	void frame(double delta) override;
	FIELDS(ProgressBar, Range, fill_tint, from_right, lingers, linger_time)

protected:
	void value_changed(double before) override;

private:
	Res<BarLook> _look;
	double _lost_from = 0; // the end of the lost part, as a share of the bar
	double _lost_for = 0;
};

class Slider : public Range {
public:
	Slider();
	const Res<SliderLook>& look() const { return _look; }
	void set_look(Res<SliderLook> look);
	bool held() const { return _held; }

	double reach() const override { return 6; }
	bool keeps_drags() const override { return true; }
	void pointer(InputEvent& event) override;
	void pointer_lost() override { _held = false; }
	void draw(Canvas& canvas) override;
	FIELDS(Slider, Range)

protected:
	Vec2 content_size() const override;
	void engine_enter() override;

private:
	const SliderLook& shown_look() const { return look_or_usual(*this, _look, "主题/滑条"); }
	Res<SliderLook> _look;
	double _grip = 0; // px from the knob's middle to the finger
	bool _held = false;
};

// Draws a bar that is filled up to `share`, and the part that was just lost from there to `lost_until`. Both are from 0
// to 1.
void draw_bar(Canvas& canvas, const BarLook& look, const Rect& to, double share, double lost_until = 0,
              bool from_right = false, Color tint = {});

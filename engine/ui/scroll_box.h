#pragma once
#include "engine/ui/control.h"

// A window onto a larger content: its first shown child, which is as wide as the box (or as high, where the box scrolls
// sideways) and as long as it needs to be. It follows a finger and glides on when that lets go; a wheel moves it too.
class ScrollBox : public Control {
public:
	static constexpr double notch = 48; // of a wheel, in design pixels

	Signal<> scrolled; // by the player or by code

	ScrollBox();
	bool sideways = false;
	bool drags = true;
	double threshold = 20;                    // a drag must go this far before the content moves
	double friction = 2000, top_speed = 4000; // pixels a second squared, pixels a second
	// Shades at the ends where there is more to see.
	bool hints = true;
	bool steady_hints = false; // at both ends, wherever it stands
	double overhang = 0;       // what stands out of its content is seen this far beyond the edges, but for hidden ends

	double offset() const { return _offset; }
	void set_offset(double offset);
	double page() const;    // what is seen at once
	double maximum() const; // the whole content
	double furthest() const { return std::max(maximum() - page(), 0.0); }
	// Scrolls as little as is needed to show a part of its content clear of the shades.
	void show(const Control& part);

	// --- The steps of a drag. It can also be led by a control inside.
	void begin_drag();
	void drag(Vec2 motion);
	void end_drag();
	void turn(Vec2 wheel);
	void stop() { _speed = 0; }
	bool dragging() const { return _dragging; }
	bool gliding() const { return _speed != 0; }

	// The list around a control (or the control itself) that a drag by this way should move; null where there is none
	// or the way is still too short.
	static ScrollBox* around(Control& control, Vec2 way);
	// A press on a list that glides stops it and does nothing else.
	static ScrollBox* caught(Control& control);

	void frame(double delta) override;
	void draw_over(Canvas& canvas) override;
	std::optional<Rect> children_clip() const override;
	FIELDS(ScrollBox, Control, sideways, drags, threshold, friction, top_speed, hints, steady_hints, overhang)

protected:
	Vec2 content_size() const override;
	void arrange() override;
	bool arranges() const override { return true; }

private:
	double along(Vec2 way) const { return sideways ? way.x : way.y; }
	Control* content() const;
	double _offset = 0, _length = 0;
	double _speed = 0; // of the offset
	double _moved = 0; // since the last frame
	std::int64_t _last_frame = 0;
	bool _dragging = false;
};

#pragma once
#include "engine/ui/control.h"

// Shows a part of a larger content, which can be scrolled by finger or wheel. The content is the first visible child.
// It is as wide as the box (or as high, if `sideways`) and as long as it needs to be. After a quick drag, the content
// glides on.
class ScrollBox : public Control {
public:
	static constexpr double notch = 48; // design pixels for each notch of a wheel

	Signal<> scrolled; // emitted for every change of the offset, by player or code

	ScrollBox();
	bool sideways = false;
	bool drags = true;
	double threshold = 20; // px; a drag must go this far before the content moves
	// For a gliding list: how quickly it slows down (px/s²), and its greatest speed (px/s).
	double friction = 2000, top_speed = 4000;
	// Draws a shade at each end beyond which there is more content.
	bool hints = true;
	bool steady_hints = false; // shades at both ends whenever there is anything to scroll
	// How far (px) content may be drawn beyond the edges of the box. At an end beyond which more content
	// is hidden, the content is cut exactly at the edge.
	double overhang = 0;

	double offset() const { return _offset; }
	void set_offset(double offset);
	double page() const;    // length of the visible part
	double maximum() const; // length of the whole content
	double furthest() const { return std::max(maximum() - page(), 0.0); }
	// Scrolls only as far as needed to make a part of the content visible and free of the shades.
	void show(const Control& part);

	// --- The steps of a drag. A control inside the list may also call these to scroll the list itself.
	void begin_drag();
	void drag(Vec2 motion);
	void end_drag();
	void turn(Vec2 wheel);
	void stop() { _speed = 0; }
	bool dragging() const { return _dragging; }
	bool gliding() const { return _speed != 0; }

	// Returns the list that a drag by `way` should scroll: the control itself or a list around it. Returns null if
	// there is none or the drag is still too short.
	static ScrollBox* around(Control& control, Vec2 way);
	// Call this for a press on a control. Stops all lists around the control. If one of them was gliding fast, returns
	// this list, and the press must have no other effect. Else returns null.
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
	double _speed = 0; // speed of the offset, px/s
	double _moved = 0; // px dragged since the last frame
	std::int64_t _last_frame = 0;
	bool _dragging = false;
};

#pragma once
#include "engine/draw/canvas.h"
#include "engine/tree/canvas_node.h"

// A filled polygon: in one colour, with a colour for each corner, or cut out of a picture.
class Polygon : public Node2D {
public:
	std::vector<Vec2> points;
	Color color;
	std::vector<Color> colors; // one for each point; empty: all have `color`
	Res<Picture> picture;
	// For each point its place on the picture, in picture pixels. If empty, the coordinates in `points` are also the
	// places on the picture.
	std::vector<Vec2> places;
	Vec2 offset;

	void draw(Canvas& canvas) override;
	std::optional<Rect> drawn_area() const override;
	FIELDS(Polygon, Node2D, points, color, colors, picture, places, offset)
};

class Line : public Node2D {
public:
	std::vector<Vec2> points;
	double width = 2;
	Color color;
	bool round_caps = false;
	bool closed = false;

	void draw(Canvas& canvas) override;
	std::optional<Rect> drawn_area() const override;
	FIELDS(Line, Node2D, points, width, color, round_caps, closed)
};

// Draws a picture as a frame of any size; the picture's edges keep their width.
class NinePart : public Node2D {
public:
	Res<Picture> picture;
	Vec2 size{32, 32};
	bool centred = false;

	Rect rect() const { return {centred ? size * -0.5 : Vec2{}, size}; }
	void draw(Canvas& canvas) override;
	FIELDS(NinePart, Node2D, picture, size, centred)
};

// Many small squares as one batch: broken stones, pixels of a crack, dust. To move them, change `squares`.
class Squares : public Node2D {
public:
	std::vector<Square> squares;

	void draw(Canvas& canvas) override { canvas.squares(squares); }
	FIELDS(Squares, Node2D, squares)
};

// Copies everything that is drawn before this node. Materials that are drawn later find the copy in `screen`.
class ScreenCopy : public CanvasNode {
public:
	bool on = true;

	void draw(Canvas& canvas) override {
		if (on) canvas.copy_screen();
	}
	FIELDS(ScreenCopy, CanvasNode, on)
};

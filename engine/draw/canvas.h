#pragma once
#include "engine/draw/picture.h"

class Material;
class Batches;

struct Flip {
	bool x = false, y = false;
};

// How round the corners of a rectangle are, and how far it stands in from the given one.
struct Corners {
	double top_left = 0, top_right = 0, bottom_right = 0, bottom_left = 0;

	Corners() = default;
	Corners(double all) : Corners(all, all, all, all) {}
	Corners(double tl, double tr, double br, double bl) : top_left(tl), top_right(tr), bottom_right(br), bottom_left(bl) {}
};

struct Square {
	Vec2 center;
	double size = 2;
	Color color;
};

// A piece of a texture: from its pixels to a rectangle in the node's coordinates.
struct Glyph {
	Rect from, to;
	Color color;
};

// What a node draws with, in its own coordinates and design pixels. The node's transform, tint, clip and material are set
// when draw() begins; every colour given here is multiplied with the tint. What is drawn later lies on top.
class Canvas {
public:
	// --- Pictures
	// At its own size, its upper left corner at a place.
	void picture(const Picture& picture, Vec2 at = {}, Color color = {}, Flip flip = {});
	// The whole picture, clear edges included, fills the rectangle.
	void picture(const Picture& picture, const Rect& to, Color color = {}, Flip flip = {});
	// Only a part of it, given in picture pixels. Beyond the edges of a repeating texture it goes on.
	void part(const Picture& picture, const Rect& part, const Rect& to, Color color = {}, Flip flip = {});
	// A frame whose edges keep their width; a picture without such margins is stretched. Glow and shadow around the frame
	// lie outside of the rectangle.
	void nine_part(const Picture& picture, const Rect& to, Color color = {});

	// --- Flat shapes
	void rectangle(const Rect& to, Color color);
	void rectangle(const Rect& to, Color color, const Corners& corners);
	// Its outline, inside the rectangle.
	void border(const Rect& to, double width, Color color, const Corners& corners = {});
	void circle(Vec2 center, double radius, Color color);
	// Any simple polygon, hollow corners too.
	void polygon(std::span<const Vec2> points, Color color);
	// The same with a colour at each corner.
	void polygon(std::span<const Vec2> points, std::span<const Color> colors);
	void line(std::span<const Vec2> points, double width, Color color, bool round_caps = false);
	void line(Vec2 from, Vec2 to, double width, Color color, bool round_caps = false);
	// Many of them are one batch.
	void squares(std::span<const Square> squares);

	// --- Text
	// Glyphs lie in a texture that is filled while the game runs (Texture::update), at the window's own resolution.
	void glyphs(const Texture& texture, std::span<const Glyph> glyphs);
	// Window pixels for each design pixel: glyphs are made in this size. It says nothing of the node's own scale.
	double window_scale() const { return _window_scale; }
	// The nearest place that lies on a whole window pixel; text set there is sharp.
	Vec2 on_pixel(Vec2 place) const;

	// --- Within draw(): holds as long as the answer lives
	class Inner {
	public:
		Inner(Inner&&) = delete;
		~Inner();

	private:
		friend class Canvas;
		explicit Inner(Canvas& canvas);
		Canvas& _canvas;
		Transform _transform;
		Color _tint;
		Rect _clip;
		const Material* _material;
	};
	[[nodiscard]] Inner moved(const Transform& by, Color tint = {});
	[[nodiscard]] Inner clipped(const Rect& to);
	[[nodiscard]] Inner with(const Material* material);

	const Transform& transform() const { return _transform; }  // from here to the view's design pixels
	Color tint() const { return _tint; }
	// What can be seen of this node's coordinates.
	Rect visible_area() const;

private:
	friend class DrawPass;
	explicit Canvas(Batches& batches) : _batches(batches) {}
	Batches& _batches;
	Transform _transform;
	Color _tint;
	Rect _clip;	 // design pixels of the view
	const Material* _material = nullptr;
	double _window_scale = 1;
};

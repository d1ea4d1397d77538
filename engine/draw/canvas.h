#pragma once
#include "engine/draw/picture.h"

class Material;
class Batches;

struct Flip {
	bool x = false, y = false;
};

// How round the corners of a rectangle are.
struct Corners {
	double top_left = 0, top_right = 0, bottom_right = 0, bottom_left = 0;

	Corners() = default;
	Corners(double all) : Corners(all, all, all, all) {}
	Corners(double tl, double tr, double br, double bl)
	    : top_left(tl), top_right(tr), bottom_right(br), bottom_left(bl) {}
};

struct Square {
	Vec2 center;
	double size = 2;
	Color color;
	double angle = 0;
	STRUCT_FIELDS(Square, center, size, color, angle)
};

// A piece of a texture: from its pixels to a rectangle in the node's coordinates.
struct Glyph {
	Rect from, to;
	Color color;
};

// What a node draws with, in its own coordinates and design pixels. The node's transform, tint, clip and material are
// set when draw() begins; every colour given here is multiplied with the tint. What is drawn later lies on top.
class Canvas {
public:
	// --- Pictures
	// At its own size, its upper left corner at a place.
	void picture(const Picture& picture, Vec2 at = {}, Color color = {}, Flip flip = {});
	// The whole picture, clear edges included, fills the rectangle.
	void picture(const Picture& picture, const Rect& to, Color color = {}, Flip flip = {});
	// Only a part of it, given in picture pixels.
	void part(const Picture& picture, const Rect& part, const Rect& to, Color color = {}, Flip flip = {});
	// A frame whose edges keep their width; a picture without such margins is stretched. Glow and shadow around the
	// frame lie outside of the rectangle.
	void nine_part(const Picture& picture, const Rect& to, Color color = {});

	// --- Flat shapes
	void rectangle(const Rect& to, Color color);
	void rectangle(const Rect& to, Color color, const Corners& corners);
	// Its outline, inside the rectangle.
	void border(const Rect& to, double width, Color color, const Corners& corners = {});
	// Any simple polygon, hollow corners too.
	void polygon(std::span<const Vec2> points, Color color);
	// The same with a colour at each corner.
	void polygon(std::span<const Vec2> points, std::span<const Color> colors);
	// Cut out of a picture: for each corner a place on it, in picture pixels.
	void polygon(const Picture& picture, std::span<const Vec2> points, std::span<const Vec2> places, Color color = {});
	void line(std::span<const Vec2> points, double width, Color color, bool round_caps = false, bool closed = false);
	void line(Vec2 from, Vec2 to, double width, Color color, bool round_caps = false);
	// Many of them are one batch. With a picture, each shows it, and the size is a factor of the picture's own.
	void squares(std::span<const Square> squares, const Picture* picture = nullptr);

	// Materials that are drawn later find everything up to now in their `screen`.
	void copy_screen();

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
		Inner(Canvas& canvas, const Transform& transform, const Color& tint, const Rect& clip, bool smooth);
		Canvas& _canvas;
		Transform _transform;
		Color _tint;
		Rect _clip;
		bool _smooth;
	};
	[[nodiscard]] Inner moved(const Transform& by, Color tint = {});
	[[nodiscard]] Inner clipped(const Rect& to);
	// Colours of pictures are mixed between their pixels; without it, pixels stay squares.
	[[nodiscard]] Inner smoothed(bool on = true);

	// No two frames of the process have the same one. What only earlier ones have drawn with may be given up.
	std::uint64_t frame() const { return _frame; }
	// Seconds of the player's clock, for what moves without the game.
	double time() const { return _time; }
	const Transform& transform() const { return _transform; } // from here to the view's design pixels
	Color tint() const { return _tint; }

private:
	friend class TreeWalk;
	explicit Canvas(Batches& batches) : _batches(batches) {}
	// A piece of a texture, in texture pixels, onto a rectangle of the node. It may have no clear pixels.
	void quad(const Texture* texture, const Rect& from, const Rect& to, const Color& color, Flip flip,
	          const Rect& edges, bool solid = false);
	void triangles(std::span<const Vec2> points, std::span<const std::uint32_t> indices, std::span<const Color> colors,
	               const Picture* picture = nullptr, std::span<const Vec2> places = {});
	void fan(std::span<const Vec2> points, const Color& color);
	void corners_of(const Rect& to, const Corners& corners);
	void add_arc(Vec2 center, double radius, double from, double until);
	bool glows() const;

	Batches& _batches;
	Transform _transform;
	Color _tint;
	Rect _clip; // design pixels of the view
	const Material* _material = nullptr;
	double _window_scale = 1, _time = 0;
	std::uint64_t _frame = 0;
	bool _smooth = false;
	// Kept between calls, so that drawing allocates nothing.
	std::vector<Vec2> _points;
	std::vector<std::uint32_t> _triangles, _left;
};

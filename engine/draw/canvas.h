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

// A piece of a texture and where it is drawn: `from` in pixels of the texture, `to` in the node's coordinates.
struct Glyph {
	Rect from, to;
	Color color;
};

// Passed to a node's draw(): draws pictures, shapes and text in the node's coordinates, in design pixels. The node's
// transform, tint, clip and material are applied automatically, so every colour given here is multiplied by the tint.
// Later drawings cover earlier ones.
class Canvas {
public:
	// --- Pictures
	// Draws a picture at its own size, with its upper left corner at `at`.
	void picture(const Picture& picture, Vec2 at = {}, Color color = {}, Flip flip = {});
	// Stretches the whole picture, including its transparent edges, over the rectangle.
	void picture(const Picture& picture, const Rect& to, Color color = {}, Flip flip = {});
	// Draws only a part of the picture, given in picture pixels.
	void part(const Picture& picture, const Rect& part, const Rect& to, Color color = {}, Flip flip = {});
	// Draws a frame of any size; its edges keep their width. A picture without nine-part edges is stretched instead.
	// Glow and shadow around the frame lie outside of the rectangle.
	void nine_part(const Picture& picture, const Rect& to, Color color = {});

	// --- Flat shapes
	void rectangle(const Rect& to, Color color);
	void rectangle(const Rect& to, Color color, const Corners& corners);
	// Draws a border of this width inside the rectangle's edges.
	void border(const Rect& to, double width, Color color, const Corners& corners = {});
	// Fills any polygon that does not cross itself; it need not be convex.
	void polygon(std::span<const Vec2> points, Color color);
	// Fills a polygon with a colour gradient: one colour for each point.
	void polygon(std::span<const Vec2> points, std::span<const Color> colors);
	// A polygon cut out of a picture. `places` holds for each point its place on the picture, in picture pixels.
	void polygon(const Picture& picture, std::span<const Vec2> points, std::span<const Vec2> places, Color color = {});
	void line(std::span<const Vec2> points, double width, Color color, bool round_caps = false, bool closed = false);
	void line(Vec2 from, Vec2 to, double width, Color color, bool round_caps = false);
	// Draws many squares as one batch. If a picture is given, each square shows this picture. The size of a square is
	// then a factor for the picture's own size.
	void squares(std::span<const Square> squares, const Picture* picture = nullptr);

	// Copies the picture drawn so far; materials that are drawn later find it in `screen`.
	void copy_screen();

	// --- Text
	// Draws glyphs from a texture that is filled while the game runs. Glyphs are stored at the window's resolution.
	void glyphs(const Texture& texture, std::span<const Glyph> glyphs);
	// Window pixels for each design pixel; glyphs are made at this resolution. Does not include the node's own scale.
	double window_scale() const { return _window_scale; }
	// Rounds a place to the nearest whole window pixel, where text is sharp.
	Vec2 on_pixel(Vec2 place) const;

	// --- Temporary changes of transform, tint, clip and filtering. Each lasts until the returned object is destroyed.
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
	// Draws enlarged pictures blurred (linear filtering); without this, their pixels stay sharp squares.
	[[nodiscard]] Inner smoothed(bool on = true);

	// The number of the current frame, unique in the process. Caches use it to find out what is no longer drawn.
	std::uint64_t frame() const { return _frame; }
	// A time in seconds that also runs while the game is paused. For animations that do not belong to the game's
	// action.
	double time() const { return _time; }
	// From the node's coordinates to design pixels of the view.
	const Transform& transform() const { return _transform; }
	Color tint() const { return _tint; }

private:
	friend class TreeWalk;
	explicit Canvas(Batches& batches) : _batches(batches) {}
	// Draws a piece of a texture, in texture pixels, onto a rectangle in the node's coordinates. `solid` says that the
	// piece has no transparent pixels.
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

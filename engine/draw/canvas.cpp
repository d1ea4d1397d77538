/*
 * Turns pictures, glyphs and flat shapes into triangles for Batches. Pictures, glyphs and plain
 * rectangles pass through quad(); other outlines are collected as points and indices and pass
 * through triangles(). Both apply the current transform and tint, skip shapes whose bounds miss
 * the clip, and write corners into the room that Batches::add() returns. Transform, tint, clip and
 * filtering are shared state, which moved(), clipped() and smoothed() change until the returned
 * Inner is destroyed, so nested Inners must end in reverse order.
 */
#include "engine/draw/canvas.h"
#include "engine/draw/batches.h"
#include "engine/draw/material.h"

namespace {
// Colours brighter than 1 survive: 2.0 becomes 8192, and the limit lies just below 16. The clamp
// comes before the conversion because a float outside the range of the integer type has no defined
// result.
std::uint16_t channel(float value) { return std::uint16_t(std::clamp(value * 4096 + 0.5f, 0.0f, 65535.0f)); }

// A glowing vertex keeps its premultiplied colour but stores opacity 0, so blending adds its light
// without covering what lies behind.
void set_color(Vertex& vertex, const Color& color, bool glows) {
	vertex.r = channel(color.r * color.a);
	vertex.g = channel(color.g * color.a);
	vertex.b = channel(color.b * color.a);
	vertex.a = glows ? 0 : channel(color.a);
}

// Rounds to the nearest step: an edge at 64 on a texture 256 wide gives 16384.
std::uint16_t share(double part, double whole) {
	return std::uint16_t(std::clamp(part / whole * 65535 + 0.5, 0.0, 65535.0));
}

// A material without a shader only changes the vertices, so it needs no batch of its own.
Batches::Look look_of(const Texture* texture, const Material* material, bool smooth, bool solid = false) {
	// Without a texture, filtering has no effect, so the flag is cleared and flat shapes can share
	// a batch whatever smoothed() has set.
	smooth = texture && (smooth || texture->smooth);
	return {texture, material && material->shader ? material : nullptr, smooth, solid && !smooth && !material};
}

Rect bounds_of(std::span<const Vec2> points, const Transform& transform) {
	Vec2 low{1e30, 1e30}, high{-1e30, -1e30};
	for (Vec2 point : points) {
		Vec2 p = transform * point;
		low = {std::min(low.x, p.x), std::min(low.y, p.y)};
		high = {std::max(high.x, p.x), std::max(high.y, p.y)};
	}
	return {low, high - low};
}
}

bool Canvas::glows() const { return _material && _material->glows; }

// Rounds in window pixels and converts back, so the transform must be invertible. With no
// transform and a window scale of 1.5, 10.2 becomes 15.3, is rounded to 15 and returns as 10.
Vec2 Canvas::on_pixel(Vec2 place) const {
	Vec2 p = _transform * place * _window_scale;
	return _transform.inverse() * (Vec2{std::round(p.x), std::round(p.y)} / _window_scale);
}

void Canvas::quad(const Texture* texture, const Rect& from, const Rect& to, const Color& color, Flip flip,
                  const Rect& edges, bool solid) {
	Rect source = from, target = to;
	// A shader may need room around the picture. Source and target grow by the same share, so the
	// scale stays: with a margin of 4, a 10 by 10 source drawn at 20 by 20 becomes 18 by 18 drawn
	// at 36 by 36.
	double margin = texture && _material && _material->shader ? _material->shader->margin : 0;
	if (margin > 0 && from.size.x > 0 && from.size.y > 0) {
		Vec2 step = to.size / from.size * margin;
		source = from.grown(margin);
		target = {to.position - step, to.size + step * 2};
	}
	Vec2 origin = _transform * target.position, x = _transform.x * target.size.x, y = _transform.y * target.size.y;
	// Adds the negative parts of both sides to the origin, which also works for turned or mirrored
	// quads. Sides (0, 10) and (-20, 0) give a box that starts 20 to the left of the origin and
	// measures 20 by 10.
	Vec2 low = origin + Vec2{std::min(x.x, 0.0) + std::min(y.x, 0.0), std::min(x.y, 0.0) + std::min(y.y, 0.0)};
	Rect bounds{low, {std::abs(x.x) + std::abs(y.x), std::abs(x.y) + std::abs(y.y)}};
	Color shade = color * _tint;
	if (!bounds.intersects(_clip) || shade.a <= 0) return;

	// Opacity is tested after tinting: a solid picture that is being faded out needs blending.
	auto place = _batches.add(look_of(texture, _material, _smooth, solid && shade.a >= 1), bounds, _clip, 4, 6);
	Vertex corner{};
	set_color(corner, shade, glows());
	float left = 0, right = 1, top = 0, bottom = 1;
	if (texture) {
		Vec2 size = texture->size();
		left = float(source.position.x / size.x), right = float(source.end().x / size.x);
		top = float(source.position.y / size.y), bottom = float(source.end().y / size.y);
		// Flipping swaps texture coordinates only. The target stays in place, and the edges below
		// keep left before right.
		if (flip.x) std::swap(left, right);
		if (flip.y) std::swap(top, bottom);
		corner.left = share(edges.position.x, size.x), corner.right = share(edges.end().x, size.x);
		corner.top = share(edges.position.y, size.y), corner.bottom = share(edges.end().y, size.y);
	}
	auto put = [&](int i, Vec2 at, float u, float v) {
		corner.x = float(at.x), corner.y = float(at.y), corner.u = u, corner.v = v;
		place.vertices[i] = corner;
	};
	put(0, origin, left, top);
	put(1, origin + x, right, top);
	put(2, origin + x + y, right, bottom);
	put(3, origin + y, left, bottom);
	constexpr std::uint32_t order[] = {0, 1, 2, 0, 2, 3};
	for (int i = 0; i < 6; i++) place.indices[i] = place.first + order[i];
}

// --- Pictures

void Canvas::picture(const Picture& picture, Vec2 at, Color color, Flip flip) {
	this->picture(picture, {at, picture.size()}, color, flip);
}

void Canvas::picture(const Picture& picture, const Rect& to, Color color, Flip flip) {
	part(picture, {{}, picture.whole}, to, color, flip);
}

// The texture holds only the box `region` of a picture, placed at `offset` within `whole`. This
// cuts `part` down to what is stored and shrinks the target to match. With a whole of 100 by 100,
// offset (10, 20) and region size 50 by 40, drawing everything to 200 by 200 fills a target at
// (20, 40) of size 100 by 80.
void Canvas::part(const Picture& picture, const Rect& part, const Rect& to, Color color, Flip flip) {
	if (!picture.texture || part.empty()) return;
	Rect stored{picture.offset, picture.region.size};
	// A picture that is drawn as a whole includes its glow and shadow, which lie outside of the box `whole`.
	Rect seen = part == Rect{{}, picture.whole} ? stored : stored.intersection(part);
	if (seen.empty()) return;
	Vec2 scale = to.size / part.size, start = seen.position - part.position;
	// The empty margins change sides too: in the example above, a horizontal flip moves the start
	// from 10 to 100 - 10 - 50 = 40.
	if (flip.x) start.x = part.size.x - start.x - seen.size.x;
	if (flip.y) start.y = part.size.y - start.y - seen.size.y;
	Rect from{seen.position - picture.offset + picture.region.position, seen.size};
	// Use a separate batch without blending only for large pictures; for small ones the saving is too small.
	constexpr double large = 100 * 100;
	Rect target{to.position + start * scale, seen.size * scale};
	// The determinant turns the area into design pixels of the view: a target of 50 by 50 under a
	// zoom of 2 just reaches the limit. The size is tested first, so small pictures skip
	// is_solid().
	bool solid = target.size.x * target.size.y * std::abs(_transform.determinant()) >= large && picture.is_solid(from);
	quad(picture.texture.get(), from, target, color, flip, from, solid);
}

void Canvas::nine_part(const Picture& picture, const Rect& to, Color color) {
	if (!picture.nine_part()) return this->picture(picture, to, color);
	if (!picture.texture) return;
	const Rect& region = picture.region;
	// A stored region larger than `whole` reaches beyond `to`: with a whole of 20, an offset of -2
	// and a region of 24, two picture pixels stick out on each side.
	Vec2 start = to.position + picture.offset * picture.pixel;
	Vec2 end = to.end() + (picture.offset + region.size - picture.whole) * picture.pixel;
	// If the rectangle is too small for both edges, they shrink in proportion.
	auto strips = [](double from, double until, double first, double last, double pixel) {
		double room = std::max(until - from, 0.0), wanted = (first + last) * pixel;
		double scale = wanted > room && wanted > 0 ? room / wanted : 1;
		// These are the four cuts along one axis. From 0 to 30 with two edges of 20, the scale is
		// 0.75 and the cuts are 0, 15, 15 and 30; the empty middle is skipped below.
		return std::array{from, from + first * pixel * scale, until - last * pixel * scale, until};
	};
	auto xs = strips(start.x, end.x, picture.left, picture.right, picture.pixel);
	auto ys = strips(start.y, end.y, picture.top, picture.bottom, picture.pixel);
	double us[] = {0, picture.left, region.size.x - picture.right, region.size.x};
	double vs[] = {0, picture.top, region.size.y - picture.bottom, region.size.y};
	for (std::size_t row = 0; row < 3; row++)
		for (std::size_t column = 0; column < 3; column++) {
			Rect from{region.position + Vec2{us[column], vs[row]},
			          {us[column + 1] - us[column], vs[row + 1] - vs[row]}};
			Rect part{{xs[column], ys[row]}, {xs[column + 1] - xs[column], ys[row + 1] - ys[row]}};
			if (!from.empty() && !part.empty()) quad(picture.texture.get(), from, part, color, {}, region);
		}
}

void Canvas::glyphs(const Texture& texture, std::span<const Glyph> glyphs) {
	for (const Glyph& glyph : glyphs) quad(&texture, glyph.from, glyph.to, glyph.color, {}, glyph.from);
}

void Canvas::copy_screen() { _batches.copy_screen(_clip); }

// --- Flat shapes

void Canvas::rectangle(const Rect& to, Color color) { quad(nullptr, {}, to, color, {}, {}); }

void Canvas::squares(std::span<const Square> squares, const Picture* picture) {
	// With a picture, a square's size is a factor on the picture's size; without one, it is the
	// side length.
	Vec2 unit = picture ? picture->size() : Vec2{1, 1};
	for (const Square& square : squares) {
		Vec2 size = unit * square.size;
		auto draw = [&](Vec2 center) {
			Rect to{center - size * 0.5, size};
			if (picture)
				this->picture(*picture, to, square.color);
			else
				quad(nullptr, {}, to, square.color, {}, {});
		};
		if (square.angle == 0)
			draw(square.center);
		else {
			// Turns around the square's centre by making it the origin. `inner` must live until
			// draw() returns, because its destructor restores the transform.
			auto inner = moved(Transform::from(square.center, square.angle, {1, 1}));
			draw({});
		}
	}
}

// Needs at least one colour. A single colour serves all points; if there are several but fewer
// than the points, the last one repeats. With a textured picture, `places` must hold a position in
// the picture for each point. Indices count from 0 within `points`.
void Canvas::triangles(std::span<const Vec2> points, std::span<const std::uint32_t> indices,
                       std::span<const Color> colors, const Picture* picture, std::span<const Vec2> places) {
	Rect bounds = bounds_of(points, _transform);
	if (indices.empty() || !bounds.intersects(_clip)) return;
	const Texture* texture = picture ? picture->texture.get() : nullptr;
	auto place =
	    _batches.add(look_of(texture, _material, _smooth), bounds, _clip, int(points.size()), int(indices.size()));
	Vertex corner{};
	for (std::size_t i = 0; i < points.size(); i++) {
		if (i == 0 || colors.size() > 1) set_color(corner, colors[std::min(i, colors.size() - 1)] * _tint, glows());
		Vec2 p = _transform * points[i];
		corner.x = float(p.x), corner.y = float(p.y);
		if (texture) {
			Vec2 at = (places[i] - picture->offset + picture->region.position) / texture->size();
			corner.u = float(at.x), corner.v = float(at.y);
			// Left and top stay 0, so the allowed area is the full texture and not just the
			// picture's region.
			corner.right = corner.bottom = 65535;
		}
		place.vertices[i] = corner;
	}
	for (std::size_t i = 0; i < indices.size(); i++) place.indices[i] = place.first + indices[i];
}

// Suits convex outlines, since all triangles share point 0: five points give (0, 1, 2), (0, 2, 3)
// and (0, 3, 4). Fewer than three points draw nothing.
void Canvas::fan(std::span<const Vec2> points, const Color& color) {
	_triangles.clear();
	for (std::uint32_t i = 2; i < points.size(); i++) _triangles.insert(_triangles.end(), {0, i - 1, i});
	triangles(points, _triangles, {&color, 1});
}

void Canvas::add_arc(Vec2 center, double radius, double from, double until) {
	// Chooses the number of steps by the radius in window pixels, so arcs stay round when
	// enlarged. A quarter circle with a radius of 100 there gets int(10 * 2 * 1.57) = 31 steps,
	// which append 32 points.
	double seen = radius * _window_scale * std::sqrt(std::abs(_transform.determinant()));
	int steps = std::clamp(int(std::sqrt(seen) * 2 * std::abs(until - from)), 2, 64);
	for (int i = 0; i <= steps; i++)
		_points.push_back(center + Vec2{radius, 0}.rotated(lerp(from, until, double(i) / steps)));
}

// Appends the outline to `_points` in the order top left, top right, bottom right, bottom left.
// Since y points down, the first arc runs from the left edge (half a turn) to the top edge (three
// quarters). Callers clear `_points` themselves, because border() appends two outlines.
void Canvas::corners_of(const Rect& to, const Corners& corners) {
	constexpr double quarter = std::numbers::pi / 2;
	double most = std::min(to.size.x, to.size.y) / 2;
	double radii[] = {corners.top_left, corners.top_right, corners.bottom_right, corners.bottom_left};
	Vec2 places[] = {to.position, {to.end().x, to.position.y}, to.end(), {to.position.x, to.end().y}};
	Vec2 inward[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
	for (int i = 0; i < 4; i++) {
		double radius = std::clamp(radii[i], 0.0, most);
		if (radius <= 0)
			_points.push_back(places[i]);
		else
			add_arc(places[i] + inward[i] * radius, radius, (i + 2) * quarter, (i + 3) * quarter);
	}
}

void Canvas::rectangle(const Rect& to, Color color, const Corners& corners) {
	if (to.empty()) return;
	_points.clear();
	corners_of(to, corners);
	fan(_points, color);
}

void Canvas::border(const Rect& to, double width, Color color, const Corners& corners) {
	// A border wider than half the rectangle would turn the inner outline inside out.
	width = std::min({width, to.size.x / 2, to.size.y / 2});
	if (width <= 0) return;
	// A round outer corner needs a round inner one, however small, so that both edges have points at this corner.
	auto inner = [&](double radius) { return radius > 0 ? std::max(radius - width, 0.001) : 0; };
	_points.clear();
	corners_of(to, corners);
	std::size_t outer_count = _points.size();
	corners_of(to.grown(-width), {inner(corners.top_left), inner(corners.top_right), inner(corners.bottom_right),
	                              inner(corners.bottom_left)});
	std::size_t inner_count = _points.size() - outer_count;
	_triangles.clear();
	// Fill the band between the outer and the inner edge with triangles: go around both edges together, and always take
	// the next point on the edge that is behind.
	std::size_t a = 0, b = 0;
	// The inner points follow the outer ones in `_points`. The remainders lead the last step back
	// to the first point, which closes the ring.
	auto out = [&](std::size_t i) { return std::uint32_t(i % outer_count); };
	auto in = [&](std::size_t i) { return std::uint32_t(outer_count + i % inner_count); };
	while (a < outer_count || b < inner_count) {
		// Compares a / outer_count with b / inner_count without dividing. With 32 outer and 8
		// inner points, about four outer steps go with each inner one.
		if (b >= inner_count || (a < outer_count && a * inner_count <= b * outer_count)) {
			_triangles.insert(_triangles.end(), {out(a), out(a + 1), in(b)});
			a++;
		} else {
			_triangles.insert(_triangles.end(), {out(a), in(b + 1), in(b)});
			b++;
		}
	}
	triangles(_points, _triangles, {&color, 1});
}

// Ear clipping: repeatedly cuts off a corner whose triangle contains no other point. An outline that crosses itself is
// filled only roughly.
static void cut_into_triangles(std::span<const Vec2> points, std::vector<std::uint32_t>& left,
                               std::vector<std::uint32_t>& triangles) {
	triangles.clear();
	left.resize(points.size());
	double area = 0;
	for (std::size_t i = 0; i < points.size(); i++) {
		left[i] = std::uint32_t(i);
		area += points[i].cross(points[(i + 1) % points.size()]);
	}
	// The sign of the area tells which way the outline runs. Multiplying by it lets the tests
	// below work for both directions.
	double sense = area < 0 ? -1 : 1;
	auto inside = [&](Vec2 a, Vec2 b, Vec2 c, Vec2 p) {
		// The comparisons are strict because the search below also visits a, b and c themselves,
		// which lie on the triangle's edges and must not block it.
		return (b - a).cross(p - a) * sense > 0 && (c - b).cross(p - b) * sense > 0 && (a - c).cross(p - c) * sense > 0;
	};
	std::size_t at = 0, misses = 0;
	while (left.size() >= 3) {
		std::size_t count = left.size();
		std::uint32_t i = left[(at + count - 1) % count], j = left[at % count], k = left[(at + 1) % count];
		Vec2 a = points[i], b = points[j], c = points[k];
		bool free = (b - a).cross(c - b) * sense >= 0 &&
		            std::ranges::none_of(left, [&](std::uint32_t other) { return inside(a, b, c, points[other]); });
		// After a full round without a free corner, the next one is cut anyway; otherwise an
		// outline that crosses itself would loop forever. With five corners left, five misses move
		// on and the sixth attempt cuts.
		if (!free && ++misses <= count) {
			at = (at + 1) % count;
			continue;
		}
		misses = 0;
		triangles.insert(triangles.end(), {i, j, k});
		left.erase(left.begin() + std::ptrdiff_t(at % count));
		// After the removal, `at` already stands for the following corner; it only has to wrap if
		// the last one was removed.
		at = left.empty() ? 0 : at % left.size();
	}
}

void Canvas::polygon(std::span<const Vec2> points, Color color) { polygon(points, {&color, 1}); }

void Canvas::polygon(std::span<const Vec2> points, std::span<const Color> colors) {
	if (points.size() < 3 || colors.empty()) return;
	cut_into_triangles(points, _left, _triangles);
	triangles(points, _triangles, colors);
}

void Canvas::polygon(const Picture& picture, std::span<const Vec2> points, std::span<const Vec2> places, Color color) {
	// `places` are positions within the whole picture, one for each point; triangles() converts
	// them to texture coordinates.
	if (points.size() < 3 || places.size() != points.size() || !picture.texture) return;
	cut_into_triangles(points, _left, _triangles);
	triangles(points, _triangles, {&color, 1}, &picture, places);
}

void Canvas::line(Vec2 from, Vec2 to, double width, Color color, bool round_caps) {
	Vec2 points[] = {from, to};
	line(points, width, color, round_caps);
}

// Draws one continuous band. Its parts do not overlap at the turns, so a half-transparent line has the same opacity
// everywhere.
void Canvas::line(std::span<const Vec2> points, double width, Color color, bool round_caps, bool closed) {
	constexpr double half_turn = std::numbers::pi, sharpest = 2;
	if (points.size() < 2 || width <= 0) return;
	double half = width / 2;
	_points.clear();
	_triangles.clear();
	std::size_t count = points.size();
	Vec2 before{}; // direction of the line's stretch that ends at this point
	if (closed) before = (points[0] - points[count - 1]).normalized();
	for (std::size_t i = 0; i < count; i++) {
		Vec2 after{};
		// Looks past repeated points, which have no direction of their own, to the next different
		// one. A closed line continues the search from its beginning.
		for (std::size_t next = i + 1; next < (closed ? i + count : count) && after == Vec2{}; next++)
			after = (points[next % count] - points[i]).normalized();
		if (before == Vec2{} && after == Vec2{}) return;
		// The ends of an open line have one direction only; using it twice cuts them off at a
		// right angle.
		Vec2 a = before == Vec2{} ? after : before, b = after == Vec2{} ? a : after;
		Vec2 side{-(a.y + b.y), a.x + b.x};
		double length = side.length();
		// If the line turns straight back here, use the side direction of the previous stretch.
		side = length < 1e-6 ? Vec2{-a.y, a.x} : side / length;
		// At a turn the corner points must lie farther out to keep the width. For a right angle
		// and a width of 10, this is 5 / 0.707 = 7.07. Turns sharper than 120 degrees would make
		// long spikes, so the factor stops at 2.
		double reach = half * std::min(1 / std::max(side.dot({-a.y, a.x}), 1e-6), sharpest);
		auto first = std::uint32_t(_points.size());
		_points.push_back(points[i] + side * reach);
		_points.push_back(points[i] - side * reach);
		// Joins this pair of points to the previous pair with two triangles.
		if (i > 0) _triangles.insert(_triangles.end(), {first - 2, first - 1, first, first, first - 1, first + 1});
		before = b;
	}
	if (closed) {
		auto last = std::uint32_t(_points.size());
		_triangles.insert(_triangles.end(), {last - 2, last - 1, 0, 0, last - 1, 1});
	} else if (round_caps) {
		auto cap = [&](Vec2 center, double angle) {
			auto first = std::uint32_t(_points.size());
			add_arc(center, half, angle, angle + half_turn);
			// A fan around the arc's first point. It fills just the half circle beyond the line's
			// end, so it does not overlap the band.
			for (auto i = first + 2; i < _points.size(); i++) _triangles.insert(_triangles.end(), {first, i - 1, i});
		};
		// Both directions must be taken before the first cap, which appends to `_points`. They
		// point to opposite sides of the line, so that half a turn from each bulges outwards at
		// its own end.
		Vec2 start = _points[0] - _points[1], end = _points[_points.size() - 1] - _points[_points.size() - 2];
		cap(points.front(), start.angle());
		cap(points.back(), end.angle());
	}
	triangles(_points, _triangles, {&color, 1});
}

// --- Temporary changes of transform, tint, clip and filtering

Canvas::Inner::Inner(Canvas& canvas, const Transform& transform, const Color& tint, const Rect& clip, bool smooth)
    : _canvas(canvas), _transform(std::exchange(canvas._transform, transform)),
      _tint(std::exchange(canvas._tint, tint)), _clip(std::exchange(canvas._clip, clip)),
      _smooth(std::exchange(canvas._smooth, smooth)) {}

Canvas::Inner::~Inner() {
	_canvas._transform = _transform;
	_canvas._tint = _tint;
	_canvas._clip = _clip;
	_canvas._smooth = _smooth;
}

// `by` works within the current coordinates: points pass through it first and then through the
// previous transform.
Canvas::Inner Canvas::moved(const Transform& by, Color tint) {
	return {*this, _transform * by, _tint * tint, _clip, _smooth};
}

Canvas::Inner Canvas::clipped(const Rect& to) {
	// The clip is an upright box, so a turned rectangle clips to the box around it. Intersecting
	// means that a nested clip cannot reveal what the outer one hides.
	return {*this, _transform, _tint, _clip.intersection(_transform.bounds(to)), _smooth};
}

Canvas::Inner Canvas::smoothed(bool on) { return {*this, _transform, _tint, _clip, on}; }

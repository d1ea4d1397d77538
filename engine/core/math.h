#pragma once
#include "engine/std.h"

// Positions, sizes and transforms. x grows right, y grows down; angles are radians and grow clockwise on the screen.

struct Vec2 {
	double x = 0, y = 0;

	constexpr Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
	constexpr Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
	constexpr Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
	constexpr Vec2 operator/(Vec2 o) const { return {x / o.x, y / o.y}; }
	constexpr Vec2 operator*(double k) const { return {x * k, y * k}; }
	constexpr Vec2 operator/(double k) const { return {x / k, y / k}; }
	constexpr Vec2 operator-() const { return {-x, -y}; }
	constexpr Vec2& operator+=(Vec2 o) { return *this = *this + o; }
	constexpr Vec2& operator-=(Vec2 o) { return *this = *this - o; }
	constexpr Vec2& operator*=(double k) { return *this = *this * k; }
	constexpr bool operator==(const Vec2&) const = default;

	constexpr double dot(Vec2 o) const { return x * o.x + y * o.y; }
	constexpr double cross(Vec2 o) const { return x * o.y - y * o.x; }
	constexpr double length_squared() const { return dot(*this); }
	double length() const { return std::sqrt(length_squared()); }
	double distance_to(Vec2 o) const { return (o - *this).length(); }
	double angle() const { return std::atan2(y, x); }
	Vec2 normalized() const {
		double l = length();
		return l > 0 ? *this / l : Vec2{};
	}
	Vec2 rotated(double angle) const {
		double s = std::sin(angle), c = std::cos(angle);
		return {x * c - y * s, x * s + y * c};
	}
};
constexpr Vec2 operator*(double k, Vec2 v) { return v * k; }

struct Rect {
	Vec2 position, size;

	// The smallest rectangle around some points; empty if there are no points.
	static constexpr Rect around(std::span<const Vec2> points) {
		if (points.empty()) return {};
		Vec2 low = points[0], high = points[0];
		for (Vec2 p : points) {
			low = {std::min(low.x, p.x), std::min(low.y, p.y)};
			high = {std::max(high.x, p.x), std::max(high.y, p.y)};
		}
		return {low, high - low};
	}
	constexpr Vec2 end() const { return position + size; }
	constexpr Vec2 center() const { return position + size * 0.5; }
	constexpr bool contains(Vec2 p) const {
		return p.x >= position.x && p.y >= position.y && p.x < end().x && p.y < end().y;
	}
	constexpr bool intersects(const Rect& o) const {
		return position.x < o.end().x && o.position.x < end().x && position.y < o.end().y && o.position.y < end().y;
	}
	constexpr Rect merged(const Rect& o) const {
		Vec2 a{std::min(position.x, o.position.x), std::min(position.y, o.position.y)};
		Vec2 b{std::max(end().x, o.end().x), std::max(end().y, o.end().y)};
		return {a, b - a};
	}
	constexpr Rect intersection(const Rect& o) const {
		Vec2 a{std::max(position.x, o.position.x), std::max(position.y, o.position.y)};
		Vec2 b{std::min(end().x, o.end().x), std::min(end().y, o.end().y)};
		return {a, {std::max(0.0, b.x - a.x), std::max(0.0, b.y - a.y)}};
	}
	constexpr Rect grown(double by) const { return {position - Vec2{by, by}, size + Vec2{2 * by, 2 * by}}; }
	constexpr bool empty() const { return size.x <= 0 || size.y <= 0; }
	constexpr bool operator==(const Rect&) const = default;
};

// A 2D affine transform. `x` and `y` are the vectors to which it turns [1, 0] and [0, 1]; `origin` is the point to
// which it moves [0, 0].
struct Transform {
	Vec2 x{1, 0}, y{0, 1}, origin;

	static Transform from(Vec2 position, double rotation, Vec2 scale, double skew = 0) {
		return {Vec2{std::cos(rotation), std::sin(rotation)} * scale.x,
		        Vec2{-std::sin(rotation + skew), std::cos(rotation + skew)} * scale.y, position};
	}
	constexpr Vec2 basis(Vec2 v) const { return x * v.x + y * v.y; }
	constexpr Vec2 operator*(Vec2 p) const { return basis(p) + origin; }
	constexpr Transform operator*(const Transform& o) const { return {basis(o.x), basis(o.y), *this * o.origin}; }
	constexpr double determinant() const { return x.cross(y); }
	// A transform with scale 0 has no inverse; the result then maps all points to the origin.
	constexpr Transform inverse() const {
		double d = determinant();
		if (d == 0) return {{0, 0}, {0, 0}, {0, 0}};
		Transform t{{y.y / d, -x.y / d}, {-y.x / d, x.x / d}, {}};
		t.origin = -t.basis(origin);
		return t;
	}
	// The smallest upright rectangle around a transformed rectangle.
	Rect bounds(const Rect& r) const {
		Vec2 c = *this * r.center(), h = r.size * 0.5;
		Vec2 e{std::abs(x.x * h.x) + std::abs(y.x * h.y), std::abs(x.y * h.x) + std::abs(y.y * h.y)};
		return {c - e, e * 2};
	}
	double rotation() const { return x.angle(); }
	Vec2 scale() const { return {x.length(), determinant() < 0 ? -y.length() : y.length()}; }
	double skew() const {
		Vec2 right_angle{-x.y, x.x};
		Vec2 up = determinant() < 0 ? -y : y;
		return std::atan2(right_angle.cross(up), right_angle.dot(up));
	}
	constexpr bool operator==(const Transform&) const = default;
};

// Channels run from 0 to 1; a tint above 1 brightens.
struct Color {
	float r = 1, g = 1, b = 1, a = 1;

	constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
	constexpr Color with_alpha(float alpha) const { return {r, g, b, alpha}; }
	constexpr bool operator==(const Color&) const = default;
	// Makes an opaque colour from 0xrrggbb.
	static constexpr Color hex(std::uint32_t rgb) {
		return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, 1};
	}
	// "#rgb", "#rrggbb" or "#rrggbbaa", with or without the '#'.
	static std::optional<Color> parse(std::string_view text);
	std::string text() const;
};

template <class T> constexpr T lerp(const T& a, const T& b, double k) { return a + (b - a) * k; }
template <> constexpr Color lerp(const Color& a, const Color& b, double k) {
	float t = float(k);
	return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t};
}

// Rounds half away from zero. Not-a-number gives 0; a value beyond 64 bits gives the nearest possible one.
std::int64_t round_to_int(double value);
// True when the difference is below 0.00001, or below 0.00001 times the size of `a`.
bool approximately_equal(double a, double b);
// Moves a value toward a target by at most a step.
constexpr double move_toward(double from, double to, double step) {
	return std::abs(to - from) <= step ? to : from + (to > from ? step : -step);
}

#pragma once
#include "engine/core/resource.h"
#include "engine/picture/image.h"

// Pixels that can be drawn. Every renderer sends them to its graphics card when they are first drawn, and again where they
// have changed since.
class Texture : public Resource {
public:
	Texture() = default;
	explicit Texture(Image pixels) : _width(pixels.width()), _height(pixels.height()), _pixels(std::move(pixels)) {}
	Texture(int width, int height) : Texture(Image(width, height)) {}

	int width() const { return _width; }
	int height() const { return _height; }
	Vec2 size() const { return {double(_width), double(_height)}; }
	const Image& pixels() const { return _pixels; }
	// Writes a part anew; only the rows between the changes of a frame are sent again.
	void update(int x, int y, const Image& part);

	// Between two pixels, colours are mixed instead of taken from the nearer one.
	bool smooth = false;
	// Beyond its edges the texture goes on with its other side.
	bool repeats = false;

	FIELDS(Texture, Resource, smooth, repeats)

private:
	friend class GlRenderer;
	friend class View;
	int _width = 0, _height = 0;
	Image _pixels;
	// Rows that have changed, with the number of the last change; a renderer remembers which one it has seen.
	int _changed_top = 0, _changed_bottom = 0;
	std::uint32_t _version = 1;
	bool _target = false;  // a view draws into it
};

#pragma once
#include "engine/core/resource.h"
#include "engine/picture/image.h"

// Pixels that can be drawn. Every renderer sends them to its graphics card when they are first drawn, and again where
// they have changed since.
class Texture : public Resource {
public:
	Texture() = default;
	explicit Texture(Image pixels) : _width(pixels.width()), _height(pixels.height()), _pixels(std::move(pixels)) {}
	Texture(int width, int height) : Texture(Image(width, height)) {}

	int width() const { return _width; }
	int height() const { return _height; }
	Vec2 size() const { return {double(_width), double(_height)}; }
	const Image& pixels() const { return _pixels; }
	// Writes a part anew; only that part is sent again.
	void update(int x, int y, const Image& part);

	// Between two pixels, colours are mixed instead of taken from the nearer one.
	bool smooth = false;

	FIELDS(Texture, Resource, smooth)

private:
	friend class GlRenderer;
	friend class View;
	static constexpr std::uint32_t remembered = 32;
	int _width = 0, _height = 0;
	Image _pixels;
	// The last changes, by their number. A renderer knows the last one it has seen, and takes the whole texture when it
	// has missed too many.
	std::array<Box, remembered> _changes;
	std::uint32_t _version = 0;
	bool _target = false; // a view draws into it; there are no pixels here
};

#pragma once
#include "engine/core/resource.h"
#include "engine/picture/image.h"

// Pixels that can be drawn. A renderer sends them to the graphics card when they are first drawn, and later only what
// has changed.
class Texture : public Resource {
public:
	Texture() = default;
	explicit Texture(Image pixels) : _width(pixels.width()), _height(pixels.height()), _pixels(std::move(pixels)) {}
	Texture(int width, int height) : Texture(Image(width, height)) {}

	int width() const { return _width; }
	int height() const { return _height; }
	Vec2 size() const { return {double(_width), double(_height)}; }
	const Image& pixels() const { return _pixels; }
	// Replaces a part of the pixels; only this part is sent to the graphics card again.
	void update(int x, int y, const Image& part);

	// Mixes colours between two pixels instead of taking the nearer one.
	bool smooth = false;

	FIELDS(Texture, Resource, smooth)

private:
	friend class GlRenderer;
	friend class View;
	static constexpr std::uint32_t remembered = 32;
	int _width = 0, _height = 0;
	Image _pixels;
	// The boxes of the last changes; change number n is at n % remembered. A renderer that has missed more than these
	// sends the whole texture.
	std::array<Box, remembered> _changes;
	std::uint32_t _version = 0;
	bool _target = false; // a view draws into it on the graphics card, so `_pixels` is empty
};

#pragma once
#include "engine/core/resource.h"
#include "engine/picture/image.h"

// Pixels that can be drawn. A renderer sends all of them to the graphics card before the first drawing, and later only
// the changed parts.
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

	// Linear filtering: mixes the colours of neighbouring pixels. Off: takes the nearest pixel.
	bool smooth = false;

	FIELDS(Texture, Resource, smooth)

private:
	friend class GlRenderer;
	friend class View;
	static constexpr std::uint32_t remembered = 32;
	int _width = 0, _height = 0;
	Image _pixels;
	// The boxes of the last changes; change number n is at n % remembered. A renderer that has missed more changes than
	// are stored here sends the whole texture.
	std::array<Box, remembered> _changes;
	std::uint32_t _version = 0;
	bool _target = false; // a view draws into it on the graphics card, so `_pixels` is empty
};

#pragma once
#include "engine/core/math.h"

struct Pixel {
	std::uint8_t r = 0, g = 0, b = 0, a = 0;

	static const Pixel ink; // colour of all outlines and shadows
	static Pixel of(const Color& color);
	constexpr bool operator==(const Pixel&) const = default;
	constexpr int sum() const { return r + g + b; }
};
inline constexpr Pixel Pixel::ink{18, 15, 36, 255};

// Mixes two colours, including their opacity. A share of 0 gives `from`, 1 gives `to`.
Pixel mix(Pixel from, Pixel to, double share);

// A picture in memory, row by row. Colours are not premultiplied by their opacity. Reading outside of the image gives
// transparent pixels, and writing there does nothing, so painters need not check the edges.
class Image {
public:
	Image() = default;
	Image(int width, int height, Pixel fill = {})
	    : _width(width), _height(height), _pixels(std::size_t(width) * height, fill) {}

	int width() const { return _width; }
	int height() const { return _height; }
	bool empty() const { return _pixels.empty(); }
	bool inside(int x, int y) const { return x >= 0 && y >= 0 && x < _width && y < _height; }
	Pixel at(int x, int y) const { return inside(x, y) ? _pixels[std::size_t(y) * _width + x] : Pixel{}; }
	void put(int x, int y, Pixel pixel) {
		if (inside(x, y)) _pixels[std::size_t(y) * _width + x] = pixel;
	}
	// Draws a pixel over the existing one, mixed by its opacity.
	void blend(int x, int y, Pixel pixel);
	void fill(int x, int y, int width, int height, Pixel pixel);
	std::span<Pixel> pixels() { return _pixels; }
	std::span<const Pixel> pixels() const { return _pixels; }
	bool operator==(const Image&) const = default;

private:
	int _width = 0, _height = 0;
	std::vector<Pixel> _pixels;
};

// A rectangle of whole pixels.
struct Box {
	int x = 0, y = 0, width = 0, height = 0;

	static Box of(const Rect& rect) {
		return {int(rect.position.x), int(rect.position.y), int(rect.size.x), int(rect.size.y)};
	}
	constexpr bool operator==(const Box&) const = default;
};

Image crop(const Image& from, Box box);
// The smallest box around all pixels with an opacity above `above` (0 to 255).
Box visible_box(const Image& image, int above = 0);
// Draws one image over another. With `wrap`, the part beyond the left or right edge continues at the opposite edge.
void lay(Image& onto, const Image& what, int x, int y, bool wrap = false);

Image mirrored(const Image& from);
Image flipped(const Image& from);
Image enlarged(const Image& from, int times);
// Doubles the size of pixel art and smooths its steps. Used for bosses, so that they are large without looking coarse.
Image scale2x(const Image& from);
// Rotates the image clockwise by degrees, and removes transparent edges.
Image turned(const Image& from, double degrees);

// Removes the black shadow that is painted beside a figure, but keeps the figure's black outline.
void remove_shadow(Image& image);
// Draws an outline of one pixel around everything. The image grows by one pixel at each side.
Image outlined(const Image& from, Pixel color);

struct HueShift {
	double hue = 0;                   // how far hues are moved; 1 is once around the colour circle
	double saturation = 1, value = 1; // factors
	double from = 0, to = 1;          // only hues between these two are changed (0 to 1 around the colour circle)
};
void shift_hue(Image& image, const HueShift& shift);
// Mixes a colour into all pixels, then multiplies them by `light`. With `keep_black`, dark outlines are not changed.
void mix_in(Image& image, Pixel color, double share, double light = 1, bool keep_black = false);
// Replaces colours by their brightness: the darkest pixels get the first tone, the brightest the last.
void recolor(Image& image, std::span<const Pixel> tones);
// Gives all visible pixels the same colour.
void flatten(Image& image, Pixel color);

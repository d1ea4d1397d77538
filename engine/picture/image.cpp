/*
 * Works on images in memory: blends pixels, copies and reshapes images, and changes their colours.
 * Functions that reshape an image read from one and write into a new one, while the colour
 * functions and `remove_shadow` change the image they are given. Several rely on Image giving
 * transparent pixels outside of its edges and ignoring writes there. Computed colours pass through
 * `channel`, which rounds them and keeps them within 0 to 255.
 */
#include "engine/picture/image.h"

namespace {
// The clamp must come before the cast, since casting a double beyond the range of the type is
// undefined.
std::uint8_t channel(double value) { return std::uint8_t(std::clamp(value + 0.5, 0.0, 255.0)); }
constexpr std::array<std::pair<int, int>, 4> neighbours{{{1, 0}, {-1, 0}, {0, 1}, {0, -1}}};

// One flag for each pixel of an image; reading outside of the image gives false.
class Mask {
public:
	Mask(int width, int height) : _width(width), _height(height), _set(std::size_t(width) * height) {}
	bool at(int x, int y) const { return inside(x, y) && _set[std::size_t(y) * _width + x]; }
	bool inside(int x, int y) const { return x >= 0 && y >= 0 && x < _width && y < _height; }
	// Unlike `at`, this does not check the coordinates, so callers must stay inside.
	void set(int x, int y, bool value = true) { _set[std::size_t(y) * _width + x] = value; }
	// Diagonal neighbours do not count.
	bool beside(int x, int y) const {
		return std::ranges::any_of(neighbours, [&](auto step) { return at(x + step.first, y + step.second); });
	}

private:
	int _width, _height;
	std::vector<char> _set;
};
}

Pixel Pixel::of(const Color& color) {
	return {channel(color.r * 255), channel(color.g * 255), channel(color.b * 255), channel(color.a * 255)};
}

// Opacity is mixed like a fourth channel and does not weight the other three.
Pixel mix(Pixel from, Pixel to, double share) {
	auto between = [&](int a, int b) { return channel(a + (b - a) * share); };
	return {between(from.r, to.r), between(from.g, to.g), between(from.b, to.b), between(from.a, to.a)};
}

void Image::blend(int x, int y, Pixel over) {
	if (!inside(x, y) || over.a == 0) return;
	Pixel& under = _pixels[std::size_t(y) * _width + x];
	// The hidden colour of a transparent pixel must not mix in. This case also keeps `whole` above
	// 0 for the division below.
	if (over.a == 255 || under.a == 0) {
		under = over;
		return;
	}
	// `rest` is what still shows of the lower pixel. Opacity 153 over 102 gives top 0.6, rest 0.4
	// * 0.4 = 0.16 and whole 0.76, so the new opacity is 194. The division by `whole` is needed
	// because colours are stored without being multiplied by opacity.
	double top = over.a / 255.0, rest = under.a / 255.0 * (1 - top), whole = top + rest;
	auto both = [&](int a, int b) { return channel((a * top + b * rest) / whole); };
	under = {both(over.r, under.r), both(over.g, under.g), both(over.b, under.b), channel(whole * 255)};
}

// Replaces pixels instead of blending them, so a transparent pixel erases.
void Image::fill(int x, int y, int width, int height, Pixel pixel) {
	for (int j = y; j < y + height; j++) {
		for (int i = x; i < x + width; i++) put(i, j, pixel);
	}
}

// The result has the full size of the box; parts beyond the source become transparent.
Image crop(const Image& from, Box box) {
	Image image(box.width, box.height);
	for (int y = 0; y < box.height; y++) {
		for (int x = 0; x < box.width; x++) image.put(x, y, from.at(box.x + x, box.y + y));
	}
	return image;
}

Box visible_box(const Image& image, int above) {
	// The start values are reversed, so the first visible pixel sets all four. If there is none,
	// `right` stays 0 and the box is empty.
	int left = image.width(), top = image.height(), right = 0, bottom = 0;
	for (int y = 0; y < image.height(); y++) {
		for (int x = 0; x < image.width(); x++) {
			if (image.at(x, y).a <= above) continue;
			left = std::min(left, x), right = std::max(right, x + 1);
			top = std::min(top, y), bottom = std::max(bottom, y + 1);
		}
	}
	return right > left ? Box{left, top, right - left, bottom - top} : Box{};
}

void lay(Image& onto, const Image& what, int left, int top, bool wrap) {
	for (int y = 0; y < what.height(); y++) {
		for (int x = 0; x < what.width(); x++) {
			int to = left + x;
			// In C++ the remainder of a negative number is not positive, so the width is added and
			// the remainder taken again: with a width of 10, -3 becomes 7 and 12 becomes 2.
			if (wrap) to = (to % onto.width() + onto.width()) % onto.width();
			onto.blend(to, top + y, what.at(x, y));
		}
	}
}

Image mirrored(const Image& from) {
	Image image(from.width(), from.height());
	for (int y = 0; y < from.height(); y++) {
		for (int x = 0; x < from.width(); x++) image.put(x, y, from.at(from.width() - 1 - x, y));
	}
	return image;
}

Image flipped(const Image& from) {
	Image image(from.width(), from.height());
	for (int y = 0; y < from.height(); y++) {
		for (int x = 0; x < from.width(); x++) image.put(x, y, from.at(x, from.height() - 1 - y));
	}
	return image;
}

Image enlarged(const Image& from, int times) {
	Image image(from.width() * times, from.height() * times);
	for (int y = 0; y < image.height(); y++) {
		// Division of whole numbers repeats each pixel: with `times` at 3, columns 0 to 2 read
		// column 0.
		for (int x = 0; x < image.width(); x++) image.put(x, y, from.at(x / times, y / times));
	}
	return image;
}

Image scale2x(const Image& from) {
	Image image(from.width() * 2, from.height() * 2);
	for (int y = 0; y < from.height(); y++) {
		for (int x = 0; x < from.width(); x++) {
			// Beyond the image's edge, use the pixel at the edge.
			auto near = [&](int dx, int dy) {
				return from.at(std::clamp(x + dx, 0, from.width() - 1), std::clamp(y + dy, 0, from.height() - 1));
			};
			Pixel own = near(0, 0), up = near(0, -1), right = near(1, 0), left = near(-1, 0), down = near(0, 1);
			// Scale2x: each pixel becomes four small ones, one for each corner. A small pixel usually keeps the colour.
			// If the two neighbours at its corner have the same colour, and the two opposite neighbours have other
			// colours, the small pixel takes the colour of the neighbours at its corner.
			auto corner = [&](Pixel a, Pixel b, Pixel beyond_a, Pixel beyond_b) {
				// Opacity is compared too, so edges against transparent pixels are smoothed as
				// well. Where all four neighbours are equal, the pixel is kept, so single dots
				// survive.
				return a == b && a != beyond_a && b != beyond_b ? a : own;
			};
			image.put(2 * x, 2 * y, corner(left, up, down, right));
			image.put(2 * x + 1, 2 * y, corner(up, right, left, down));
			image.put(2 * x, 2 * y + 1, corner(down, left, right, up));
			image.put(2 * x + 1, 2 * y + 1, corner(right, down, up, left));
		}
	}
	return image;
}

Image turned(const Image& from, double degrees) {
	// Enlarge the image with Scale2x before rotating it, so that slanted edges become smooth.
	constexpr int fine = 8;
	// Three doublings give the factor 8 of `fine`; change both together.
	Image large = scale2x(scale2x(scale2x(from)));
	double angle = degrees * std::numbers::pi / 180, s = std::sin(angle), c = std::cos(angle);
	// The space that the rotated rectangle needs, plus two spare pixels: 16 by 16 at 30 degrees
	// needs 21.9, so 24.
	int width = int(std::ceil(std::abs(from.width() * c) + std::abs(from.height() * s))) + 2;
	int height = int(std::ceil(std::abs(from.width() * s) + std::abs(from.height() * c))) + 2;
	Image image(width, height);
	for (int y = 0; y < height; y++) {
		for (int x = 0; x < width; x++) {
			// Works backwards: the centre of each target pixel is rotated the other way to find
			// its source. Rotating source pixels forwards could leave gaps.
			double dx = x + 0.5 - width / 2.0, dy = y + 0.5 - height / 2.0;
			double u = dx * c + dy * s + from.width() / 2.0, v = dy * c - dx * s + from.height() / 2.0;
			// A plain cast would turn -0.5 into 0 and so repeat edge pixels outside of the image;
			// `floor` gives -1, which reads as transparent.
			Pixel pixel = large.at(int(std::floor(u * fine)), int(std::floor(v * fine)));
			if (pixel.a >= 128) image.put(x, y, pixel);
		}
	}
	return crop(image, visible_box(image));
}

// `body` holds opaque pixels that are not nearly black, and `kept` adds the black ones directly
// beside them. A flood fill then marks as `outside` what it reaches without crossing `kept`. Other
// black pixels stay only if they are enclosed, and pixels with an opacity of 200 or less are
// removed.
void remove_shadow(Image& image) {
	int width = image.width(), height = image.height();
	// `outside` has a border of one pixel, so its coordinates are shifted by one. Along this
	// border the fill gets around a figure that touches the image's edge.
	Mask body(width, height), kept(width, height), outside(width + 2, height + 2);
	auto solid = [&](int x, int y) { return image.at(x, y).a > 200; };
	for (int y = 0; y < height; y++) {
		for (int x = 0; x < width; x++) body.set(x, y, solid(x, y) && image.at(x, y).sum() > 36);
	}
	for (int y = 0; y < height; y++) {
		for (int x = 0; x < width; x++) kept.set(x, y, body.at(x, y) || (solid(x, y) && body.beside(x, y)));
	}
	// Only black pixels at the outside can be shadow. So find the pixels that can be reached from the image's edge.
	std::vector<std::pair<int, int>> open{{-1, -1}};
	outside.set(0, 0);
	while (!open.empty()) {
		auto [x, y] = open.back();
		open.pop_back();
		for (auto [dx, dy] : neighbours) {
			int i = x + dx, j = y + dy;
			if (!outside.inside(i + 1, j + 1) || outside.at(i + 1, j + 1) || kept.at(i, j)) continue;
			// Marked before it is added to `open`, so no pixel is added twice.
			outside.set(i + 1, j + 1);
			open.emplace_back(i, j);
		}
	}
	for (int y = 0; y < height; y++) {
		for (int x = 0; x < width; x++) {
			bool stays = kept.at(x, y) || (solid(x, y) && !outside.at(x + 1, y + 1));
			if (!stays) {
				image.put(x, y, {});
			} else if (!body.at(x, y)) {
				// Ink has a sum of 69, which is above 36, so a second call would count these
				// pixels as body and change nothing.
				image.put(x, y, Pixel::ink);
			}
		}
	}
}

Image outlined(const Image& from, Pixel color) {
	Image image(from.width() + 2, from.height() + 2);
	for (int y = 0; y < image.height(); y++) {
		for (int x = 0; x < image.width(); x++) {
			Pixel own = from.at(x - 1, y - 1);
			// Looks only at `from`, so new outline pixels do not cause further ones.
			bool edge = own.a == 0 && std::ranges::any_of(neighbours, [&](auto step) {
				            return from.at(x - 1 + step.first, y - 1 + step.second).a > 0;
			            });
			image.put(x, y, edge ? color : own);
		}
	}
	return image;
}

void shift_hue(Image& image, const HueShift& shift) {
	for (Pixel& pixel : image.pixels()) {
		double r = pixel.r / 255.0, g = pixel.g / 255.0, b = pixel.b / 255.0;
		double high = std::max({r, g, b}), span = high - std::min({r, g, b});
		if (span <= 0.04) continue; // greys have no hue
		// Counted in sixths of the circle: red is 0, green 2, blue 4. For (255, 0, 51) this gives
		// -0.2, which becomes 5.8 and then 0.967.
		double hue = high == r ? (g - b) / span : high == g ? (b - r) / span + 2 : (r - g) / span + 4;
		hue = (hue < 0 ? hue + 6 : hue) / 6;
		// A range whose `from` is above its `to` runs across red: 0.9 to 0.1 includes 0.95 and
		// 0.05.
		bool chosen =
		    shift.from <= shift.to ? hue >= shift.from && hue <= shift.to : hue >= shift.from || hue <= shift.to;
		if (!chosen) continue;
		// Subtracting `floor` also works for negative sums: 0.1 - 0.25 becomes 0.85.
		hue = (hue + shift.hue - std::floor(hue + shift.hue)) * 6;
		double saturation = std::clamp(span / high * shift.saturation, 0.0, 1.0);
		double value = std::clamp(high * shift.value, 0.0, 1.0);
		// The strength of one colour channel for a hue (0 to 6 around the colour circle): highest near the channel's
		// own hue, lowest on the opposite side.
		auto light = [&](double at) {
			// A channel is full up to a distance of 1 and lowest from 2 on. At hue 1, red and
			// green are full and blue is lowest, which is yellow.
			double distance = std::abs(hue - at);
			distance = std::min(distance, 6 - distance);
			return channel(255 * value * (1 - saturation * std::clamp(distance - 1, 0.0, 1.0)));
		};
		pixel = {light(0), light(2), light(4), pixel.a};
	}
}

void mix_in(Image& image, Pixel color, double share, double light, bool keep_black) {
	for (Pixel& pixel : image.pixels()) {
		// The limit lies above the ink colour's sum of 69, so ink outlines stay as they are.
		if (keep_black && pixel.sum() <= 110) continue;
		pixel = mix(pixel, {color.r, color.g, color.b, pixel.a}, share);
		pixel = {channel(pixel.r * light), channel(pixel.g * light), channel(pixel.b * light), pixel.a};
	}
}

void recolor(Image& image, std::span<const Pixel> tones) {
	auto brightness = [](Pixel p) { return p.r * 0.3 + p.g * 0.59 + p.b * 0.11; };
	std::vector<double> all;
	for (Pixel pixel : image.pixels()) {
		if (pixel.a > 0) all.push_back(brightness(pixel));
	}
	if (all.empty() || tones.empty()) return;
	std::ranges::sort(all);
	// Ignore the few darkest and brightest pixels.
	double low = all[all.size() * 3 / 100], high = all[all.size() * 98 / 100];
	for (Pixel& pixel : image.pixels()) {
		if (pixel.a == 0) continue;
		// If all pixels are equally bright, the tiny divisor prevents a division by 0, and they
		// get the first tone.
		double place = (brightness(pixel) - low) / std::max(1e-6, high - low);
		// The limit of 0.9999 keeps the index in range: with 7 tones, the highest is 6.
		Pixel tone = tones[std::size_t(std::clamp(place, 0.0, 0.9999) * double(tones.size()))];
		pixel = {tone.r, tone.g, tone.b, pixel.a};
	}
}

// Opacity is kept, so soft edges stay soft.
void flatten(Image& image, Pixel color) {
	for (Pixel& pixel : image.pixels()) {
		if (pixel.a > 0) pixel = {color.r, color.g, color.b, pixel.a};
	}
}

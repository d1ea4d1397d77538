/*
 * Paints frames, buttons, bars and portrait backings from back to front. Each later step replaces
 * the pixels beneath it, transparency included, so the order of the steps decides what stays
 * visible. The frame, button and bar also set the widths of the strips that are not stretched, and
 * these must match the sizes of the details painted.
 */
#include "engine/picture/frames.h"

DEFINE_FIELDS(FramePicture::Band)
DEFINE_FIELDS(FramePicture)
DEFINE_FIELDS(ButtonPicture)
DEFINE_FIELDS(BarPicture, field_range("rows", 1, 64))
DEFINE_FIELDS(BackingPicture, field_range("width", 1, 1024), field_range("height", 1, 1024))

namespace {
constexpr Pixel clear;

// Ignores the colour's own opacity: a value of 0.38 gives 97 of 255.
Pixel with_opacity(Pixel pixel, double opacity) {
	return mix({pixel.r, pixel.g, pixel.b, 0}, {pixel.r, pixel.g, pixel.b, 255}, opacity);
}
}

Painting FramePicture::draw(Workshop&) const {
	// Corners are not stretched, so make them large enough for all details. Between them lie two pixels, which are
	// stretched.
	int corner = !angles.empty() ? 6 : gleam ? 5 : 3;
	// The whole band must lie in the unstretched upper strip, below as many as two border rows: 17
	// rows need 19.
	int above = band ? std::max(corner, band->rows + 2) : corner;
	int width = 2 * corner + 2, height = above + corner + 2, line = int(rings.size());
	// Beneath the frame, rings and shadow share the same rows, so the larger of the two counts.
	// `put` and `box` add `line`, so (0, 0) is the frame's own corner and rings have negative
	// coordinates.
	Image image(width + 2 * line, height + std::max(shadow, line) + line);
	Pixel outline = outlined ? Pixel::of(ink) : clear;
	auto put = [&](int x, int y, Pixel pixel) { image.put(line + x, line + y, pixel); };
	// `right` and `bottom` lie just outside of the box, while Image::fill takes a width and a
	// height.
	auto box = [&](int left, int top, int right, int bottom, Pixel pixel) {
		image.fill(line + left, line + top, right - left, bottom - top, pixel);
	};

	// Goes inwards from the outermost ring, because each box also covers the space inside it.
	for (int ring = line; ring >= 1; ring--) {
		box(-ring, -ring, width + ring, height + ring, Pixel::of(rings[ring - 1]));
		if (ring > 1) { // round corners
			for (int x : {-ring, width + ring - 1}) {
				for (int y : {-ring, height + ring - 1}) put(x, y, clear);
			}
		}
	}
	if (shadow > 0) box(1, height, width - 1, height + shadow, with_opacity(Pixel::of(ink), shadow_opacity));

	box(0, 0, width, height, outline);
	int edge = 1;
	if (light && dark) {
		Pixel lit = Pixel::of(*light), shaded = Pixel::of(*dark);
		// The lit box leaves one shaded column at the right and one shaded row below. The inside
		// then leaves one lit column and row at the left and top.
		box(1, 1, width - 1, height - 1, shaded);
		box(1, 1, width - 2, height - 2, lit);
		edge = 2;
	}
	// Without a fill, the transparent pixels cut a hole into what was painted before.
	Pixel inside = fill ? with_opacity(Pixel::of(*fill), opacity) : clear;
	box(edge, edge, width - edge, height - edge, inside);
	if (band) box(edge, edge, width - edge, edge + band->rows, Pixel::of(band->color));
	if (top) box(edge, edge, width - edge, edge + 1, with_opacity(Pixel::of(*top), opacity));
	if (bottom) box(edge, height - edge - 1, width - edge, height - edge, with_opacity(Pixel::of(*bottom), opacity));
	if (fill) {
		// Round the corners: remove the corner pixel, and draw outline and border one step further inside.
		for (int x : {0, width - 1}) {
			for (int y : {0, height - 1}) {
				int in_x = x == 0 ? 1 : -1, in_y = y == 0 ? 1 : -1;
				put(x, y, clear);
				if (!light) continue;
				put(x + in_x, y + in_y, outline);
				put(x + 2 * in_x, y + 2 * in_y, Pixel::of(x == 0 && y == 0 ? *light : *dark));
			}
		}
	}
	if (gleam) {
		// Both strokes end at pixel 4, so they fit into a corner of 5.
		box(2, 1, 5, 2, Pixel::of(*gleam));
		box(1, 2, 2, 5, Pixel::of(*gleam));
	}
	if (angles.size() == 3) {
		Pixel shade = Pixel::of(angles[0]), metal = Pixel::of(angles[1]), shine = Pixel::of(angles[2]);
		for (int i = 0; i < 6; i++) {
			for (int j = 0; j <= i; j++) {
				// The colour depends on the distance to the nearer edge: outline, metal, shade. The pixels
				// where the two metal edges meet get the light tone.
				Pixel pixel = j == 0 ? outline : j == 1 ? metal : shade;
				if (i == 0) pixel = clear;
				if ((i == 2 && j > 0)) pixel = shine;
				if (j > 2 || (j == 2 && i == 5)) continue;
				// Each pixel is also swapped across the diagonal and repeated in all four corners:
				// i = 4, j = 1 paints metal at (4, 1) and (1, 4).
				for (auto [x, y] : {std::pair(i, j), {j, i}}) {
					for (int right : {x, width - 1 - x}) {
						for (int low : {y, height - 1 - y}) put(right, low, pixel);
					}
				}
			}
		}
	}

	Painting painting(std::move(image));
	painting.box = {line, line, width, height};
	painting.left = painting.right = corner + line;
	painting.top = above + line;
	// Leaves two rows to stretch. With the default shadow and no band or rings, 10 - 0 - 3 - 2
	// gives 5: three rows of corner and two of shadow.
	painting.bottom = painting.image.height() - line - above - 2;
	return painting;
}

Painting ButtonPicture::draw(Workshop&) const {
	constexpr int width = 8, height = 9;
	// Both states end at row 8. Released, the rows are ink, light, four of face, lip, deep, ink
	// and two of shadow. Pressed, row 0 is empty and the shadow is gone.
	int sunk = pressed ? 1 : 0, lip_rows = pressed ? 1 : 2;
	Image image(width, height + (pressed ? 0 : 2));
	image.fill(0, sunk, width, height - sunk, Pixel::ink);
	image.fill(1, 1 + sunk, width - 2, height - 2 - sunk, Pixel::of(face));
	image.fill(1, 1 + sunk, width - 2, 1, Pixel::of(pressed ? lip : light));
	image.fill(1, height - 1 - lip_rows, width - 2, lip_rows, Pixel::of(lip));
	image.fill(1, height - 2, width - 2, 1, Pixel::of(deep));
	for (int x : {0, width - 1}) {
		for (int y : {sunk, height - 1}) image.put(x, y, clear);
	}
	for (int x : {1, width - 2}) {
		for (int y : {1 + sunk, height - 2}) image.put(x, y, Pixel::ink);
	}
	if (!pressed) image.fill(1, height, width - 2, 2, with_opacity(Pixel::ink, 0.35));

	Painting painting(std::move(image));
	painting.box = {0, 0, width, height};
	painting.left = painting.right = 3;
	painting.top = 3;
	painting.bottom = painting.image.height() - 5;
	return painting;
}

Painting BarPicture::draw(Workshop&) const {
	// Both columns are alike and the side strips stay 0, so the bar can be stretched to any width.
	Image image(2, rows, Pixel::of(color));
	image.fill(0, 0, 2, light_rows, Pixel::of(light));
	image.fill(0, rows - dark_rows, 2, dark_rows, mix(Pixel::of(color), Pixel::ink, 0.3));
	Painting painting(std::move(image));
	painting.top = light_rows;
	painting.bottom = dark_rows;
	return painting;
}

Painting BackingPicture::draw(Workshop&) const {
	Image image(width, height);
	for (int y = 0; y < height; y++) {
		for (int x = 0; x < width; x++) {
			// Distances are relative to the size, so the rings become ellipses in pictures that
			// are not square. At 30 by 26, pixel (0, 0) has a distance of 0.50 and a share of
			// 0.75.
			double distance = std::hypot((x - width * 0.38) / width, (y - height * 0.33) / height);
			double share = distance < 0.26 ? 0 : distance < 0.49 ? 0.4 : distance < 0.72 ? 0.75 : 1;
			image.put(x, y, mix(Pixel::of(center), Pixel::of(edge), share));
		}
	}
	return image;
}

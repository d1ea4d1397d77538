/*
 * Builds pictures from tiles, other recipes, rows of characters, polygons and a curved sweep.
 * Tiles and finished pictures come through the Workshop; the other recipes need only their own
 * fields. Recipes that contain others name them in ingredients() and skip unset ones, as draw()
 * does. Some results are cropped to their visible part, so layers that must line up need a fixed
 * size.
 */
#include "engine/picture/tiles.h"
#include "engine/picture/brush.h"

DEFINE_FIELDS(TilePicture)
DEFINE_FIELDS(SignPicture)
DEFINE_FIELDS(StackPicture::Layer)
DEFINE_FIELDS(StackPicture)
DEFINE_FIELDS(DrawnPicture)
DEFINE_FIELDS(ShapesPicture::Shape)
DEFINE_FIELDS(ShapesPicture)
DEFINE_FIELDS(SlashPicture)
DEFINE_FIELDS(AnimationPicture)

namespace {
// Removes all black pixels that are connected to the image's edge: these are background, not outline.
void cut_black_ground(Image& image) {
	// Spreads from every edge pixel with its own stack instead of recursion.
	std::vector<std::pair<int, int>> open;
	for (int x = 0; x < image.width(); x++) open.insert(open.end(), {{x, 0}, {x, image.height() - 1}});
	for (int y = 0; y < image.height(); y++) open.insert(open.end(), {{0, y}, {image.width() - 1, y}});
	while (!open.empty()) {
		auto [x, y] = open.back();
		open.pop_back();
		Pixel pixel = image.at(x, y);
		// Clearing a pixel also marks it as done, so the loop ends. Dark pixels enclosed by
		// brighter ones are never reached and stay. Neighbours may lie outside, so at() has to
		// give a transparent pixel there.
		if (pixel.a == 0 || pixel.sum() > 60) continue;
		image.put(x, y, {});
		open.insert(open.end(), {{x + 1, y}, {x - 1, y}, {x, y + 1}, {x, y - 1}});
	}
}
}

Painting TilePicture::draw(Workshop& workshop) const {
	Image image = workshop.tile(*this, sheet, Box::of(place), hash);
	if (black_ground) cut_black_ground(image);
	if (!untouched && !black_ground) remove_shadow(image);
	// Without a size only the visible part counts, and `offset` has no effect.
	if (!size) return crop(image, visible_box(image));
	Image whole(int(size->x), int(size->y));
	lay(whole, image, int(offset.x), int(offset.y));
	return whole;
}

Painting SignPicture::draw(Workshop& workshop) const {
	Image tile = workshop.tile(*this, sheet, Box::of(place), hash);
	Tones tones = tones_of(lights);
	// Any number of lights other than three leaves the tile as it is.
	if (tones.size() != 3) return tile;
	auto lit = [&](int x, int y) {
		Pixel pixel = tile.at(x, y);
		return pixel.a > 128 && std::max({pixel.r, pixel.g, pixel.b}) > 90;
	};
	// One more column and row, for the shadow of symbol pixels at the right and bottom edges.
	Image image(tile.width() + 1, tile.height() + 1);
	for (int y = 0; y < image.height(); y++) {
		for (int x = 0; x < image.width(); x++) {
			if (lit(x, y)) {
				bool edge = !lit(x, y - 1) || !lit(x - 1, y);
				// Upper and left edges get the light tone, the inside the middle one, and pixels
				// with nothing lit below them the dark one. A stroke one pixel high is all light.
				image.put(x, y, tones[edge ? 2 : lit(x, y + 1) ? 1 : 0]);
			} else if (lit(x - 1, y - 1)) {
				// Reached only where the symbol itself is not lit, so the shadow never covers it.
				image.put(x, y, Pixel::ink);
			}
		}
	}
	return crop(image, visible_box(image));
}

std::vector<const PictureRecipe*> StackPicture::ingredients() const {
	std::vector<const PictureRecipe*> all;
	for (const Layer& layer : layers) {
		if (layer.picture) all.push_back(layer.picture.get());
	}
	return all;
}

Painting StackPicture::draw(Workshop& workshop) const {
	Image image;
	if (size) image = Image(int(size->x), int(size->y));
	for (const Layer& layer : layers) {
		if (!layer.picture) continue;
		const Painting& painting = workshop.painted(*layer.picture);
		// Takes the size of the first set layer's box, not of its image, so rows outside the box
		// do not enlarge the stack.
		if (image.empty()) image = Image(painting.box.width, painting.box.height);
		// Subtracting the box's origin puts the box, not the image's corner, at `at`. A sky with
		// 100 additional rows is laid at row -100.
		lay(image, painting.image, int(layer.at.x) - painting.box.x, int(layer.at.y) - painting.box.y, strip);
	}
	return image;
}

Painting DrawnPicture::draw(Workshop&) const {
	std::size_t width = 0;
	for (const std::string& row : rows) width = std::max(width, row.size());
	Image image(int(width), int(rows.size()));
	for (int y = 0; y < image.height(); y++) {
		for (int x = 0; x < int(rows[y].size()); x++) {
			// Characters without a colour stay transparent, as does the space after rows shorter
			// than the longest.
			auto color = colors.find(Id(std::string_view(rows[y]).substr(x, 1)));
			if (color != colors.end()) image.put(x, y, Pixel::of(color->second));
		}
	}
	return image;
}

Painting ShapesPicture::draw(Workshop&) const {
	// Starting at 1 keeps the image from being empty without shapes. Only the right and bottom are
	// measured, so parts at negative coordinates are lost.
	double right = 1, bottom = 1;
	for (const Shape& shape : shapes) {
		for (Vec2 point : shape.points) right = std::max(right, point.x), bottom = std::max(bottom, point.y);
	}
	Image image(int(std::ceil(right)), int(std::ceil(bottom)));
	for (const Shape& shape : shapes) {
		for (int y = 0; y < image.height(); y++) {
			for (int x = 0; x < image.width(); x++) {
				// The pixel is inside the polygon if a line from the pixel to the right crosses the polygon's edge an
				// odd number of times.
				Vec2 p{x + 0.5, y + 0.5};
				bool inside = false;
				for (std::size_t i = 0; i < shape.points.size(); i++) {
					Vec2 a = shape.points[i], b = shape.points[(i + 1) % shape.points.size()];
					// The first test skips level edges, so the division is never by zero, and
					// counts a corner shared by two edges correctly. From (0, 0) to (4, 4), the
					// row at 1.5 is crossed at x = 1.5.
					if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (p.y - a.y) / (b.y - a.y) * (b.x - a.x))
						inside = !inside;
				}
				if (inside) image.put(x, y, Pixel::of(shape.color));
			}
		}
	}
	return crop(image, visible_box(image));
}

Painting SlashPicture::draw(Workshop&) const {
	int reach = int(std::ceil(radius)) + 1;
	Image image(2 * reach, 2 * reach);
	for (int y = 0; y < image.height(); y++) {
		for (int x = 0; x < image.width(); x++) {
			double dx = x - reach, dy = (y - reach) / flatness, distance = std::hypot(dx, dy);
			// The share of the sweep: from -84 to 40 degrees, -22 gives 0.5. atan2() answers
			// within -180 to 180, so both ends must lie in that range.
			double along = (std::atan2(dy, dx) * 180 / std::numbers::pi - from) / (to - from);
			if (along <= 0 || along >= 1 || distance >= radius) continue;
			// The blade is thin at both ends. The power of 0.7 moves the thickest place forward,
			// to about 0.37 of the sweep.
			double thick = thickness * std::pow(std::sin(std::pow(along, 0.7) * std::numbers::pi), 0.8);
			if (distance <= radius - thick) continue;
			// Runs from 0 at the cutting edge to 3 at the inner side. The first 22 percent are one
			// colour further in, which dulls the tail.
			double depth = (radius - distance) / std::max(thick, 0.01) * 3 + (along < 0.22);
			image.put(x, y, Pixel::of(colors[std::min(std::size_t(depth), colors.size() - 1)]));
		}
	}
	return image;
}

std::vector<const PictureRecipe*> AnimationPicture::ingredients() const {
	std::vector<const PictureRecipe*> all;
	for (const Res<PictureRecipe>& frame : frames) {
		if (frame) all.push_back(frame.get());
	}
	return all;
}

Painting AnimationPicture::draw(Workshop& workshop) const {
	// The painting is just the first frame; the others are only reported by ingredients(). A
	// missing first frame gives an empty painting, even if later ones are set.
	return frames.empty() || !frames[0] ? Painting() : workshop.painted(*frames[0]);
}

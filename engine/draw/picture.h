#pragma once
#include "engine/draw/texture.h"

class PictureAtlas;
class Resources;
struct PictureInfo;

// A region of a texture that can be drawn. All lengths are in picture pixels, except size(), which is in design pixels.
// A picture pixel covers `pixel` × `pixel` design pixels.
class Picture : public Resource {
public:
	Res<Texture> texture;
	Rect region; // the picture's pixels on the texture
	// Size of the whole picture, and the region's place in it. The texture does not store transparent edges.
	Vec2 whole, offset;
	// The widths of the four strips at the region's edges, for a nine-part frame. They stay the same when the frame is
	// stretched.
	double left = 0, top = 0, right = 0, bottom = 0;
	double pixel = 2;
	// The frames of an animation; this picture itself shows the first of them.
	std::vector<Res<Picture>> frames;
	double frames_per_second = 0;

	Picture() = default;
	// A whole texture as a picture.
	explicit Picture(Res<Texture> texture, double pixel = 1);
	Picture(const PictureInfo& info, Res<Texture> page);

	Vec2 size() const { return whole * pixel; }
	bool nine_part() const { return left + top + right + bottom > 0; }
	// Returns a part of this picture as a new picture. The rectangle is in picture pixels.
	Res<Picture> part(const Rect& pixels) const;
	void become_part(const Picture& of, const Rect& pixels);
	// The smallest box around all pixels whose opacity is greater than `above` (0 to 1), in picture pixels.
	Rect visible_box(double above = 0) const;

	// Whether a part (in pixels of the texture) is opaque everywhere; false when unsure. The result is cached, so use
	// this only for textures that do not change.
	bool is_solid(const Rect& part) const;

	FIELDS(Picture, Resource, texture, region, whole, offset, left, top, right, bottom, pixel, frames,
	       frames_per_second)

private:
	struct Rows {
		double first, end;
	};
	Rows find_solid_rows() const;
	mutable std::optional<Rows> _solid_rows; // the largest group of adjacent rows without transparent pixels
};

// A part of another picture, for use in data files.
class PicturePart : public Picture {
public:
	Res<Picture> source;
	Rect place; // the part to show, in picture pixels of `source`

	void loaded() override;
	FIELDS(PicturePart, Picture, source, place)
};

// Adds finished pictures under the names of their recipes, so that everything in data/ can refer to them.
void add_pictures(Resources& resources, PictureAtlas atlas);
// Adds the game's own pictures. If their file is missing, logs an error and returns false.
bool add_pictures(Resources& resources);

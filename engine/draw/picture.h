#pragma once
#include "engine/draw/texture.h"

class PictureAtlas;
class Resources;
struct PictureInfo;

// A region of a texture, with what there is to know about drawing it. Its own measures are picture pixels, of which
// each covers `pixel` × `pixel` design pixels; whoever draws uses size(), in design pixels.
class Picture : public Resource {
public:
	Res<Texture> texture;
	Rect region;        // its pixels on the texture
	Vec2 whole, offset; // the whole picture, and where the region lies in it: clear edges are not stored
	// Strips of a nine-part frame that keep their width when it is stretched, from the edges of the region.
	double left = 0, top = 0, right = 0, bottom = 0;
	double pixel = 2;
	// An animation; this picture shows the first of them.
	std::vector<Res<Picture>> frames;
	double frames_per_second = 0;

	Picture() = default;
	// A texture as it is, pixel by pixel.
	explicit Picture(Res<Texture> texture, double pixel = 1);
	Picture(const PictureInfo& info, Res<Texture> page);

	Vec2 size() const { return whole * pixel; }
	bool nine_part() const { return left + top + right + bottom > 0; }
	// A part of a picture is a picture too; the rectangle is in picture pixels.
	Res<Picture> part(const Rect& pixels) const;
	void become_part(const Picture& of, const Rect& pixels);
	// The box of all pixels above an opacity (0 to 1), in picture pixels.
	Rect visible_box(double above = 0) const;

	// Has a part of it, in pixels of the texture, none that anything could be seen through? It remembers what it has
	// found out, so this is for textures that don't change.
	bool is_solid(const Rect& part) const;

	FIELDS(Picture, Resource, texture, region, whole, offset, left, top, right, bottom, pixel, frames,
	       frames_per_second)

private:
	struct Rows {
		double first, end;
	};
	Rows find_solid_rows() const;
	mutable std::optional<Rows> _solid_rows; // the most that follow one another
};

// A part of another picture, for data/.
class PicturePart : public Picture {
public:
	Res<Picture> source;
	Rect place; // in the other's pixels

	void loaded() override;
	FIELDS(PicturePart, Picture, source, place)
};

// Finished pictures under the names of their recipes, for everything in data/ that refers to one.
void add_pictures(Resources& resources, PictureAtlas atlas);
// The game's own. Answers false, after a word in the log, when they are missing.
bool add_pictures(Resources& resources);

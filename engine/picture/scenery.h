#pragma once
#include "engine/picture/recipe.h"

// Recipes for the layers of scenery. All strips of a scene are as high as the scene, so they fit when they are drawn at
// the same place. They repeat sideways. `colors` run from dark to light.
class SceneryRecipe : public PictureRecipe {
public:
	int width = 480, height = 390;
	int seed = 1;
	std::vector<Color> colors;
	bool strip = true; // can be repeated sideways: the right edge fits the left edge

	bool repeats() const override { return strip; }
	FIELDS(SceneryRecipe, PictureRecipe, width, height, seed, colors, strip)
};

// Flat bands from the top of the sky to the horizon.
class SkyPicture : public SceneryRecipe {
public:
	int bands = 24;
	double horizon = 202;
	int above = 0; // additional rows above the scene, for tall screens

	FIELDS(SkyPicture, SceneryRecipe, bands, horizon, above)

private:
	Painting draw(Workshop&) const override;
};

class StarsPicture : public SceneryRecipe {
public:
	int count = 40;
	int above = 0;

	FIELDS(StarsPicture, SceneryRecipe, count, above)

private:
	Painting draw(Workshop&) const override;
};

// Rings of light around a bright disc: a low sun, or a fire's light on the ground. `rings` are listed from the
// outermost to the disc.
class GlowPicture : public PictureRecipe {
public:
	struct Ring {
		double radius = 10;
		Color color;
		STRUCT_FIELDS(Ring, radius, color)
	};
	std::vector<Ring> rings;
	double flatness = 1; // height divided by width

	FIELDS(GlowPicture, PictureRecipe, rings, flatness)

private:
	Painting draw(Workshop&) const override;
};

class CloudsPicture : public SceneryRecipe {
public:
	struct Cloud {
		double x = 0, base = 100, size = 10;
		int seed = 1;
		STRUCT_FIELDS(Cloud, x, base, size, seed)
	};
	std::vector<Cloud> clouds;

	FIELDS(CloudsPicture, SceneryRecipe, clouds)

private:
	Painting draw(Workshop&) const override;
};

// Peaks with a lit left and a dark right face. Colours: dark face, lit face, rim.
class MountainsPicture : public SceneryRecipe {
public:
	struct Peak {
		double x = 0, y = 100, slope = 0.9;
		STRUCT_FIELDS(Peak, x, y, slope)
	};
	std::vector<Peak> peaks;
	double base = 210;
	std::vector<Color> snow; // dark and lit colour of the snow; empty: no snow

	FIELDS(MountainsPicture, SceneryRecipe, peaks, base, snow)

private:
	Painting draw(Workshop&) const override;
};

// A wave that fits `times` times into the strip's width. The upper edge of a hill is the sum of several waves.
struct RollingLine {
	double height = 3, times = 3, phase = 0;
	STRUCT_FIELDS(RollingLine, height, times, phase)
};

// A hill with coloured bands that follow its upper edge. Colours are listed from the edge downwards.
class HillPicture : public SceneryRecipe {
public:
	double top = 170, base = 210;
	std::vector<RollingLine> waves;
	std::vector<double> bands; // depths at which the next colour begins

	FIELDS(HillPicture, SceneryRecipe, top, base, waves, bands)

private:
	Painting draw(Workshop&) const override;
};

// The edge of a wood: a row of tree crowns above a dark body.
class WoodPicture : public SceneryRecipe {
public:
	double top = 180, depth = 26; // depth: how far the dark body reaches down
	double smallest = 3, largest = 5, unevenness = 3;

	FIELDS(WoodPicture, SceneryRecipe, top, depth, smallest, largest, unevenness)

private:
	Painting draw(Workshop&) const override;
};

// One tree with its roots at the bottom edge. `colors` are those of the leaves.
class TreePicture : public SceneryRecipe {
public:
	std::vector<Color> bark;
	double crown = 0.62; // share of the height that the crown takes

	TreePicture() { strip = false; }
	FIELDS(TreePicture, SceneryRecipe, bark, crown)

private:
	Painting draw(Workshop&) const override;
};

// A far meadow, a road, and the near meadow that darkens downwards, with tufts, pebbles and flowers.
class GroundPicture : public SceneryRecipe {
public:
	double far_edge = 200, road = 211, near_edge = 236;
	double dark_at = 390; // the row at which the meadow has become dark
	std::vector<Color> road_colors, flowers;

	FIELDS(GroundPicture, SceneryRecipe, far_edge, road, near_edge, dark_at, road_colors, flowers)

private:
	Painting draw(Workshop&) const override;
};

// Dark leaves close to the eye, in clumps.
class LeavesPicture : public SceneryRecipe {
public:
	struct Clump {
		double x = 0, y = 280, width = 46, height = 26;
		int balls = 15;
		STRUCT_FIELDS(Clump, x, y, width, height, balls)
	};
	std::vector<Clump> clumps;

	FIELDS(LeavesPicture, SceneryRecipe, clumps)

private:
	Painting draw(Workshop&) const override;
};

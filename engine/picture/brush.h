#pragma once
#include "engine/picture/image.h"
#include "engine/system/random.h"

// Tools for painting pictures. Scenery consists of strips that repeat sideways: a shape that is cut off at the right
// edge continues at the left. The same seed always gives the same picture.

// Smooth noise from 0 to 1 with spots of about the given size, repeating after `width`.
class Noise {
public:
	Noise(int width, int height, double spot_width, double spot_height, std::uint32_t seed);
	double at(double x, double y) const;

private:
	int _columns, _rows;
	double _cell_width, _cell_height;
	std::vector<double> _values;
};
// One row of smooth noise: a value for each column.
std::vector<double> noise_line(int width, double spot, std::uint32_t seed);

// The tones of a colour, from dark to light. tone() limits the index to the first and the last tone, and rounds it
// down.
using Tones = std::vector<Pixel>;
Tones tones_of(const std::vector<Color>& colors);
Pixel tone(const Tones& tones, double index);
// Returns `steps` tones that lead evenly from the first tone to the last.
Tones stretched(const Tones& tones, int steps);

// Clouds, crowns and bushes are overlapping balls, each shaded in flat tones by its angle to the light at the upper
// left.
struct Ball {
	double x, y, radius;
};
struct BallLook {
	Tones tones;
	std::vector<double> steps; // for each tone except the first: the brightness at which it begins
	double roughness = 0.12;   // how uneven the balls' edges and shading are
	double floor = 1e9;        // rows with a greater y are not painted
	std::uint32_t seed = 0;
};
void paint_balls(Image& image, std::span<const Ball> balls, const BallLook& look);

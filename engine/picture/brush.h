#pragma once
#include "engine/picture/image.h"
#include "engine/system/random.h"

// Tools for all painters of pictures. Scenery is made of strips that repeat: what leaves at the right comes in at the
// left. The same seed always gives the same picture.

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
// Smooth noise along a line, one value for each column.
std::vector<double> noise_line(int width, double spot, std::uint32_t seed);

// Tones run from dark to light. An index beyond the ends takes the last one.
using Tones = std::vector<Pixel>;
Tones tones_of(const std::vector<Color>& colors);
Pixel tone(const Tones& tones, double index);
// As many flat steps as asked for, from the first tone to the last.
Tones stretched(const Tones& tones, int steps);

// Clouds, crowns and bushes are overlapping balls, each shaded in flat tones by its angle to the light at the upper
// left.
struct Ball {
	double x, y, radius;
};
struct BallLook {
	Tones tones;
	std::vector<double> steps; // for each tone after the first, the light at which it begins
	double roughness = 0.12;   // how uneven edge and shading are
	double floor = 1e9;        // y below which nothing is painted
	std::uint32_t seed = 0;
};
void paint_balls(Image& image, std::span<const Ball> balls, const BallLook& look);

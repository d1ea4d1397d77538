#include "engine/picture/brush.h"

namespace {
double smooth(double x) { return x * x * (3 - 2 * x); }
}

Noise::Noise(int width, int height, double spot_width, double spot_height, std::uint32_t seed)
    : _columns(std::max(1, int(std::lround(width / spot_width)))), _rows(int(height / spot_height) + 3),
      _cell_width(double(width) / _columns), _cell_height(spot_height), _values(std::size_t(_columns) * _rows) {
	Random dice(seed);
	for (double& value : _values) value = dice.real();
}

double Noise::at(double x, double y) const {
	x /= _cell_width, y /= _cell_height;
	double left = std::floor(x), top = std::floor(y), u = smooth(x - left), v = smooth(y - top);
	int column = ((int(left) % _columns) + _columns) % _columns, next = (column + 1) % _columns;
	const double* row = &_values[std::size_t(std::clamp(int(top), 0, _rows - 1)) * _columns];
	const double* below = &_values[std::size_t(std::clamp(int(top) + 1, 0, _rows - 1)) * _columns];
	return std::lerp(std::lerp(row[column], row[next], u), std::lerp(below[column], below[next], u), v);
}

std::vector<double> noise_line(int width, double spot, std::uint32_t seed) {
	Noise noise(width, 1, spot, 1, seed);
	std::vector<double> line(width);
	for (int x = 0; x < width; x++) line[x] = noise.at(x, 0);
	return line;
}

Tones tones_of(const std::vector<Color>& colors) {
	Tones tones;
	for (const Color& color : colors) tones.push_back(Pixel::of(color));
	return tones;
}

Pixel tone(const Tones& tones, double index) {
	return tones.empty() ? Pixel{} : tones[std::size_t(std::clamp(index, 0.0, double(tones.size() - 1)))];
}

Tones stretched(const Tones& tones, int steps) {
	Tones all;
	for (int i = 0; i < steps && !tones.empty(); i++) {
		double place = steps > 1 ? double(i) / (steps - 1) * double(tones.size() - 1) : 0;
		all.push_back(mix(tone(tones, place), tone(tones, place + 1), place - std::floor(place)));
	}
	return all;
}

void paint_balls(Image& image, std::span<const Ball> balls, const BallLook& look) {
	Noise noise(image.width(), image.height(), 2, 2, look.seed + 7);
	for (const Ball& ball : balls) {
		int reach = int(ball.radius) + 3;
		for (int y = std::max(0, int(ball.y) - reach);
		     y <= std::min<double>({ball.y + reach, look.floor, image.height() - 1.0}); y++) {
			for (int x = int(std::floor(ball.x)) - reach; x <= ball.x + reach; x++) {
				double u = (x - ball.x) / ball.radius, v = (y - ball.y) / ball.radius, far = u * u + v * v;
				double ragged = (noise.at(x, y) - 0.5) * look.roughness;
				if (far >= 1 + ragged * 3) continue;
				double light = -0.55 * u - 0.72 * v + 0.42 * std::sqrt(std::max(0.0, 1 - far)) + ragged * 4;
				auto step = std::ranges::count_if(look.steps, [&](double begin) { return light > begin; });
				int column = ((x % image.width()) + image.width()) % image.width();
				image.put(column, y, tone(look.tones, double(step)));
			}
		}
	}
}

#include "tools/src/sounds/picture.h"
#include "engine/picture/image_file.h"
#include "engine/sound/synth.h"
#include "engine/system/text.h"
#include <complex>
#include <stb/stb_easy_font.h>

namespace {
constexpr int wave_height = 70, spectrum_height = 150, text_height = 14, gap = 8;

void write(Image& picture, int x, int y, std::string text) {
	struct Corner {
		float x, y, z;
		std::uint8_t color[4];
	};
	std::vector<Corner> corners(text.size() * 80);
	int quads = stb_easy_font_print(float(x), float(y), text.data(), nullptr, corners.data(),
	                                int(corners.size() * sizeof(Corner)));
	for (int i = 0; i < quads; i++) {
		const Corner &a = corners[std::size_t(i * 4)], &b = corners[std::size_t(i * 4 + 2)];
		picture.fill(int(a.x), int(a.y), int(b.x - a.x), int(b.y - a.y), {255, 242, 212, 255});
	}
}

void transform(std::vector<std::complex<float>>& x) {
	std::size_t n = x.size();
	for (std::size_t i = 1, j = 0; i < n; i++) {
		std::size_t bit = n >> 1;
		for (; j & bit; bit >>= 1) j ^= bit;
		j ^= bit;
		if (i < j) std::swap(x[i], x[j]);
	}
	for (std::size_t length = 2; length <= n; length <<= 1) {
		auto turn = std::polar(1.f, float(-2 * std::numbers::pi / double(length)));
		for (std::size_t i = 0; i < n; i += length) {
			std::complex<float> w = 1;
			for (std::size_t k = 0; k < length / 2; k++, w *= turn) {
				auto a = x[i + k], b = x[i + k + length / 2] * w;
				x[i + k] = a + b, x[i + k + length / 2] = a - b;
			}
		}
	}
}

void draw_wave(Image& picture, int x0, int y0, int width, const std::vector<float>& samples) {
	picture.fill(x0, y0, width, wave_height, {29, 25, 53, 255});
	for (int x = 0; x < width; x++) {
		auto from = samples.size() * std::size_t(x) / std::size_t(width),
		     to = samples.size() * std::size_t(x + 1) / std::size_t(width);
		auto [low, high] =
		    std::minmax_element(samples.begin() + long(from), samples.begin() + long(std::max(to, from + 1)));
		int top = int((1 - *high) * wave_height / 2), bottom = int((1 - *low) * wave_height / 2);
		picture.fill(x0 + x, y0 + top, 1, std::max(1, bottom - top), {249, 190, 70, 255});
	}
}

void draw_spectrum(Image& picture, int x0, int y0, int width, const std::vector<float>& samples) {
	const std::size_t size = samples.size() > sound_rate * 5 ? 4096 : 2048;
	std::vector<std::complex<float>> part(size);
	for (int x = 0; x < width; x++) {
		auto middle = long(samples.size()) * x / width;
		for (std::size_t i = 0; i < size; i++) {
			long at = middle + long(i) - long(size / 2);
			float window = float(0.5 - 0.5 * std::cos(2 * std::numbers::pi * double(i) / double(size)));
			part[i] = at < 0 || at >= long(samples.size()) ? 0 : samples[std::size_t(at)] * window;
		}
		transform(part);
		for (int y = 0; y < spectrum_height; y++) {
			auto bin = [&](int row) {
				return 50 * std::pow(400, 1 - double(row) / spectrum_height) * double(size) / sound_rate;
			};
			std::size_t from = std::size_t(bin(y + 1)), to = std::max(from, std::size_t(bin(y)));
			float strongest = 0;
			for (std::size_t k = from; k <= to && k < size / 2; k++) strongest = std::max(strongest, std::abs(part[k]));
			double light = std::clamp((linear_to_db(strongest / double(size) * 4) + 85) / 80, 0.0, 1.0);
			picture.put(x0 + x, y0 + y,
			            {std::uint8_t(255 * std::min(1.0, light * 1.6)), std::uint8_t(245 * light * light),
			             std::uint8_t(70 + 150 * light * (1 - light) * 2), 255});
		}
	}
	for (double line : {100.0, 1000.0, 10000.0}) {
		int y = y0 + int((1 - std::log(line / 50) / std::log(400)) * spectrum_height);
		for (int x = 0; x < width; x += 4) picture.put(x0 + x, y, {120, 220, 255, 255});
	}
}
}

bool draw_sounds(const std::string& path, const std::vector<Samples>& sounds) {
	int columns = sounds.size() == 1   ? 1
	              : sounds.size() <= 4 ? 2
	                                   : 4,
	    width = columns == 1   ? 1200
	            : columns == 2 ? 600
	                           : 380;
	int rows = int(sounds.size() + std::size_t(columns) - 1) / columns,
	    height = text_height + wave_height + spectrum_height + gap;
	Image picture(columns * (width + gap), rows * height, {20, 20, 20, 255});
	for (std::size_t i = 0; i < sounds.size(); i++) {
		int x = int(i) % columns * (width + gap), y = int(i) / columns * height;
		auto mono = sounds[i].mono();
		write(picture, x + 2, y + 3, formatted("%s  %.2f s", sounds[i].name.c_str(), double(mono.size()) / sound_rate));
		draw_wave(picture, x, y + text_height, width, mono);
		draw_spectrum(picture, x, y + text_height + wave_height, width, mono);
	}
	return save_png(picture, path);
}

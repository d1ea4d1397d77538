#include "engine/picture/tile_sheets.h"
#include "engine/picture/image_file.h"

// The hash of a tile is a sum over its pixels. Each pixel is mixed and then multiplied by two powers: one depends on
// its column, the other on its row. Moving a tile multiplies the sum by known powers. So the hash at any place of a
// sheet can be calculated without adding up the pixels again.
namespace {
constexpr std::uint64_t column_factor = 0x9e3779b97f4a7c15u, row_factor = 0xd6e8feb86659fd93u;

std::uint64_t mixed(Pixel pixel) {
	if (pixel.a == 0) return 0;
	std::uint64_t h = pixel.r | pixel.g << 8 | pixel.b << 16 | std::uint64_t(pixel.a) << 24;
	h = (h ^ 0x51ed270b7a3cu) * 0xff51afd7ed558ccdu;
	h = (h ^ h >> 33) * 0xc4ceb9fe1a85ec53u;
	return h ^ h >> 29;
}
}

std::uint64_t TileSheets::hash(const Image& sheet, Box tile) {
	std::uint64_t sum = 0, row = 1;
	for (int y = tile.y; y < tile.y + tile.height; y++, row *= row_factor) {
		std::uint64_t factor = row;
		for (int x = tile.x; x < tile.x + tile.width; x++, factor *= column_factor)
			sum += mixed(sheet.at(x, y)) * factor;
	}
	return sum;
}

TileSheets::Sheet& TileSheets::load(Id name) {
	auto [entry, fresh] = _sheets.try_emplace(name);
	if (fresh) entry->second.image = load_png(_folder + "/" + name.str() + ".png");
	return entry->second;
}

const Image& TileSheets::sheet(Id name) { return load(name).image; }

bool TileSheets::installed_here() const {
	std::FILE* file = std::fopen((_folder + "/main.png").c_str(), "rb");
	return file && std::fclose(file) == 0;
}

std::optional<Box> TileSheets::find(Id name, Box place, std::uint64_t wanted) {
	Sheet& sheet = load(name);
	const Image& image = sheet.image;
	if (image.empty() || place.width <= 0 || place.height <= 0) return {};
	if (hash(image, place) == wanted) return place;

	std::size_t stride = std::size_t(image.width()) + 1;
	if (sheet.sums.empty()) {
		sheet.sums.resize(stride * (std::size_t(image.height()) + 1));
		std::uint64_t row = 1;
		for (int y = 0; y < image.height(); y++, row *= row_factor) {
			std::uint64_t factor = row, line = 0;
			for (int x = 0; x < image.width(); x++, factor *= column_factor) {
				line += mixed(image.at(x, y)) * factor;
				sheet.sums[(y + 1) * stride + x + 1] = sheet.sums[y * stride + x + 1] + line;
			}
		}
	}
	std::uint64_t row = wanted;
	for (int y = 0; y + place.height <= image.height(); y++, row *= row_factor) {
		const std::uint64_t* above = &sheet.sums[y * stride];
		const std::uint64_t* below = above + place.height * stride;
		std::uint64_t moved = row;
		for (int x = 0; x + place.width <= image.width(); x++, moved *= column_factor) {
			if (below[x + place.width] - below[x] - above[x + place.width] + above[x] == moved) {
				return Box{x, y, place.width, place.height};
			}
		}
	}
	return {};
}

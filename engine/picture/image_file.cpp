/*
 * Loads and saves PNG files through the stb libraries, with four bytes per pixel, and moves the
 * loaded bytes into an Image.
 */
#include "engine/picture/image_file.h"

#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Weverything"
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#include <stb/stb_image.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#include <stb/stb_image_write.h>
#pragma clang diagnostic pop

namespace {
Image take(stbi_uc* bytes, int width, int height) {
	if (!bytes) return {};
	Image image(width, height);
	// Copies the bytes unchanged, so Pixel must stay four bytes in the order red, green, blue,
	// opacity, and callers must request four channels.
	std::memcpy(image.pixels().data(), bytes, image.pixels().size_bytes());
	stbi_image_free(bytes);
	return image;
}
}

Image load_png(const std::string& path) {
	int width = 0, height = 0, channels = 0;
	// The 4 makes stb convert the pixels to four channels; `channels` receives the file's own
	// number.
	stbi_uc* bytes = stbi_load(path.c_str(), &width, &height, &channels, 4);
	return take(bytes, width, height);
}

Image load_png(std::span<const std::uint8_t> png) {
	int width = 0, height = 0, channels = 0;
	stbi_uc* bytes = stbi_load_from_memory(png.data(), int(png.size()), &width, &height, &channels, 4);
	return take(bytes, width, height);
}

bool save_png(const Image& image, const std::string& path) {
	return stbi_write_png(path.c_str(), image.width(), image.height(), 4, image.pixels().data(), image.width() * 4) !=
	       0;
}

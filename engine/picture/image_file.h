#pragma once
#include "engine/picture/image.h"

// PNG files. A file that is missing or damaged gives an empty image.
Image load_png(const std::string& path);
Image load_png(std::span<const std::uint8_t> bytes);
bool save_png(const Image& image, const std::string& path);

#pragma once
#include "engine/std.h"
#include <filesystem>
#include <fstream>

// Files that the build makes for the game end with a checksum (the seal). A file that was cut off or has a wrong bit is
// rejected as a whole, so code that reads the content can trust it.

constexpr std::size_t seal_size = sizeof(std::uint64_t);

// Each step of the calculation is reversible, so a change within a single 8-byte part always changes the sum.
inline std::uint64_t sum_of(std::string_view bytes) {
	std::uint64_t sum = bytes.size();
	for (std::size_t at = 0; at < bytes.size(); at += sizeof sum) {
		std::uint64_t part = 0;
		std::memcpy(&part, bytes.data() + at, std::min(sizeof part, bytes.size() - at));
		sum = (sum ^ part) * 0x9e3779b97f4a7c15u;
		sum ^= sum >> 32;
	}
	return sum;
}

inline std::string sealed(std::string content) {
	std::uint64_t sum = sum_of(content);
	return content.append(reinterpret_cast<const char*>(&sum), seal_size);
}

// Returns the content without its seal; nothing if the file is damaged.
inline std::optional<std::string> unsealed(std::string file) {
	if (file.size() < seal_size) return {};
	std::uint64_t sum = 0;
	std::memcpy(&sum, file.data() + file.size() - seal_size, seal_size);
	file.resize(file.size() - seal_size);
	return sum == sum_of(file) ? std::optional(std::move(file)) : std::nullopt;
}

// The path of a file in the program's own folder.
inline std::string beside_program(std::string_view name) {
	std::error_code ignored;
	return std::filesystem::read_symlink("/proc/self/exe", ignored).replace_filename(name);
}

inline std::optional<std::string> read_sealed(const std::string& path) {
	std::error_code missing;
	auto size = std::filesystem::file_size(path, missing);
	if (missing) return {};
	std::string bytes(size, '\0');
	std::ifstream(path, std::ios::binary).read(bytes.data(), std::streamsize(size));
	return unsealed(std::move(bytes));
}

#pragma once
#include "engine/std.h"
#include <filesystem>

// A folder for the files that the player's game would save, deleted together with this object. It lies in memory,
// unless the disk itself is measured.
class Folder {
public:
	static inline const std::filesystem::path disk = std::filesystem::temp_directory_path(), memory = "/dev/shm";

	explicit Folder(const std::filesystem::path& parent = std::filesystem::exists(memory) ? memory : disk)
	    : path((parent / "bench.XXXXXX").string()) {
		if (!mkdtemp(path.data())) throw std::runtime_error("there is no room for saved games in " + parent.string());
	}
	Folder(const Folder&) = delete;
	~Folder() { std::filesystem::remove_all(path); }

	std::string path;
};

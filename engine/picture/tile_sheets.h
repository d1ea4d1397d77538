#pragma once
#include "engine/core/id.h"
#include "engine/picture/image.h"

// The tile sheets of the installed package. A tile is known by the hash of its pixels, since places move between
// versions of the package: it is looked for at its last known place first, then in the whole sheet.
class TileSheets {
public:
	static constexpr const char* installed = "/usr/share/crawl/dat/tiles";

	explicit TileSheets(std::string folder = installed) : _folder(std::move(folder)) {}

	// Empty when there is no such sheet.
	const Image& sheet(Id name);
	// Finds the present place of a tile by its hash.
	std::optional<Box> find(Id sheet, Box last_known, std::uint64_t hash);
	bool installed_here() const;

	static std::uint64_t hash(const Image& sheet, Box tile);

private:
	struct Sheet {
		Image image;
		// For each place, the sum of the hash over all pixels above and to the left of it. So the hash of any tile
		// takes four look-ups.
		std::vector<std::uint64_t> sums;
	};
	Sheet& load(Id name);
	std::string _folder;
	std::unordered_map<Id, Sheet> _sheets;
};

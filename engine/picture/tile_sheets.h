#pragma once
#include "engine/core/id.h"
#include "engine/picture/image.h"

// The tile sheets of the installed package. A tile is identified by the hash of its pixels, since its place differs
// between versions of the package. find() first checks the last known place, then searches the whole sheet.
class TileSheets {
public:
	static constexpr const char* installed = "/usr/share/crawl/dat/tiles";

	explicit TileSheets(std::string folder = installed) : _folder(std::move(folder)) {}

	// Empty when there is no such sheet.
	const Image& sheet(Id name);
	// Finds the place of a tile in the installed sheet.
	std::optional<Box> find(Id sheet, Box last_known, std::uint64_t hash);
	bool installed_here() const;

	static std::uint64_t hash(const Image& sheet, Box tile);

private:
	struct Sheet {
		Image image;
		// For each place, the sum of the hash over all pixels above and to the left of it. So the hash of any tile
		// needs only four of these sums.
		std::vector<std::uint64_t> sums;
	};
	Sheet& load(Id name);
	std::string _folder;
	std::unordered_map<Id, Sheet> _sheets;
};

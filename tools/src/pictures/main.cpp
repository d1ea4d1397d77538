#include "engine/data/resources.h"
#include "engine/picture/image_file.h"
#include "engine/system/log.h"
#include "tools/src/pictures/atlas_maker.h"
#include "tools/src/pictures/contact_sheet.h"

// Makes the pictures of the game from their recipes, and shows them. See tools/pictures.
namespace {
int make(const std::string& data_path, const std::string& atlas_path) {
	auto data = DataFile::open(data_path);
	if (!data) return log_error("%s is no data file", data_path.c_str()), 1;
	Resources resources(data);
	std::vector<Res<PictureRecipe>> recipes;
	for (Id path : resources.paths_in("图片")) {
		recipes.push_back(resources.load<PictureRecipe>(path));
		if (!recipes.back()) return log_error("%s is no recipe for a picture", path.c_str()), 1;
	}
	PictureAtlas last;
	last.load(atlas_path);
	Workshop workshop;
	AtlasMaker maker(workshop);
	PictureAtlas atlas = maker.make(recipes, last);
	if (!atlas.save(atlas_path)) return log_error("%s cannot be written", atlas_path.c_str()), 1;
	if (maker.painted() > 0) {
		log_info("%d of %zu pictures painted, %zu pages", maker.painted(), atlas.all().size(), atlas.pages().size());
	}
	return 0;
}

int list(const PictureAtlas& atlas) {
	for (const auto& picture : atlas.all()) {
		const PictureInfo& p = *picture;
		std::string notes;
		if (p.nine_part()) notes += " nine-part";
		if (p.repeats) notes += " repeats";
		if (!p.frames.empty()) notes += " " + std::to_string(p.frames.size()) + " frames";
		log_info("%s\t%gx%g%s", p.name.c_str(), p.size.x, p.size.y, notes.c_str());
	}
	return 0;
}

std::optional<Box> box_from(const char* text) {
	Box box;
	if (std::sscanf(text, "%d,%d,%d,%d", &box.x, &box.y, &box.width, &box.height) != 4) return {};
	return box;
}

int save(const Image& image, const std::string& path) {
	if (save_png(image, path)) return 0;
	return log_error("%s cannot be written", path.c_str()), 1;
}
}

int main(int argc, char** argv) {
	std::vector<std::string> arguments(argv + 1, argv + argc);
	arguments.resize(std::max<std::size_t>(arguments.size(), 4));
	const std::string& what = arguments[0];
	if (what == "make") return make(arguments[1], arguments[2]);
	if (what == "tiles") {
		TileSheets sheets;
		return save(show_tiles(sheets, Id(arguments[1]), box_from(arguments[3].c_str())), arguments[2]);
	}
	PictureAtlas atlas;
	if (!atlas.load(arguments[1])) return log_error("%s holds no pictures", arguments[1].c_str()), 1;
	if (what == "list") return list(atlas);
	if (what == "show") return save(show_pictures(atlas, arguments[3]), arguments[2]);
	log_error("pictures make DATA ATLAS | list ATLAS | show ATLAS OUT.png [BEGINNING] | tiles SHEET OUT.png [X,Y,W,H]");
	return 2;
}

#include "engine/data/resources.h"
#include "engine/picture/atlas.h"
#include "engine/picture/image_file.h"
#include "engine/picture/tiles.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "tests/kit.h"
#include <fstream>

namespace {
constexpr Pixel red{200, 30, 30, 255}, green{30, 200, 30, 255}, black{0, 0, 0, 255}, clear;

// A folder of tile sheets of its own for each test.
class Sheets : public TemporaryFolder {
public:
	Sheets() { std::filesystem::create_directories(path); }
	void write(const char* name, const Image& sheet) { save_png(sheet, path + "/" + name + ".png"); }
};

// A sheet with noise all over, so that wrong places cannot match by chance.
Image noisy_sheet(int width, int height) {
	Image sheet(width, height);
	std::uint32_t state = 7;
	for (Pixel& pixel : sheet.pixels()) {
		state = state * 1664525 + 1013904223;
		pixel = {std::uint8_t(state >> 24), std::uint8_t(state >> 16), 90, std::uint8_t(state >> 31 ? 255 : 0)};
	}
	return sheet;
}

std::string hex(std::uint64_t hash) { return formatted("%016llx", static_cast<unsigned long long>(hash)); }

// Returns how much two columns of an image differ.
double difference(const Image& image, int a, int b) {
	double sum = 0;
	for (int y = 0; y < image.height(); y++) {
		Pixel p = image.at(a, y), q = image.at(b, y);
		sum += std::abs(p.r - q.r) + std::abs(p.g - q.g) + std::abs(p.b - q.b) + std::abs(p.a - q.a);
	}
	return sum;
}
}

TEST(Picture, a_tile_that_has_moved_is_found_by_its_pixels) {
	Sheets files;
	Image before = noisy_sheet(90, 70), after(120, 80);
	Box place{31, 22, 13, 17};
	std::uint64_t hash = TileSheets::hash(before, place);
	lay(after, crop(before, {20, 10, 60, 50}), 3, 29);
	files.write("old", before);
	files.write("new", after);
	TileSheets sheets(files.path);
	EXPECT_EQ(sheets.find("old", place, hash), place);
	EXPECT_EQ(sheets.find("new", place, hash), (Box{14, 41, 13, 17}));
	EXPECT_FALSE(sheets.find("new", place, hash + 1));
	EXPECT_FALSE(sheets.find("missing", place, hash));
}

TEST(Picture, a_painted_shadow_goes_and_the_outline_stays) {
	// A red ring with an outline, black inside, and a shadow to its right.
	constexpr const char* rows[] = {".kkkkk....", "krrrrrkk..", "krkkkrkkk.", "krkkkrkkkk", "krrrrrkkkk", ".kkkkkkkkk"};
	Image image(10, 6);
	for (int y = 0; y < 6; y++) {
		for (int x = 0; x < 10; x++) image.put(x, y, rows[y][x] == 'r' ? red : rows[y][x] == 'k' ? black : clear);
	}
	remove_shadow(image);
	EXPECT_EQ(visible_box(image), (Box{0, 0, 7, 6}));
	EXPECT_EQ(image.at(3, 3).a, 255); // stays, because the red ring encloses it
	EXPECT_EQ(image.at(6, 3).a, 255); // stays, because it is part of the outline
	EXPECT_EQ(image.at(7, 3).a, 0);
}

TEST(Picture, layers_of_a_stack_lie_at_their_offsets) {
	Sheets files;
	Image sheet(8, 4);
	sheet.fill(0, 0, 4, 4, red);
	sheet.fill(4, 0, 2, 2, green);
	files.write("main", sheet);
	auto tile = [&](Rect place, Vec2 offset) {
		auto recipe = make_resource<TilePicture>();
		recipe.edit().sheet = "main";
		recipe.edit().place = place;
		recipe.edit().hash =
		    hex(TileSheets::hash(sheet, {int(place.position.x), 0, int(place.size.x), int(place.size.y)}));
		recipe.edit().size = Vec2{16, 16};
		recipe.edit().offset = offset;
		recipe.edit().mirrored = true;
		return recipe;
	};
	auto stack = make_resource<StackPicture>();
	stack.edit().layers = {{tile({{0, 0}, {4, 4}}, {2, 12}), {}}, {tile({{4, 0}, {2, 2}}, {3, 13}), {}}};
	stack.edit().doubled = 1;
	Workshop workshop(files.path);
	const Painting& painting = workshop.painted(*stack);
	EXPECT_EQ(painting.box, (Box{0, 0, 32, 32}));
	EXPECT_EQ(visible_box(painting.image), (Box{20, 24, 8, 8}));
	EXPECT_EQ(painting.image.at(23, 27), green);
	EXPECT_EQ(painting.image.at(26, 26), red);
	EXPECT_FALSE(workshop.stands_in(*stack));
}

TEST(Picture, without_the_sheets_plain_shapes_stand_in_and_the_log_says_so_once) {
	LogCapture log;
	Workshop workshop("/nowhere");
	std::vector<Res<TilePicture>> recipes{make_resource<TilePicture>(), make_resource<TilePicture>()};
	for (auto& recipe : recipes) {
		recipe.edit().place = {{5, 5}, {20, 12}};
		recipe.edit().size = Vec2{32, 32};
		recipe.edit().offset = {6, 20};
		EXPECT_EQ(visible_box(workshop.painted(*recipe).image), (Box{6, 20, 20, 12}));
		EXPECT_TRUE(workshop.stands_in(*recipe));
	}
	EXPECT_EQ(log.count(LogLevel::Warning), 1);
}

TEST(Picture, strips_of_scenery_go_on_at_their_other_side) {
	PictureAtlas atlas;
	ASSERT_TRUE(atlas.load());
	int strips = 0;
	for (const auto& picture : atlas.all()) {
		if (!picture->repeats || !picture->name.text().starts_with("图片/白天")) continue;
		strips++;
		const Rect& region = picture->region;
		Image strip = crop(atlas.pages()[std::size_t(picture->page)], Box::of(region));
		double largest = 0;
		for (int x = 1; x < strip.width(); x++) largest = std::max(largest, difference(strip, x - 1, x));
		EXPECT_LE(difference(strip, strip.width() - 1, 0), largest) << picture->name.text();
	}
	EXPECT_GE(strips, 10);
}

TEST(Picture, an_atlas_comes_back_as_it_was_saved) {
	Sheets files;
	std::string path = files.path + "/test.atlas";
	PictureAtlas atlas;
	atlas.pages().push_back(noisy_sheet(20, 9));
	atlas.pages().push_back(noisy_sheet(5, 3));
	PictureInfo& frame = atlas.add(Id("图片/框/面板"));
	frame.page = 1;
	frame.region = {{1, 0}, {4, 3}};
	frame.size = {3, 2};
	frame.offset = {-1, -1};
	frame.left = 1, frame.bottom = 2;
	frame.recipe = 0xfedcba9876543210u;
	PictureInfo& fire = atlas.add(Id("图片/动画/火"));
	fire.frames = {&frame, &fire};
	fire.frames_per_second = 7.5;
	fire.repeats = true;
	ASSERT_TRUE(atlas.save(path));

	PictureAtlas loaded;
	ASSERT_TRUE(loaded.load(path));
	EXPECT_EQ(loaded.pages(), atlas.pages());
	const PictureInfo *again = loaded.find("图片/框/面板"), *animation = loaded.find("图片/动画/火");
	ASSERT_TRUE(again && animation);
	EXPECT_EQ(
	    std::tie(again->page, again->region, again->size, again->offset, again->left, again->bottom, again->recipe),
	    std::tie(frame.page, frame.region, frame.size, frame.offset, frame.left, frame.bottom, frame.recipe));
	EXPECT_EQ(animation->frames, (std::vector<const PictureInfo*>{again, animation}));
	EXPECT_EQ(animation->frames_per_second, 7.5);
	EXPECT_TRUE(animation->repeats);
	EXPECT_EQ(loaded.find("图片/没有"), nullptr);

	std::fstream(path).seekp(40) << '#';
	EXPECT_FALSE(loaded.load(path));
	EXPECT_FALSE(loaded.load(path));
	EXPECT_TRUE(loaded.all().empty());
}

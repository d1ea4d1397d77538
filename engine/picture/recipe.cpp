/*
 * Turns recipes into paintings and remembers the results. `Workshop::painted` calls a recipe's
 * `paint`, which runs the subclass's `draw` and then applies the shared changes. `draw` receives
 * the workshop, so it can ask for tiles and other paintings in turn. Results are stored by the
 * recipe's address, so a recipe must stay alive and unchanged while the workshop is used.
 */
#include "engine/picture/recipe.h"
#include "engine/picture/brush.h"
#include "engine/system/log.h"
#include <charconv>

DEFINE_FIELDS(PictureRecipe::Hue)
DEFINE_FIELDS(PictureRecipe::Mix)
DEFINE_FIELDS(PictureRecipe, field_range("doubled", 0, 3))

namespace {
// Increase this number when you change how recipes are painted. All pictures are then painted again.
constexpr std::uint64_t painters_version = 2;

Pixel brightest(Pixel color) { return mix(color, {255, 250, 240, 255}, 0.6); }
Pixel darkest(Pixel color) { return mix(color, Pixel::ink, 0.7); }

void dye_with(Image& image, Pixel color) {
	// Seven tones from dark to light, as `recolor` expects, with the colour itself in the middle.
	std::vector<Pixel> tones;
	for (double share : {1.0, 0.62, 0.3}) tones.push_back(mix(color, darkest(color), share));
	for (double share : {0.0, 0.3, 0.62, 1.0}) tones.push_back(mix(color, brightest(color), share));
	Image dyed = image;
	recolor(dyed, tones);
	for (int y = 0; y < image.height(); y++) {
		for (int x = 0; x < image.width(); x++) {
			// Ink has a sum of 69, so ink outlines keep their colour.
			if (image.at(x, y).sum() > 90) image.put(x, y, dyed.at(x, y));
		}
	}
}

void hash_into(std::uint64_t& sum, std::uint64_t value) {
	sum = (sum ^ value) * 0x9e3779b97f4a7c15u;
	sum ^= sum >> 32;
}

void hash_into(std::uint64_t& sum, const Value& value) {
	// The kind goes in first, so an empty list and an empty dict give different sums.
	hash_into(sum, std::uint64_t(value.kind()) + 1);
	if (auto flag = value.as_bool()) hash_into(sum, *flag);
	if (auto text = value.as_text()) hash_into(sum, Id::hash(*text));
	if (auto number = value.as_real()) hash_into(sum, std::bit_cast<std::uint64_t>(*number));
	if (auto list = value.as_list()) {
		for (const Value& element : *list) hash_into(sum, element);
	}
	if (auto dict = value.as_dict()) {
		for (auto& [key, element] : *dict) {
			hash_into(sum, Id::hash(key));
			hash_into(sum, element);
		}
	}
}

// Replaces a missing tile by a plain shape with an outline. Its colour depends on the name, so that different things
// can be told apart.
Image plain_shape(int width, int height, Id name) {
	constexpr std::uint32_t colors[] = {0xee4f45, 0x6fd457, 0x4da6ff, 0xb36cff, 0xffc43a, 0x7fe0c8, 0xe08a54, 0xb9c2dc};
	Pixel color = Pixel::of(Color::hex(colors[name.hash() % std::size(colors)]));
	Image image(width, height);
	// The fourth powers make a square with round corners. Margin 1 leaves room for the outline,
	// margin 2 for the highlight, and the minimum of 0.5 prevents a division by 0 in tiny shapes.
	auto within = [&](int x, int y, double margin) {
		double u = (x + 0.5 - width / 2.0) / std::max(0.5, width / 2.0 - margin);
		double v = (y + 0.5 - height / 2.0) / std::max(0.5, height / 2.0 - margin);
		return u * u * u * u + v * v * v * v <= 1;
	};
	for (int y = 0; y < height; y++) {
		for (int x = 0; x < width; x++) {
			if (!within(x, y, 0)) continue;
			bool lit = y < height / 3 && within(x, y, 2);
			image.put(x, y, !within(x, y, 1) ? Pixel::ink : lit ? brightest(color) : color);
		}
	}
	return image;
}
}

const Painting& Workshop::painted(const PictureRecipe& recipe) {
	auto found = _painted.find(&recipe);
	if (found != _painted.end()) return found->second;
	// Reached when painting a recipe asks for the same recipe again. The empty painting ends the
	// recursion, and the outer call later replaces it.
	if (std::ranges::find(_at_work, &recipe) != _at_work.end()) {
		log_error("picture %s is made from itself", recipe.path().c_str());
		return _painted[&recipe];
	}
	_at_work.push_back(&recipe);
	Painting painting = recipe.paint(*this);
	_at_work.pop_back();
	// Checked after painting, because that is when missing tiles are noted.
	for (const PictureRecipe* ingredient : recipe.ingredients()) {
		if (stands_in(*ingredient)) _standing_in.insert(&recipe);
	}
	// References into an unordered_map stay valid when it grows, so paintings returned earlier can
	// still be used.
	return _painted[&recipe] = std::move(painting);
}

std::uint64_t Workshop::fingerprint(const PictureRecipe& recipe) {
	// The 0 is entered before the ingredients are visited, so a recipe that contains itself finds
	// it and the recursion ends.
	auto [known, fresh] = _fingerprints.try_emplace(&recipe, 0);
	if (!fresh) return known->second;
	std::uint64_t sum = painters_version;
	hash_into(sum, recipe.class_info().name.hash());
	for (const Field& field : recipe.class_info().fields()) hash_into(sum, field.write(&recipe));
	for (const PictureRecipe* ingredient : recipe.ingredients()) hash_into(sum, fingerprint(*ingredient));
	// Looks the entry up again, because the recursive calls can add entries and so invalidate
	// `known`.
	return _fingerprints[&recipe] = sum;
}

Image Workshop::tile(const PictureRecipe& asking, Id sheet, Box place, std::string_view hash) {
	if (!_installed) {
		_installed = sheets.installed_here();
		if (!*_installed)
			log_warning("the tile sheets are not installed (package crawl-tiles-data): plain shapes stand in");
	}
	if (*_installed) {
		std::uint64_t wanted = 0;
		// The text is hexadecimal: "ff" gives 255. If it cannot be read, `wanted` stays 0.
		std::from_chars(hash.data(), hash.data() + hash.size(), wanted, 16);
		if (auto found = sheets.find(sheet, place, wanted)) return crop(sheets.sheet(sheet), *found);
		log_warning("picture %s: no such tile in sheet %s", asking.path().c_str(), sheet.c_str());
	}
	_standing_in.insert(&asking);
	return plain_shape(place.width, place.height, asking.path());
}

Painting PictureRecipe::paint(Workshop& workshop) const {
	Painting p = draw(workshop);
	Image& image = p.image;
	// Assigning an image resets the box to the whole image and the strips to 0. `image` still
	// refers to `p.image` afterwards.
	if (part) p = crop(image, Box::of(*part));
	for (int i = 0; i < doubled; i++) {
		image = scale2x(image);
		p.box = {p.box.x * 2, p.box.y * 2, p.box.width * 2, p.box.height * 2};
	}
	// The `::` is needed because the field hides the function of the same name.
	if (turned != 0) p = ::turned(image, turned);
	if (hue) shift_hue(image, {hue->turn, hue->saturation, hue->value, hue->from, hue->to});
	if (!tones.empty()) recolor(image, tones_of(tones));
	if (dye) dye_with(image, Pixel::of(*dye));
	if (flat) flatten(image, Pixel::of(*flat));
	if (mixed) mix_in(image, Pixel::of(mixed->color), mixed->share, mixed->light, mixed->keep_black);
	// Comes after the colour changes, so they do not alter the outline.
	if (outline) {
		image = outlined(image, Pixel::of(*outline));
		p.box.x++, p.box.y++;
	}
	if (mirrored) {
		image = ::mirrored(image);
		// The gap at the right becomes the gap at the left: in an image 20 wide, a box at 3 with a
		// width of 10 moves to 7.
		p.box.x = image.width() - p.box.x - p.box.width;
		std::swap(p.left, p.right);
	}
	if (flipped) {
		image = ::flipped(image);
		p.box.y = image.height() - p.box.y - p.box.height;
		std::swap(p.top, p.bottom);
	}
	return p;
}

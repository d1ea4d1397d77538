#include "engine/picture/atlas.h"
#include "engine/data/seal.h"
#include <charconv>

// The format of the file: a line of text for each page and picture, with tabs between the fields; an empty line; the
// pixels of the pages; the seal (see seal.h).
namespace {
constexpr std::string_view first_line = "pictures 2";

class Fields {
public:
	explicit Fields(std::string_view line) : _rest(line) {}
	bool more() const { return !_rest.empty(); }
	std::string_view text() {
		std::size_t end = std::min(_rest.find('\t'), _rest.size());
		std::string_view field = _rest.substr(0, end);
		_rest.remove_prefix(std::min(end + 1, _rest.size()));
		return field;
	}
	template <class T = int> T number() {
		T value{};
		std::string_view field = text();
		std::from_chars(field.data(), field.data() + field.size(), value);
		return value;
	}
	Vec2 point() {
		double x = number();
		return {x, double(number())};
	}

private:
	std::string_view _rest;
};
}

bool PictureAtlas::load(const std::string& path) {
	*this = {};
	std::string content = read_sealed(path).value_or("");
	std::string_view rest = content;
	auto line = [&] {
		std::size_t end = std::min(rest.find('\n'), rest.size());
		std::string_view text = rest.substr(0, end);
		rest.remove_prefix(std::min(end + 1, rest.size()));
		return text;
	};
	if (line() != first_line) return false;

	std::vector<std::pair<PictureInfo*, std::vector<Id>>> animations;
	for (std::string_view text = line(); !text.empty(); text = line()) {
		Fields fields(text);
		if (std::string_view name = fields.text(); name == "page") {
			int width = fields.number(), height = fields.number();
			_pages.emplace_back(width, height);
		} else {
			PictureInfo& picture = add(Id(name));
			picture.page = fields.number();
			picture.region = {fields.point(), fields.point()};
			picture.size = fields.point();
			picture.offset = fields.point();
			for (double* part : {&picture.left, &picture.top, &picture.right, &picture.bottom}) *part = fields.number();
			picture.repeats = fields.number();
			picture.recipe = fields.number<std::uint64_t>();
			picture.frames_per_second = fields.number<double>();
			std::vector<Id> frames;
			while (fields.more()) frames.emplace_back(fields.text());
			if (!frames.empty()) animations.emplace_back(&picture, std::move(frames));
		}
	}
	for (auto& [picture, frames] : animations) {
		for (Id frame : frames) {
			if (const PictureInfo* found = find(frame)) picture->frames.push_back(found);
		}
	}
	for (Image& page : _pages) {
		std::span<Pixel> pixels = page.pixels();
		std::memcpy(pixels.data(), rest.data(), pixels.size_bytes());
		rest.remove_prefix(pixels.size_bytes());
	}
	return true;
}

bool PictureAtlas::load() { return load(beside_program("pictures.atlas")); }

bool PictureAtlas::save(const std::string& path) const {
	std::ostringstream text;
	text << first_line << '\n';
	for (const Image& page : _pages) text << "page\t" << page.width() << '\t' << page.height() << '\n';
	for (const auto& picture : _pictures) {
		const PictureInfo& p = *picture;
		text << p.name.text() << '\t' << p.page;
		for (double value : {p.region.position.x, p.region.position.y, p.region.size.x, p.region.size.y, p.size.x,
		                     p.size.y, p.offset.x, p.offset.y, p.left, p.top, p.right, p.bottom}) {
			text << '\t' << int(value);
		}
		text << '\t' << p.repeats << '\t' << p.recipe << '\t' << p.frames_per_second;
		for (const PictureInfo* frame : p.frames) text << '\t' << frame->name.text();
		text << '\n';
	}
	text << '\n';
	std::string content = text.str();
	for (const Image& page : _pages)
		content.append(reinterpret_cast<const char*>(page.pixels().data()), page.pixels().size_bytes());
	// Write to a temporary file and rename it at the end, so that a game that starts meanwhile never reads half a file.
	std::string unfinished = path + ".new";
	std::ofstream file(unfinished, std::ios::binary);
	file << sealed(std::move(content));
	file.close();
	return file && std::rename(unfinished.c_str(), path.c_str()) == 0;
}

const PictureInfo* PictureAtlas::find(Id name) const {
	auto found = _by_name.find(name);
	return found == _by_name.end() ? nullptr : found->second;
}

PictureInfo& PictureAtlas::add(Id name) {
	PictureInfo& picture = *_pictures.emplace_back(std::make_unique<PictureInfo>());
	picture.name = name;
	_by_name[name] = &picture;
	return picture;
}

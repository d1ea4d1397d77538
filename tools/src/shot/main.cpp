#include "code/singletons.h"
#include "engine/data/data_file.h"
#include "engine/data/resources.h"
#include "engine/draw/gl_renderer.h"
#include "engine/draw/picture.h"
#include "engine/picture/image_file.h"
#include "engine/sound/device.h"
#include "engine/system/clock.h"
#include "engine/system/counters.h"
#include "engine/system/files.h"
#include "engine/system/log.h"
#include "engine/system/random.h"
#include "tools/src/shot/pointer_script.h"
#include <SDL.h>

// Runs a scene without a screen and saves pictures of it. See tools/shot.
namespace {
// Several pictures instead of one, to judge a motion by: `count` of them, `step` seconds apart, of this part of the
// window.
struct Film {
	int count = 1;
	double step = 0;
	Box part;

	bool read(const char* text) {
		int read = std::sscanf(text, "%d,%lf,%d,%d,%d,%d", &count, &step, &part.x, &part.y, &part.width, &part.height);
		return (read == 2 || read == 6) && count > 0 && step > 0;
	}
};

// Arranges the pictures in rows that fit on a screen.
Image side_by_side(const std::vector<Image>& pictures) {
	constexpr int gap = 4, widest = 1900;
	int width = gap, height = gap;
	for (auto& picture : pictures) {
		width = std::max(width, picture.width() + gap);
		height = std::max(height, picture.height() + gap);
	}
	int columns = std::clamp(widest / width, 1, int(pictures.size())),
	    rows = (int(pictures.size()) + columns - 1) / columns;
	Image sheet(columns * width - gap, rows * height - gap, {255, 255, 255, 255});
	for (int i = 0; i < int(pictures.size()); i++)
		lay(sheet, pictures[std::size_t(i)], i % columns * width, i / columns * height);
	return sheet;
}

struct Resize {
	int width = 0, height = 0;
	double time = std::numeric_limits<double>::infinity();
};

struct Wishes {
	std::string scene, output, user_folder = ".";
	double at = 1, now = 1'750'000'000; // a fixed time, so that the picture is the same at every call
	bool with_game = false, with_sounds = false;
	Film film;
	WindowSetup window;
	Resize resize;
	PointerScript pointer;
};

std::optional<Wishes> read(std::span<char*> arguments) {
	Wishes wishes;
	wishes.window.offscreen = true;
	std::vector<const char*> plain;
	for (std::size_t i = 0; i < arguments.size(); i++) {
		std::string_view option = arguments[i];
		if (!option.starts_with("--")) {
			plain.push_back(arguments[i]);
			continue;
		}
		if (option == "--game" || option == "--sounds") {
			(option == "--game" ? wishes.with_game : wishes.with_sounds) = true;
			continue;
		}
		const char* value = i + 1 < arguments.size() ? arguments[++i] : "";
		bool good = false;
		if (option == "--at")
			good = std::sscanf(value, "%lf", &wishes.at) == 1;
		else if (option == "--now")
			good = std::sscanf(value, "%lf", &wishes.now) == 1;
		else if (option == "--film")
			good = wishes.film.read(value);
		else if (option == "--press")
			good = wishes.pointer.add_press(value);
		else if (option == "--drag")
			good = wishes.pointer.add_drag(value);
		else if (option == "--pinch")
			good = wishes.pointer.add_pinch(value);
		else if (option == "--size")
			good = std::sscanf(value, "%dx%d", &wishes.window.width, &wishes.window.height) == 2;
		else if (option == "--resize")
			good =
			    std::sscanf(value, "%dx%d@%lf", &wishes.resize.width, &wishes.resize.height, &wishes.resize.time) == 3;
		else if (option == "--user")
			good = *(wishes.user_folder = value).c_str();
		if (!good) return log_error("%s %s is not understood", arguments[i - 1], value), std::nullopt;
	}
	if (plain.size() != 2) return log_error("shot needs a scene and a file to write"), std::nullopt;
	wishes.scene = plain[0], wishes.output = plain[1];
	return wishes;
}

// The scene's path in data/. `scene` may also be the name of a file, such as data/试验/画面/形状.yaml.
Id path_of(std::string scene) {
	if (scene.starts_with("data/")) scene.erase(0, 5);
	if (scene.ends_with(".yaml")) scene.erase(scene.size() - 5);
	return Id(scene);
}
}

int main(int count, char** arguments) {
	auto wishes = read({arguments + 1, std::size_t(count - 1)});
	if (!wishes) return 2;
	// An offscreen window keeps its first drawing surface, so this surface must be large enough for --size and
	// --resize.
	WindowSetup window = wishes->window;
	window.width = std::max(window.width, wishes->resize.width);
	window.height = std::max(window.height, wishes->resize.height);
	auto renderer = GlRenderer::open(window);
	if (!renderer) return 1;
	GlRenderer& screen = *renderer;
	SDL_SetWindowSize(screen.window(), wishes->window.width, wishes->window.height);

	TreeSetup setup;
	setup.renderer = std::move(renderer);
	setup.clock = std::make_unique<Clock>();
	setup.clock->replace(std::int64_t(wishes->now));
	setup.random = std::make_unique<Random>(1);
	auto sounds = std::make_shared<RecordingSoundDevice>();
	setup.sound = sounds;
	setup.files = std::make_unique<Files>(wishes->user_folder);
	setup.resources = std::make_shared<Resources>(DataFile::of_program());
	add_pictures(*setup.resources);
	Tree tree(std::move(setup));
	if (wishes->with_game) add_singletons(tree.root());
	Id scene = path_of(wishes->scene);
	if (tree.change_scene(scene) != SceneError::None) return log_error("There is no scene \"%s\"", scene.c_str()), 1;

	const Film& film = wishes->film;
	std::vector<Image> pictures;
	auto due = [&] { return std::max(int(std::round((wishes->at + film.step * double(pictures.size())) * 60)), 2); };
	double drawing = 0;
	int frames = 0;
	for (int next = due(); int(pictures.size()) < film.count;) {
		if (frames > 0) screen.present();
		if (frames / 60.0 >= wishes->resize.time) {
			SDL_SetWindowSize(screen.window(), wishes->resize.width, wishes->resize.height);
			wishes->resize = {};
		}
		wishes->pointer.play(tree, frames / 60.0, screen.window_scale());
		tree.step(1.0 / 60);
		drawing += tree.counters().drawing_time;
		if (wishes->with_sounds)
			for (auto& start : sounds->starts) std::printf("%.2f %s\n", frames / 60.0, start.sound->path().c_str());
		sounds->starts.clear();
		if (++frames < next) continue;
		Image picture = screen.picture();
		pictures.push_back(film.part.width ? crop(picture, film.part) : std::move(picture));
		next = due();
	}
	if (!save_png(side_by_side(pictures), wishes->output))
		return log_error("%s cannot be written", wishes->output.c_str()), 1;
	log_info("%s: %d draw calls, %d objects, %.1f ms a frame for drawing", wishes->output.c_str(),
	         tree.counters().draw_calls, tree.counters().drawn_objects, drawing / frames * 1000);
}

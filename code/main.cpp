#include "code/singletons.h"
#include "engine/data/resources.h"
#include "engine/draw/gl_renderer.h"
#include "engine/draw/picture.h"
#include "engine/sound/device.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/files.h"
#include "engine/system/log.h"
#include "engine/tree/tree.h"
#include "engine/ui/window_input.h"
#include <csignal>
#include <thread>

// The game's program: a window, a tree, and one frame after the other until the player leaves.
namespace {
constexpr Id first_scene = "objects/screen/logo演示";
// Tells the player that the game is already open in another window
constexpr Id second_window_scene = "objects/screen/已经打开";

TreeSetup setup(int count, char** arguments, std::unique_ptr<Renderer> window) {
	TreeSetup setup;
	setup.renderer = std::move(window);
	setup.sound = open_sound_device();
	setup.device = std::make_unique<Device>(count, arguments);
	setup.files = std::make_unique<Files>(Files::user_folder("adventure"));
	setup.resources = std::make_shared<Resources>(DataFile::of_program());
	add_pictures(*setup.resources);
	return setup;
}

bool begin(Tree& tree, Id scene) {
	add_singletons(tree.root());
	if (tree.change_scene(scene) == SceneError::None) return true;
	log_error("There is no scene \"%s\"", scene.c_str());
	return false;
}
}

// game [SCENE] [-- ARGUMENT …]: SCENE is the path in data/ of another first scene. With the argument --first-picture
// the game ends after its first picture, to measure how long it takes to start.
int main(int count, char** arguments) {
	std::signal(SIGPIPE, SIG_IGN); // nobody has to read the log
	auto opened = GlRenderer::open({.title = "恶龙在前"});
	if (!opened) return 1;
	GlRenderer& window = *opened;
	Tree tree(setup(count, arguments, std::move(opened)));
	WindowInput input(tree, window);

	bool scene_given = count > 1 && std::string_view(arguments[1]) != "--";
	Id scene = scene_given ? Id(std::string_view(arguments[1])) : first_scene;
	// Two running games would overwrite each other's saves, so the second one waits until it can lock the files. If the
	// first one has just crashed, its lock may last a moment longer.
	bool waits = !tree.files().claim();
	if (waits) {
		log_warning("Another window of the game has locked %s", tree.files().absolute("in_use").c_str());
		tree.change_scene(second_window_scene);
	} else if (!begin(tree, scene)) {
		return 1;
	}

	const bool only_first_picture = tree.device().has_argument("--first-picture");
	using Time = std::chrono::steady_clock;
	for (auto last = Time::now(); !tree.quit_requested();) {
		if (waits && tree.files().claim()) {
			waits = false;
			if (!begin(tree, scene)) return 1;
		}
		input.poll();
		auto now = Time::now();
		tree.frame(std::chrono::duration<double>(now - last).count());
		if (!tree.hidden()) window.present();
		if (only_first_picture && tree.current_scene()) break;
		last = now;
		// Not every driver makes presenting wait for the screen, so the frame rate is limited here. A hidden window
		// needs only 20 frames a second.
		std::this_thread::sleep_until(now + std::chrono::milliseconds(tree.hidden() ? 50 : 4));
	}
}

#include "code/audio/sound_manager.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/event_system.h"
#include "code/核心/coin_pool.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/武器/投射物池.h"
#include "code/玩家数据/player_data.h"
#include "engine/data/resources.h"
#include "engine/draw/gl_renderer.h"
#include "engine/draw/picture.h"
#include "engine/sound/device.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/files.h"
#include "engine/system/log.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "engine/ui/window_input.h"
#include <thread>

// The game's program: a window, a tree, and one frame after the other until the player leaves.
namespace {
constexpr Id first_scene = "试验/展示";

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

// What outlives every scene, in the order in which one needs the other.
void add_singletons(Node& root) {
	root.add(make_scene<Game>(*root.tree(), "Game"));
	root.make_child<Global_stats>("Global_stats");
	root.make_child<GlobalData>("GlobalData");
	root.make_child<CoinPool>("CoinPool");
	root.add(make_scene<Event_system>(*root.tree(), "Event_system"));
	root.make_child<SaveManager>("SaveManager");
	root.make_child<PlayerData>("PlayerData");
	root.add(make_scene<SoundManager>(*root.tree(), "SoundManager"));
	for (Id pool : {Id("objects/特效/BurnVfxPool"), Id("objects/特效/NecroSmokeVfxPool"), Id("外部资源/伤害跳字")})
		root.add(make_scene(*root.tree(), pool));
	root.make_child<投射物池>("投射物池");
}
}

// game [SCENE] [-- ARGUMENT …]: another scene than the first one may be given by its path in data/.
int main(int count, char** arguments) {
	auto opened = GlRenderer::open({.title = "冒险"});
	if (!opened) return 1;
	GlRenderer& window = *opened;
	Tree tree(setup(count, arguments, std::move(opened)));
	WindowInput input(tree, window);
	add_singletons(tree.root());

	bool scene_given = count > 1 && std::string_view(arguments[1]) != "--";
	Id scene = scene_given ? Id(std::string_view(arguments[1])) : first_scene;
	if (tree.change_scene(scene) != SceneError::None) return log_error("There is no scene \"%s\"", scene.c_str()), 1;

	using Time = std::chrono::steady_clock;
	for (auto last = Time::now(); !tree.quit_requested();) {
		input.poll();
		auto now = Time::now();
		tree.frame(std::chrono::duration<double>(now - last).count());
		window.present();
		last = now;
		// Presenting waits for the screen, but not where the window is hidden or the driver will not.
		std::this_thread::sleep_until(now + std::chrono::milliseconds(4));
	}
}

#include "engine/system/log.h"
#include "engine/time/animation_player.h"
#include "tests/kit.h"

// Every scene in the data must live through its first second and leave again without a warning.
TEST(EveryScene, lives_for_a_second) {
	int scenes = 0;
	for (Id path : TestTree().resources().paths_in("")) {
		LogCapture log;
		TestTree tree;
		if (!tree.resources().load<PackedScene>(path)) continue;
		scenes++;
		Ref<Node> scene = tree.add_scene(path);
		tree.step(1);
		if (scene) scene->free_now(); // some scenes have already freed themselves
		tree.step(0.1);
		for (auto& line : log.lines()) EXPECT_EQ(line.level, LogLevel::Info) << path.str() << ": " << line.text;
	}
	EXPECT_GT(scenes, 0);
}

// Everything that an animation names must exist: nodes, fields, functions and resources, even in clips that aren't
// played at first.
TEST(EveryScene, fits_its_animations) {
	TestTree tree;
	for (Id path : tree.resources().paths_in("")) {
		if (!tree.resources().load<PackedScene>(path)) continue;
		Node& scene = tree.add_scene(path);
		auto check = [&](Node& node) {
			auto player = dynamic_cast<AnimationPlayer*>(&node);
			if (!player) return;
			for (auto& problem : player->problems()) ADD_FAILURE() << path.text() << ": " << problem;
		};
		scene.each(check, true);
		scene.free_now();
	}
}

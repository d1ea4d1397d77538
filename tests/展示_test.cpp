/*
 * Runs the demo scene without a player for two minutes, then taps its buttons as a player would,
 * and checks counters, node numbers and button states.
 */
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "objects/screen/展示/展示.h"
#include "objects/screen/展示/展示英雄.h"
#include "tests/kit.h"

// The demo lives by itself: slimes come, are beaten and leave coins, which are counted.
TEST(展示, a_minute_in_the_meadows) {
	TestTree tree;
	auto& 场景 = tree.add_scene<展示>("试验/展示");
	int 命中 = 0, 被撞 = 0;
	// Hits are counted by the scenes that show them, as each is added to the tree.
	tree.node_added.connect(场景, [&](Node& node) { 命中 += node.scene_path() == "试验/展示/命中"; });
	场景.英雄->受伤.connect(场景, [&] { 被撞++; });
	tree.step(60);
	EXPECT_GT(命中, 20);
	EXPECT_GT(被撞, 0);
	EXPECT_GT(场景.英雄->position().x, 500);
	EXPECT_GT(场景.金币(), 10);
	EXPECT_EQ(场景.金币数->text(), std::to_string(场景.金币()));
	// What comes goes again.
	int nodes = Node::count();
	// A second minute may leave some more nodes than the first, but fewer than 100, so what is
	// spawned can't pile up.
	tree.step(60);
	EXPECT_LT(Node::count(), nodes + 100);
}

TEST(展示, the_player_sends_a_slime_and_beats_it) {
	TestTree tree;
	auto& 场景 = tree.add_scene<展示>("试验/展示");
	tree.step(0.5);
	int 以前 = tree.group_size("史莱姆");
	tree.tap(场景.名单->child<Button>("壮实")->screen_rect().center());
	EXPECT_EQ(tree.group_size("史莱姆"), 以前 + 1);
	tree.tap(场景.旋风斩->screen_rect().center());
	EXPECT_TRUE(场景.旋风斩->disabled());
	// Longer than the skill's cool-down, after which the button works again.
	tree.step(3.5);
	EXPECT_FALSE(场景.旋风斩->disabled());
	tree.tap(场景.暂停->screen_rect().center());
	EXPECT_TRUE(tree.paused());
	tree.tap(场景.暂停->screen_rect().center());
	EXPECT_FALSE(tree.paused());
}

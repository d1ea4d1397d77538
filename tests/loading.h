#pragma once
#include "code/前台/loading_screen.h"
#include "tests/kit.h"

// Steps until the loading screen has finished: the new scene is there, or the old one is back.
inline void finish_loading(TestTree& tree) {
	auto page = singleton<LoadingScreen>(tree.root());
	for (int frames = 0; page->加载中() && frames < 60 * 10; frames++) tree.step(Tree::fixed_step);
	EXPECT_FALSE(page->加载中());
}

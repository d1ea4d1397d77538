#pragma once
#include "code/前台/loading_screen.h"
#include "tests/kit.h"

// Whoever has asked for another scene gets it now, or the old one back.
inline void finish_loading(TestTree& tree) {
	auto page = singleton<LoadingScreen>(tree.root());
	for (int frames = 0; page->加载中() && frames < 60 * 10; frames++) tree.step(Tree::fixed_step);
	EXPECT_FALSE(page->加载中());
}

#pragma once
#include "engine/tree/tree.h"

// Tools play scenes without the game's singletons, so a lab adds those that it needs.
template <class T> void 补上单例(const Node& 试验, Id 名称) {
	if (!singleton<T>(试验)) 试验.tree()->root().make_child<T>(名称);
}

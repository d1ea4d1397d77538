/*
 * Decides whether a panel may open by itself, and lets a routine wait until it may.
 */
#include "objects/组件/通用/自行弹出.h"
#include "code/前台/end_screen.h"
#include "code/前台/场景加载.h"
#include "engine/time/routines.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"

bool 弹出处被占用(const Node& 面板) {
	auto 场所 = 面板.ancestor<弹出场所>();
	// A panel outside any 弹出场所 never finds its place taken.
	return 场所 && 场所->被占用(面板);
}

bool 可自行弹出(const Node& 面板) {
	auto 加载页 = singleton<场景加载>(面板);
	auto 结局 = singleton<EndScreen>(面板);
	return !(加载页 && 加载页->加载中()) && !(结局 && 结局->获取当前阶段() != EndScreen::展示阶段::隐藏) &&
	       面板.tree()->layout().pointer().idle() && !弹出处被占用(面板);
}

Task<> 轮到自行弹出(Ref<Node> 面板) {
	// All conditions are tested again after each frame; if they hold at the start, there is no
	// wait.
	while (!可自行弹出(*面板))
		if (!co_await next_frame()) co_return;
}

#include "objects/组件/营地/自行弹出.h"
#include "objects/组件/营地/每日宝箱奖励面板.h"
#include "objects/组件/通用/开合面板.h"

bool 可自行弹出(const Node& 面板) {
	auto 营地 = 面板.ancestor<CanvasNode>();
	if (营地 && !营地->visible_in_tree()) return false;
	return !面板.parent()->first([](Node& 一个) {
		auto 控件 = dynamic_cast<Control*>(&一个);
		bool 是面板 = dynamic_cast<开合面板*>(控件) || dynamic_cast<每日宝箱奖励面板*>(控件);
		return 是面板 && 控件->visible_in_tree();
	});
}

#pragma once
#include "engine/time/tween.h"
#include "engine/ui/control.h"

// Panels of stations take the place of the skill boards: the boards slide away when such a panel opens, and come back
// after it has closed. The boards are the child "技能面板节点" of the battle's HUD.
class 技能面板滑动 {
public:
	double 下收距离 = 78, 动画时长 = 0.48, 回弹幅度 = 8;

	void 隐藏(Node& 面板, const Node* 主视口窗); // does nothing if the boards aren't visible
	const Tween& 显示(Node& 面板);               // does nothing if 隐藏 hasn't hidden the boards

private:
	Ref<Control> _节点;                             // the boards that 隐藏 has hidden
	std::optional<std::pair<double, double>> _原状; // the boards' shift and opacity before their first movement
	Tween _补间;
};

#pragma once
#include "engine/time/tween.h"
#include "engine/ui/control.h"

// Panels of stations stand where the skill boards are: these slide away while one is open, and come back after it. The
// boards are the child "技能面板节点" of the battle's HUD.
class 技能面板滑动 {
public:
	double 下收距离 = 78, 动画时长 = 0.48, 回弹幅度 = 8;

	void 隐藏(Node& 面板, const Node* 主视口窗); // nothing where none are to be seen
	const Tween& 显示(Node& 面板);               // nothing where it has hidden none

private:
	Ref<Control> _节点;                             // that it has hidden
	std::optional<std::pair<double, double>> _原状; // shift and opacity, from when they first move
	Tween _补间;
};

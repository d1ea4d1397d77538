#pragma once
#include "engine/time/task.h"
#include "engine/time/tween.h"
#include "engine/ui/boxes.h"
#include "objects/组件/战斗/弹窗.h"

class AnimationPlayer;
class Button;

// What the party does at a camp: rest, put the backpack in order, go on. The game runs on meanwhile, and the skill
// boards, whose place it takes, come back when the party leaves.
class 整顿面板 : public Panel, public 站点弹窗 {
public:
	整顿面板();
	void 打开(Node2D& 角色, 站点控制器& 控制器) override;

	Ref<CanvasNode> 整顿状态界面;      // what is shown and hidden; the skill boards stand beside it
	Ref<AnimationPlayer> 整顿面板动画; // without it, or without one of the clips, the panel is simply shown and hidden
	Ref<Button> 休息按钮, 整备按钮, 出发按钮, 自动休整按钮;
	bool 打开整顿时隐藏技能面板 = true;
	double 技能面板下收距离 = 78, 技能面板动画时长 = 0.48, 技能面板回弹幅度 = 8;

	void ready() override;
	FIELDS(整顿面板, Panel, 整顿状态界面, 整顿面板动画, 休息按钮, 整备按钮, 出发按钮, 自动休整按钮,
	       打开整顿时隐藏技能面板, 技能面板下收距离, 技能面板动画时长, 技能面板回弹幅度)

private:
	// --- What the player presses
	void 休息();
	bool 整备();
	void 切换自动休整();
	void 出发();

	void 自动休整();
	void 刷新自动休整文本();
	void 启用按钮(bool 启用);
	Task<> 离开();
	void 结束停留();

	// --- The skill boards
	Control* 技能面板节点() const;
	void 隐藏技能面板();
	void 显示技能面板();

	Ref<站点控制器> _当前控制器;
	bool _正在关闭 = false;

	struct 静止状态 {
		double 偏移, 不透明度;
	};
	std::optional<静止状态> _技能面板初始状态; // from when they first move
	bool _整顿会话隐藏了技能面板 = false;
	Tween _技能面板补间;
};

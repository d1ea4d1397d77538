#pragma once
#include "engine/time/task.h"
#include "engine/ui/boxes.h"
#include "objects/组件/战斗/弹窗.h"
#include "objects/组件/战斗/技能面板滑动.h"

class AnimationPlayer;
class Button;

// The panel of a camp: the party rests, sorts the backpack, or goes on. The game runs on meanwhile. The panel takes the
// place of the skill boards until the party leaves.
class 整顿面板 : public Panel, public 站点弹窗 {
public:
	整顿面板();
	void 打开(Node2D& 角色, 站点控制器& 控制器) override;

	Ref<CanvasNode> 整顿状态界面;      // the node that is shown and hidden; a sibling of the skill boards
	Ref<AnimationPlayer> 整顿面板动画; // without it, or without one of its clips, the panel is simply shown or hidden
	Ref<Button> 休息按钮, 整备按钮, 出发按钮, 自动休整按钮;
	Res<ButtonLook> 下一步外观; // look of the button to press next: first 休息按钮, then 出发按钮

	void ready() override;
	FIELDS(整顿面板, Panel, 整顿状态界面, 整顿面板动画, 休息按钮, 整备按钮, 出发按钮, 自动休整按钮, 下一步外观)

private:
	// --- The player's actions
	void 休息();
	bool 整备();
	void 切换自动休整();
	void 出发();

	void 自动休整();
	void 刷新自动休整文本();
	void 启用按钮(bool 启用);
	void 突出下一步(bool 已休息);
	Task<> 离开();
	void 结束停留();

	Ref<站点控制器> _当前控制器;
	bool _正在关闭 = false;
	技能面板滑动 _技能面板;
};

#pragma once
#include "engine/time/task.h"
#include "engine/ui/control.h"
#include "objects/组件/战斗/弹窗.h"
#include "objects/组件/战斗/技能面板滑动.h"

class Button;
class Label;
class MagicForgeController;
class 治炼页;

// The magic forge's screen. From its main page the player goes to a page for each kind of work, above the open
// backpack, or to a page with advice. The game runs on meanwhile. The panel takes the place of the skill boards until
// the party leaves. The results of the forge are shown by 宝箱开启界面.
class 魔法治炼界面 : public Control, public 魔法治炼弹窗 {
public:
	魔法治炼界面();
	void 打开(Node2D& 角色, 站点控制器& 控制器) override;
	bool 产出将至() const override { return _出炉.running(); }

	// Each page opens and closes with the clips 打开 and 关闭 of its child 动画.
	Ref<Control> 治炼主控面板, 魔法治炼提示面板;
	std::vector<Ref<治炼页>> 功能页列表;
	std::vector<Ref<Button>> 功能按钮列表; // buttons on the main page, one for each page in 功能页列表
	Ref<Button> 注意按钮, 提示返回按钮, 出发按钮;
	Ref<Label> 锻砂标签; // sand in the player's backpack

	double 产出卡牌打开延迟 = 0.6; // seconds before the results are shown, while the forge can be heard

	void ready() override;
	void exit() override { 结束停留(); }
	FIELDS(魔法治炼界面, Control, 治炼主控面板, 魔法治炼提示面板, 功能页列表, 功能按钮列表, 注意按钮, 提示返回按钮,
	       出发按钮, 锻砂标签, 产出卡牌打开延迟)

private:
	void 刷新锻砂();

	// --- Pages
	Task<> 到达();
	Task<> 展开(); // opens `_当前页`
	Task<> 播放(Id 动画名, bool 打开);
	Task<> 换页(Ref<Control> 到);
	void 去(Control& 页);
	void 返回(治炼页& 页);

	// --- The forge's work
	void 动手(治炼页& 页);
	Task<> 挑选候选();
	void 回到当前页();

	// --- Departure from the forge
	void 出发();
	void 站点已完成();
	Task<> 离开();
	void 结束停留();

	Ref<MagicForgeController> _熔炉; // null once the party leaves
	Ref<Control> _当前页;
	bool _忙碌 = false; // while true, the panel ignores its buttons
	RoutineToken _步骤;
	Routine _出炉; // runs from the forge's work until its results are shown
	技能面板滑动 _技能面板;
};

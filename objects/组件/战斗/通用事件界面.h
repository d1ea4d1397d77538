#pragma once
#include "engine/time/task.h"
#include "engine/ui/control.h"
#include "objects/组件/战斗/弹窗.h"
#include "objects/组件/战斗/技能面板滑动.h"

class AnimationPlayer;
class Button;
class EndTypewriterLabel;
class Label;
class 事件选项;
class 通用事件;
struct 通用事件界面状态;

// The panel of a choice event: its options, and then the result of the chosen one. The panel is the same for all
// events: each event supplies the texts and options, and handles each press. The game runs on meanwhile. The panel
// takes the place of the skill boards until it closes. Its movements are clips in the data.
class 通用事件界面 : public Control, public 站点弹窗 {
public:
	通用事件界面();
	void 打开(Node2D& 角色, 站点控制器& 控制器) override;
	void 关闭() override;

	Ref<Label> 标题标签, 正文标签, 资源提示标签, 结果标签;
	Ref<Control> 故事面板;      // contains 标题标签, 正文标签 and 资源提示标签
	Ref<CanvasNode> 资源提示栏; // hidden if the event has no hint about resources
	Ref<EndTypewriterLabel> 正文打字机, 资源提示打字机;
	Ref<CanvasNode> 选择页面, 结果页面;
	std::vector<Ref<事件选项>> 选项按钮; // an event has no more options than these
	Ref<Button> 确认按钮, 继续按钮;
	Ref<AnimationPlayer> 动画;
	double 正文每字时间 = 0.03, 资源提示每字时间 = 0.025; // seconds

	void ready() override;
	FIELDS(通用事件界面, Control, 标题标签, 正文标签, 资源提示标签, 结果标签, 故事面板, 资源提示栏, 正文打字机,
	       资源提示打字机, 选择页面, 结果页面, 选项按钮, 确认按钮, 继续按钮, 动画, 正文每字时间, 资源提示每字时间)

private:
	void 刷新(const 通用事件界面状态& 状态);
	void 显示资源提示(const std::string& 文本);
	void 显示页面(bool 有结果);
	Task<> 播放(Id 动画名);
	Task<> 出场();
	Task<> 换页();
	Task<> 退场();

	void 选择(事件选项* 选项);
	void 确认();
	void 继续();

	Ref<通用事件> _事件; // null once the panel closes
	RoutineToken _步骤;
	bool _动画中 = false; // while true, nothing can be chosen
	bool _有结果 = false;
	技能面板滑动 _技能面板;
};

#pragma once
#include "engine/core/id.h"
#include "engine/core/math.h"
#include "engine/time/tween.h"

class AnimationPlayer;
class CanvasNode;
class Control;

// The small motions that panels and buttons share. They run on in a pause, and one that is asked for again begins anew.
//
//     动效::摇晃(*this);                                    // a round button was pressed
//     动效::开合(*this, 动画.get(), "打开休整面板", true);  // a panel opens
//     背景遮罩->淡入();                                     // and what is behind it darkens (遮罩.h)
//
// How panels come and go stands in data/动画/面板.yaml, in two kinds: 弹出 and 收起, 滑入 and 滑出. A panel gives them
// the names that it plays them by, or has clips of its own in their place:
//
//     休整面板:
//       类: …
//       pause_mode: AlwaysRuns
//       visible: false
//       子:
//         动画: { 类: AnimationPlayer, clips: { 打开休整面板: 动画/面板/弹出, 关闭休整面板: 动画/面板/收起 } }
namespace 动效 {

// Tips over by so many degrees and springs back.
void 摇晃(Control& 节点, double 幅度 = 8, double 时长 = 0.35);

// Adds swings to and fro, which die down towards a share of the first one. Degrees; below 0 they begin to the left.
void 加摆动(Tween& 补间, double 角度, double 末次比例, int 次数, double 单次时间);

// What stands for something that has just acted swells or shrinks, swings and settles, from how it stands now.
struct 触发动作 {
	double 缩放, 缩放时间;
	double 角度;
	double 末次比例 = 0.3;
	int 次数;
	double 单次摆动时间, 收回时间;
	std::optional<Color> 闪烁颜色 = {}; // meanwhile
};
Tween 触发(Control& 控件, const 触发动作& 动作, TimeOptions 时间 = {});
void 停止触发(Control& 控件, const Tween& 补间); // it stands as if nothing had been

// For what comes unasked and waits before it takes a press (press_after): it begins to wait, and fades in at the end.
void 浮现(Control& 节点);

// Plays the clip that shows or hides a panel; at once, only its end is seen. A panel that is closing already goes on
// with that. Without such a clip the panel is simply shown or hidden.
void 开合(CanvasNode& 面板, AnimationPlayer* 动画, Id 动画名, bool 打开, bool 立即完成 = false);

}

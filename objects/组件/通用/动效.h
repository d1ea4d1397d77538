#pragma once
#include "engine/core/id.h"
#include "engine/core/math.h"
#include "engine/time/tween.h"

class AnimationPlayer;
class CanvasNode;
class Control;

// Small animations that panels and buttons share. They run on in a pause; calling one again restarts it.
//
//     动效::摇晃(*this);                                    // a round button was pressed
//     动效::开合(*this, 动画.get(), "打开休整面板", true);  // a panel opens
//     背景遮罩->淡入();                                     // and what is behind it darkens (遮罩.h)
//
// The clips with which panels open and close are in data/动画/面板.yaml: 弹出 and 收起, or 滑入 and 滑出. A panel's
// AnimationPlayer lists them under the names by which the panel plays them, or lists clips of its own instead:
//
//     休整面板:
//       类: …
//       pause_mode: AlwaysRuns
//       visible: false
//       子:
//         动画: { 类: AnimationPlayer, clips: { 打开休整面板: 动画/面板/弹出, 关闭休整面板: 动画/面板/收起 } }
namespace 动效 {

// Tilts by `幅度` degrees and springs back.
void 摇晃(Control& 节点, double 幅度 = 8, double 时长 = 0.35);

// Adds swings to and fro. They shrink from `角度` towards `角度` × `末次比例`. `角度` is in degrees; a negative angle
// lets the first swing go to the left.
void 加摆动(Tween& 补间, double 角度, double 末次比例, int 次数, double 单次时间);

// Shows that an item or a skill has just acted: its control grows or shrinks by 缩放, swings, and returns to normal.
struct 触发动作 {
	double 缩放, 缩放时间;
	double 角度;
	double 末次比例 = 0.3;
	int 次数;
	double 单次摆动时间, 收回时间;
	std::optional<Color> 闪烁颜色 = {}; // colour during the animation
};
Tween 触发(Control& 控件, const 触发动作& 动作, TimeOptions 时间 = {});
void 停止触发(Control& 控件, const Tween& 补间); // resets scale, rotation and colour

// For controls that appear without the player's request. The control ignores presses for `press_after` seconds, and
// fades in towards the end of that time.
void 浮现(Control& 节点);

// Plays the clip that shows or hides a panel; `立即完成` jumps to its end. A closing clip that already plays isn't
// restarted. Without such a clip the panel is simply shown or hidden.
void 开合(CanvasNode& 面板, AnimationPlayer* 动画, Id 动画名, bool 打开, bool 立即完成 = false);

}

/*
 * Builds tweens for tilting, swinging and fading controls, and plays the clips of panels. Steps
 * after `then` wait for the earlier ones, while steps without it run together.
 */
#include "objects/组件/通用/动效.h"
#include "engine/time/animation_player.h"
#include "engine/ui/control.h"

namespace 动效 {

// These functions don't store their tweens. Nobody has to stop an old tween, since a new tween on the same field
// replaces it.
constexpr TimeOptions 暂停时继续{.pause = PauseRule::RunsOn};
constexpr double 每度 = std::numbers::pi / 180;

void 摇晃(Control& 节点, double 幅度, double 时长) {
	节点.set_pivot({0.5, 0.5});
	节点.set_rotation(0);
	tween(节点, 暂停时继续)
	    .to("rotation", 幅度 * 每度, 时长 * 0.4)
	    .from(0)
	    .ease(Ease::QuadOut)
	    .then()
	    .to("rotation", 0, 时长 * 0.6)
	    .ease(Ease::BackOut);
}

void 加摆动(Tween& 补间, double 角度, double 末次比例, int 次数, double 单次时间) {
	for (int 第几次 = 0; 第几次 < 次数; 第几次++) {
		const double 摆幅 = lerp(1.0, 末次比例, double(第几次) / 次数) * (第几次 % 2 ? -1 : 1);
		补间.then().to("rotation", 角度 * 摆幅 * 每度, 单次时间).ease(Ease::SineInOut);
	}
}

Tween 触发(Control& 控件, const 触发动作& 动作, TimeOptions 时间) {
	auto 补间 = tween(控件, 时间);
	auto 变色 = [&](Color 颜色, double 时长) {
		if (!动作.闪烁颜色) return;
		// The channels are animated one by one, so that the alpha of the control is left alone.
		for (auto [分量, 值] : {std::pair(Id("tint.r"), 颜色.r), {Id("tint.g"), 颜色.g}, {Id("tint.b"), 颜色.b}})
			补间.to(分量, 值, 时长).ease(Ease::SineOut);
	};
	补间.to("scale", Vec2{1, 1} * 动作.缩放, 动作.缩放时间).ease(动作.缩放 < 1 ? Ease::BackIn : Ease::BackOut);
	变色(动作.闪烁颜色.value_or(Color()), 动作.缩放时间);
	加摆动(补间, 动作.角度, 动作.末次比例, 动作.次数, 动作.单次摆动时间);
	补间.then().to("rotation", 0, 动作.单次摆动时间).ease(Ease::SineOut);
	补间.then().to("scale", Vec2{1, 1}, 动作.收回时间).ease(Ease::BackOut);
	变色({}, 动作.收回时间);
	return 补间;
}

void 停止触发(Control& 控件, const Tween& 补间) {
	补间.stop();
	控件.set_scale({1, 1});
	控件.set_rotation(0);
	控件.tint = Color().with_alpha(控件.tint.a);
}

void 浮现(Control& 节点) {
	constexpr double 淡入时长 = 0.2;
	节点.meaning_changed();
	节点.tint.a = 0;
	tween(节点, real_time)
	    .to("tint.a", 1, 淡入时长)
	    .ease(Ease::QuadOut)
	    .delay(std::max(节点.press_after - 淡入时长, 0.0));
}

void 开合(CanvasNode& 面板, AnimationPlayer* 动画, Id 动画名, bool 打开, bool 立即完成) {
	// The rest of a double tap must not press anything on the closing panel.
	if (auto 控件 = dynamic_cast<Control*>(&面板); 控件 && !打开) 控件->meaning_changed();
	const bool 正在关闭 = !打开 && 动画 && 动画->playing() && 动画->current() == 动画名;
	// The clip is started inside this condition, and if that fails the visibility is set directly.
	// A closing clip that already plays skips both, but can still be jumped to its end.
	if (!正在关闭 && (!动画 || !动画->play_posed(动画名)))
		面板.set_visible(打开);
	else if (立即完成)
		动画->jump_to_end();
}

}

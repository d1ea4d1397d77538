#include "objects/组件/通用/动效.h"
#include "engine/time/animation_player.h"
#include "engine/time/tween.h"
#include "engine/ui/button.h"

namespace 动效 {

// Of two tweens on one field the later one wins, so none of these has to be kept to be stopped.
constexpr TimeOptions 暂停时继续{.pause = PauseRule::RunsOn};

void 摇晃(Control& 节点, double 幅度, double 时长) {
	节点.set_pivot({0.5, 0.5});
	节点.set_rotation(0);
	tween(节点, 暂停时继续)
	    .to("rotation", 幅度 * std::numbers::pi / 180, 时长 * 0.4)
	    .from(0)
	    .ease(Ease::QuadOut)
	    .then()
	    .to("rotation", 0, 时长 * 0.6)
	    .ease(Ease::BackOut);
}

void 按下偏移(Control& 内容, bool 按下, double 像素, double 时长) {
	if (像素 <= 0) return;
	tween(内容, 暂停时继续).to("shift.y", 按下 ? 像素 : 0, std::max(时长, 0.0)).ease(Ease::QuadOut);
}

void 随按下偏移(Button& 按钮, Control& 内容, double 像素, double 时长) {
	按钮.went_down.connect(内容, [&内容, 像素, 时长] { 按下偏移(内容, true, 像素, 时长); });
	按钮.went_up.connect(内容, [&内容, 像素, 时长] { 按下偏移(内容, false, 像素, 时长); });
}

void 浮现(Control& 节点, double 延迟, double 时长) {
	节点.tint.a = 0;
	节点.set_pause_mode(PauseMode::Disabled);
	tween(*节点.parent(), {.scaled = false, .pause = PauseRule::RunsOn})
	    .to(节点, "tint.a", 1, 时长)
	    .ease(Ease::QuadOut)
	    .delay(延迟)
	    .then()
	    .call([谁 = Ref(节点)] {
		    bool 已浮现 = 谁 && 谁->tint.a >= 1; // or else it has begun anew
		    if (已浮现) 谁->set_pause_mode(PauseMode::Inherit);
	    });
}

void 开合(CanvasNode& 面板, AnimationPlayer* 动画, Id 动画名, bool 打开, bool 立即完成) {
	if (!动画 || !动画->play_posed(动画名))
		面板.set_visible(打开);
	else if (立即完成)
		动画->jump_to_end();
}

}

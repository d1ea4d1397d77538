/*
 * Raises a count with each 敌人死亡 signal and restarts the timer; a timeout or the start of an event
 * clears the count. Only a timeout leaves a count to resume, which the next kill restores if the
 * fade-out clip is still playing.
 */
#include "objects/组件/战斗/连击文本.h"
#include "code/事件系统/事件进程.h"
#include "code/核心/game.h"
#include "engine/time/animation_player.h"
#include "engine/time/timer.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"

DEFINE_FIELDS(连击文本, field_range("连击持续时间", 0.1, 30), field_operation<&连击文本::增加连击>("增加连击"))

namespace {
struct 等级 {
	int 门槛;
	Id 过渡动画, 动画; // 过渡动画 plays for the kill that reaches the level, 动画 for later kills
};
constexpr 等级 等级表[] = {
    {0, {}, {}},
    {10, "连击数增加_初级过渡", "连击数增加_中级"},
    {15, "连击数增加_中级过渡", "连击数增加_高级"},
    {22, "连击数增加_超级过渡", "连击数增加_超级"},
};

int 等级于(int 连击数) {
	// For a count of 12, upper_bound finds the threshold 15, and the entry before it, index 1, is
	// the level reached.
	return int(std::ranges::upper_bound(等级表, 连击数, {}, &等级::门槛) - std::begin(等级表)) - 1;
}
}

void 连击文本::ready() {
	set_visible(false);
	连击计时器->timeout.connect(*this, &连击文本::清除连击, true);
	if (auto game = singleton<Game>(*this)) game->敌人死亡.connect(*this, &连击文本::增加连击);
	if (auto 进程 = singleton<事件进程>(*this)) 进程->事件开始.connect(*this, &连击文本::清除连击, false);
}

void 连击文本::增加连击() {
	中断消失动画并续击();
	_连击数++;
	连击计时器->start(连击持续时间);
	动画播放器->play_posed(增加动画());
	文本标签->set_text(std::to_string(_连击数));
}

void 连击文本::中断消失动画并续击() {
	if (动画播放器->playing() && 动画播放器->current() == "连击消失") {
		动画播放器->stop();
		_连击数 = _消失前连击数;
		// The level is restored too, so that going on from 12 to 13 doesn't play the transition to
		// level 1 again.
		_等级 = 等级于(_连击数);
	}
	_消失前连击数 = 0;
}

Id 连击文本::增加动画() {
	bool 升级 = 等级于(_连击数) > _等级;
	_等级 = 等级于(_连击数);
	if (_等级 > 0) return 升级 ? 等级表[_等级].过渡动画 : 等级表[_等级].动画;
	return _连击数 > 1 && visible() ? Id("连击数增加") : Id("连击出现");
}

void 连击文本::清除连击(bool 允许续击) {
	连击计时器->stop();
	_消失前连击数 = 允许续击 ? _连击数 : 0;
	_等级 = 0;
	if (std::exchange(_连击数, 0) > 0)
		动画播放器->play("连击消失");
	else {
		动画播放器->stop();
		set_visible(false);
	}
}

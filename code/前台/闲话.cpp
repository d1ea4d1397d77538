/*
 * Runs one remark at a time as a routine held by _这句; 住口 ends it and resets the label.
 */
#include "code/前台/闲话.h"
#include "engine/system/text.h"
#include "engine/time/routines.h"
#include "engine/ui/label.h"

DEFINE_FIELDS(闲话, field_range("每字时间", 0, 1), field_range("跳动等待", 0, 5), field_range("完成后停留时间", 0, 60),
              field_range("淡入时间", 0, 2), field_range("淡出时间", 0, 2))

Routine 闲话::说(const std::string& 文本) {
	std::string 内容(trimmed(文本));
	auto 标签 = 目标();
	// A blank text returns before 住口, so a remark in progress goes on.
	if (内容.empty() || !标签) return {};
	// Must come before the label is shown, because it hides the label and sets its alpha to 0,
	// where the fade begins.
	住口();
	标签->set_visible(true);
	return start(说完(std::move(内容)), _这句);
}

void 闲话::住口() {
	_这句.move_on();
	_渐变.stop();
	取消播放并清空();
	auto 标签 = 目标();
	if (!标签) return;
	标签->set_visible(false);
	标签->tint.a = 0;
}

Task<> 闲话::说完(std::string 文本) {
	if (!co_await 渐变(1, 淡入时间)) co_return;
	播放打字机(文本, 每字时间, true, 跳动等待);
	if (!co_await wait_for(打字完成)) co_return;
	if (!co_await wait_seconds(完成后停留时间, real_time)) co_return;
	if (co_await 渐变(0, 淡出时间)) 住口();
}

Task<bool> 闲话::渐变(double 不透明度, double 秒数) {
	_渐变 = tween(*this, {.pause = PauseRule::RunsOn}).to(*目标(), "tint.a", 不透明度, 秒数).ease(Ease::SineInOut);
	co_return co_await wait_for(_渐变);
}

/*
 * Speaks random lines while the page is visible, by a timed loop or on a press. Both use 说一句,
 * which records the text and time for the next choice and the cooldown.
 */
#include "code/前台/情趣文本控制器.h"
#include "code/前台/换一句.h"
#include "engine/system/clock.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "engine/ui/control.h"
#include "engine/ui/input_event.h"

DEFINE_FIELDS(情趣文本控制器, field_range("首次延迟", 0, 60), field_range("自动间隔", 0, 300),
              field_range("冷却时间", 0, 60))

void 情趣文本控制器::ready() {
	闲话::ready();
	if (!触发区域) return;
	触发区域->pointed.connect(*this, [this](InputEvent& event) {
		if (event.kind == InputEvent::Kind::Press && event.main_button()) 尝试手动显示();
	});
	触发区域->became_hidden.connect(*this, &情趣文本控制器::停止战斗页互动);
	触发区域->became_visible.connect(*this, &情趣文本控制器::开始战斗页互动);
}

void 情趣文本控制器::开始战斗页互动() {
	// A repeated call while active changes nothing, so the first delay doesn't start over.
	if (!std::exchange(_互动已激活, true)) 自动播放(首次延迟);
}

void 情趣文本控制器::停止战斗页互动() {
	if (!std::exchange(_互动已激活, false)) return;
	_自动.move_on();
	住口();
}

void 情趣文本控制器::尝试手动显示() {
	if (!_互动已激活) return;
	const auto 现在 = tree()->clock().milliseconds();
	if (_上次显示毫秒 && double(现在 - *_上次显示毫秒) < 冷却时间 * 1000) return;
	说一句();
	// Restarts the loop with the full interval, so that no automatic line follows right after a
	// tapped one.
	自动播放(自动间隔);
}

void 情趣文本控制器::自动播放(double 延迟) {
	_自动.move_on();
	start(循环(延迟), _自动);
}

Task<> 情趣文本控制器::循环(double 延迟) {
	while (co_await wait_seconds(延迟, {.scaled = false, .pause = PauseRule::RunsOn})) {
		(void)co_await wait_for(说一句());
		延迟 = 自动间隔;
	}
}

Routine 情趣文本控制器::说一句() {
	_上次文本 = 换一句(文本列表, _上次文本, tree()->random());
	_上次显示毫秒 = tree()->clock().milliseconds();
	return 说(_上次文本);
}

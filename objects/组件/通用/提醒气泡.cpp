/*
 * Fades a hint in once, lets its child 浮动节点 bob it, and fades it out after a timed wait or a
 * press. Both ways lead through 隐藏, which hides the panel and ends the bobbing only when the
 * fade-out is over.
 */
#include "objects/组件/通用/提醒气泡.h"
#include "engine/time/routines.h"
#include "engine/time/tween.h"
#include "engine/ui/input_event.h"
#include "objects/组件/通用/浮动节点.h"

DEFINE_FIELDS(提醒气泡, field_range("显示时长", 0.1, 30), field_range("渐变时长", 0, 1))

bool 提醒气泡::显示() {
	if (std::exchange(_已显示过, true)) return false;
	set_visible(true);
	浮动(true);
	tween(*this).to("tint.a", 1, 渐变时长).from(0);
	start(稍后隐藏(), _展示);
	return true;
}

Task<> 提醒气泡::稍后隐藏() {
	// The wait includes the fade-in, so by default it lasts 0.3 + 7 seconds.
	if (co_await wait_seconds(渐变时长 + 显示时长, {.pause = PauseRule::Stops})) 隐藏();
}

void 提醒气泡::隐藏() {
	if (!visible()) return;
	_展示.move_on();
	tween(*this).to("tint.a", 0, 渐变时长).then().call([this] {
		set_visible(false);
		浮动(false);
	});
}

void 提醒气泡::浮动(bool 开始) {
	if (auto 浮动 = first<浮动节点>()) 开始 ? 浮动->开始浮动() : 浮动->停止浮动();
}

void 提醒气泡::pointer(InputEvent& event) {
	if (event.kind != InputEvent::Kind::Press) return;
	event.handle();
	隐藏();
}

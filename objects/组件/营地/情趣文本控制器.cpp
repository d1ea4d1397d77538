#include "code/前台/换一句.h"
#include "code/前台/闲话.h"
#include "engine/system/clock.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "engine/ui/input_event.h"
#include "objects/组件/营地/菜单页签.h"

namespace {
// Banter on the battle page of the camp, while the player lingers there: a line now and then, and one when he taps the
// page beside its buttons. It is silent while the loading page hides the camp.
class 情趣文本控制器 : public 闲话 {
public:
	情趣文本控制器() { 完成后停留时间 = 4; }

	double 首次延迟 = 5, 自动间隔 = 50; // seconds
	double 冷却时间 = 10;               // seconds from the start of a line until a tap can call up another one
	std::vector<std::string> 文本列表;
	Ref<Control> 触发区域; // the part of the page that can be tapped
	Ref<菜单页签> 页签;

	void ready() override;
	FIELDS(情趣文本控制器, 闲话, 首次延迟, 自动间隔, 冷却时间, 文本列表, 触发区域, 页签)

private:
	void 开始战斗页互动();
	void 停止战斗页互动();
	void 尝试手动显示();
	void 自动播放(double 延迟);
	Task<> 循环(double 延迟);
	Routine 说一句();

	bool _互动已激活 = false;
	RoutineToken _自动;
	std::optional<std::int64_t> _上次显示毫秒;
	std::string _上次文本;
};

DEFINE_FIELDS(情趣文本控制器, field_range("首次延迟", 0, 60), field_range("自动间隔", 0, 300),
              field_range("冷却时间", 0, 60))

void 情趣文本控制器::ready() {
	闲话::ready();
	触发区域->pointed.connect(*this, [this](InputEvent& event) {
		if (event.kind == InputEvent::Kind::Press && event.main_button()) 尝试手动显示();
	});
	触发区域->became_visible.connect(*this, &情趣文本控制器::开始战斗页互动);
	触发区域->became_hidden.connect(*this, &情趣文本控制器::停止战斗页互动);
	if (!页签) return;
	// The banter stops as soon as the player leaves the page, not only when the page is hidden.
	页签->菜单页签变化.connect(*this, [this](菜单页 页) { 页 == 菜单页::战斗 ? 开始战斗页互动() : 停止战斗页互动(); });
}

void 情趣文本控制器::开始战斗页互动() {
	if (!std::exchange(_互动已激活, true)) 自动播放(首次延迟);
}

void 情趣文本控制器::停止战斗页互动() {
	if (!std::exchange(_互动已激活, false)) return;
	_自动.move_on();
	住口();
}

void 情趣文本控制器::尝试手动显示() {
	const auto 现在 = tree()->clock().milliseconds();
	if (!_互动已激活 || (_上次显示毫秒 && double(现在 - *_上次显示毫秒) < 冷却时间 * 1000)) return;
	说一句();
	自动播放(自动间隔);
}

void 情趣文本控制器::自动播放(double 延迟) {
	_自动.move_on();
	start(循环(延迟), _自动);
}

Task<> 情趣文本控制器::循环(double 延迟) {
	while (co_await wait_seconds(延迟, real_time)) {
		(void)co_await wait_for(说一句());
		延迟 = 自动间隔;
	}
}

Routine 情趣文本控制器::说一句() {
	_上次显示毫秒 = tree()->clock().milliseconds();
	return 说(_上次文本 = 换一句(文本列表, _上次文本, tree()->random()));
}
}

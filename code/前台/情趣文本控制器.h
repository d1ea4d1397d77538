#pragma once
#include "code/前台/闲话.h"

class Control;

// Banter on the battle page of the camp, while the player lingers there: a line now and then, and one when he taps the
// page beside its buttons. Nobody hears it while the camp is hidden behind the loading page.
class 情趣文本控制器 : public 闲话 {
public:
	情趣文本控制器() { 完成后停留时间 = 4; }
	void 开始战斗页互动();
	void 停止战斗页互动();
	void 尝试手动显示(); // not too soon after the last line

	double 首次延迟 = 5, 自动间隔 = 50, 冷却时间 = 10; // seconds
	std::vector<std::string> 文本列表;
	Ref<Control> 触发区域; // what of the page can be tapped

	void ready() override;
	FIELDS(情趣文本控制器, 闲话, 首次延迟, 自动间隔, 冷却时间, 文本列表, 触发区域)

private:
	void 自动播放(double 延迟);
	Task<> 循环(double 延迟);
	Routine 说一句();

	bool _互动已激活 = false;
	RoutineToken _自动;
	std::optional<std::int64_t> _上次显示毫秒;
	std::string _上次文本;
};

#include "objects/组件/战斗/事件阶段标签.h"
#include "code/事件系统/event_system.h"

DEFINE_FIELDS(事件阶段标签)

void 事件阶段标签::ready() {
	if (auto 事件系统 = singleton<Event_system>(*this)) 事件系统->事件开始.connect(*this, &事件阶段标签::刷新);
	刷新();
}

// The text doesn't change between events, nor during an event that isn't part of the run's plan.
void 事件阶段标签::刷新() {
	auto 事件系统 = singleton<Event_system>(*this);
	auto 上下文 = 事件系统 ? 事件系统->获取当前事件运行上下文() : std::nullopt;
	if (!上下文) return;
	constexpr int 阶段数 = std::size(阶段罗马数字);
	const int 第几个 = 上下文->global_index + 1, 总数 = 事件系统->获取本局事件总数();
	if (第几个 <= 0 || 总数 <= 0) return;
	set_text(std::string("当前阶段 ") + 阶段罗马数字[std::min(第几个 * 阶段数 / 总数, 阶段数 - 1)]);
}

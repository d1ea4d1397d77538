/*
 * Runs a looping animation on one property of a target node, by default the parent. Starting
 * stores the property's current value as the base, waits for the delay if there is one, then
 * builds the loop through 编排. Stopping can write the base back.
 */
#include "objects/组件/通用/循环动效.h"
#include "engine/system/random.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(循环动效, field_range("启动延迟", 0, 10), field_range("随机相位最大延迟", 0, 10))

CanvasNode* 循环动效::目标() const { return 目标节点.empty() ? dynamic_cast<CanvasNode*>(parent()) : 目标节点.get(); }

void 循环动效::ready() {
	if (自动开始) defer([this] { 开始(); });
}

void 循环动效::开始() {
	if (!启用 || !in_tree() || !设置基准()) return;
	结束();
	if (!有幅度()) return;
	double 延迟 = 启动延迟;
	// A start delay of 1 and a random limit of 2 give a wait between 1 and 3 seconds.
	if (随机相位) 延迟 += tree()->random().real(0, 随机相位最大延迟);
	延迟 > 0 ? void(start(等待后循环(延迟), _等待)) : 循环();
}

Task<> 循环动效::等待后循环(double 延迟) {
	if (co_await wait_seconds(延迟, {.pause = 暂停时继续 ? PauseRule::RunsOn : PauseRule::WithNode})) 循环();
}

void 循环动效::循环() {
	auto 节点 = 目标();
	if (!节点) return;
	_循环 = tween(*this, {.pause = 暂停时继续 ? PauseRule::RunsOn : PauseRule::WithNode});
	_循环.loop();
	编排(_循环, *节点);
	动效开始(节点);
}

void 循环动效::停止(bool 复位) {
	结束();
	auto 节点 = 目标();
	if (复位 && _属性 && 节点) _属性->set(*节点, &_基准);
	动效停止(节点);
}

void 循环动效::结束() {
	_等待.move_on();
	_循环.stop();
}

bool 循环动效::设置基准() {
	auto 节点 = 目标();
	_属性 = 节点 ? Property::find(节点->class_info(), 属性(*节点)) : std::nullopt;
	if (!_属性) return false;
	_属性->get(*节点, &_基准);
	已取基准();
	return true;
}

void 循环动效::设置目标节点(CanvasNode& 新目标, bool 立即重启) {
	结束();
	目标节点 = 新目标;
	设置基准();
	if (立即重启) 重启();
}

void 循环动效::field_changed(Id field) {
	// Several changes before the deferred call cause one restart. The exchange comes last, so
	// ignored changes don't set the flag.
	if (!is_ready() || field == "停止时复位" || std::exchange(_重启已排队, true)) return;
	defer([this] {
		_重启已排队 = false;
		if (!启用)
			停止(停止时复位);
		else if (自动开始)
			重启();
	});
}

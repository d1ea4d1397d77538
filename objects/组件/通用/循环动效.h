#pragma once
#include "engine/time/tween.h"
#include "engine/tree/canvas_node.h"

// Base of small components that animate one property of their parent, or of another node, in an endless loop: 晃动节点
// swings it to and fro, 浮动节点 lets it bob, 浮现节点 lets it fade and come back.
//
//     提示: { 类: Label, text: 点一下继续, 子: { 浮动: { 类: 浮动节点, 浮动幅度: 4 } } }
//
// The value that the property has at the start is the base value; stopping the animation restores it.
class 循环动效 : public Node {
public:
	Signal<CanvasNode*> 动效开始, 动效停止; // the value is the target; 动效停止 sends null if it no longer exists

	void 设置目标节点(CanvasNode& 新目标, bool 立即重启 = true);

	Ref<CanvasNode> 目标节点; // empty: the parent
	bool 启用 = true, 自动开始 = true;
	double 启动延迟 = 0; // seconds
	bool 随机相位 = false;
	double 随机相位最大延迟 = 0.4; // seconds, added to 启动延迟
	Ease 曲线 = Ease::SineInOut;
	bool 暂停时继续 = true;
	bool 停止时复位 = true; // whether 停止晃动, 停止浮动 and 停止浮现 restore the base value

	void ready() override;
	void exit() override { 结束(); }
	// After a field was set by its name, the animation starts again as soon as the deferred calls run.
	void field_changed(Id field) override;
	FIELDS(循环动效, Node, 目标节点, 启用, 自动开始, 启动延迟, 随机相位, 随机相位最大延迟, 曲线, 暂停时继续, 停止时复位)

protected:
	void 开始();
	void 停止(bool 复位);
	void 重启() { 停止(false), 开始(); }
	bool 设置基准();

	virtual bool 有幅度() const { return true; }
	virtual Id 属性(const CanvasNode& 目标) const = 0; // the field that is animated
	// Adds the movements of one round: away from the base value and back.
	virtual void 编排(Tween& 循环, CanvasNode& 目标) = 0;
	virtual void 已取基准() {} // called after the base value was read; an override may change the value
	template <class 类型> 类型 基准() const {
		类型 值;
		std::memcpy(&值, _基准.bytes, sizeof 值);
		return 值;
	}
	template <class 类型> void 替换基准(const 类型& 值) { std::memcpy(_基准.bytes, &值, sizeof 值); }
	template <class 类型> void 立即置于(CanvasNode& 目标, const 类型& 值) { _属性->set(目标, &值); }

private:
	CanvasNode* 目标() const;
	Task<> 等待后循环(double 延迟);
	void 循环();
	void 结束();

	RoutineToken _等待;
	Tween _循环;
	std::optional<Property> _属性; // empty until there is a base value
	Property::Mixable _基准;
	bool _重启已排队 = false;
};

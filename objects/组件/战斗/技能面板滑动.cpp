#include "objects/组件/战斗/技能面板滑动.h"

void 技能面板滑动::隐藏(Node& 面板, const Node* 主视口窗) {
	auto 节点 = 主视口窗 ? 主视口窗->child<Control>("技能面板节点") : nullptr;
	if (!节点 || !节点->visible()) return;
	if (!_原状) _原状 = {节点->shift().y, 节点->tint.a};
	_节点 = 节点;
	_补间.stop();
	_补间 = tween(面板)
	            .to(*节点, "shift.y", _原状->first + 下收距离, 动画时长)
	            .ease(Ease::QuintIn)
	            .to(*节点, "tint.a", 0, 动画时长 * 0.78)
	            .ease(Ease::SineIn)
	            .then()
	            .call([节点 = Ref(节点)] {
		            if (节点) 节点->set_visible(false);
	            });
}

const Tween& 技能面板滑动::显示(Node& 面板) {
	auto 节点 = std::exchange(_节点, nullptr);
	if (!节点) return _补间;
	_补间.stop();
	节点->set_visible(true);
	auto [偏移, 不透明度] = *_原状;
	const double 上升时长 = 动画时长 * 0.72;
	_补间 = tween(面板)
	            .to(*节点, "shift.y", 偏移 - 回弹幅度, 上升时长)
	            .from(偏移 + 下收距离)
	            .ease(Ease::QuintOut)
	            .to(*节点, "tint.a", 不透明度, 上升时长)
	            .from(0)
	            .ease(Ease::SineOut)
	            .then()
	            .to(*节点, "shift.y", 偏移, 动画时长 - 上升时长)
	            .ease(Ease::SineOut);
	return _补间;
}

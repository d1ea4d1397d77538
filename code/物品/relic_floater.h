#pragma once
#include "engine/tree/canvas_node.h"

class Picture;
class Sprite;

// Shows which of a hero's relics has just acted: the relic's icon pops up in front of the hero, rises a little and
// fades. The icons are placed in the world, so they don't move with the hero. Icons of the same moment appear one after
// the other, side by side.
class RelicFloater : public Node2D {
public:
	void 设置触发位置(Vec2 父节点坐标) { _触发位置 = 父节点坐标; }
	void 接收圣遗物触发(const Res<Picture>& 图标, Id 触发类型);

	Ref<Sprite> 图标节点; // hidden; all icons are copies of this node
	Vec2 前上方偏移{18, -42};
	double 上浮距离 = 18;
	double 弹出时间 = 0.14, 停留时间 = 0.28, 淡出时间 = 0.24;
	double 同时触发间隔 = 0.2, 并排左移距离 = 22;
	double 同类触发去重时间 = 0.25; // seconds in which the same relic isn't shown again for the same 触发类型
	double 初始缩放 = 0.55, 弹性缩放 = 1.16;
	int 最大同时显示数量 = 4; // when there are more, the oldest icon is replaced

	void ready() override;
	FIELDS(RelicFloater, Node2D, 图标节点, 前上方偏移, 上浮距离, 弹出时间, 停留时间, 淡出时间, 同时触发间隔,
	       并排左移距离, 同类触发去重时间, 初始缩放, 弹性缩放, 最大同时显示数量)

private:
	bool 刚显示过(const Picture& 图标, Id 触发类型);
	Vec2 图标位置(double 位次) const;
	void 播放(Sprite& 图标, double 延迟);

	Vec2 _触发位置;
	std::vector<Ref<Sprite>> _显示中; // oldest first
	std::map<std::pair<const Picture*, Id>, std::int64_t> _上次显示毫秒;
};

#pragma once
#include "engine/tree/canvas_node.h"

class Picture;
class Sprite;

// Shows which of a hero's relics has just acted: its icon pops up before him, rises a little and fades. It stands in
// the world beside him, so an icon stays where it began. Several at once stand side by side and come one after the
// other.
class RelicFloater : public Node2D {
public:
	void 设置触发位置(Vec2 父节点坐标) { _触发位置 = 父节点坐标; }
	void 接收圣遗物触发(const Res<Picture>& 图标, Id 触发类型);

	Ref<Sprite> 图标节点; // hidden; each icon is a copy of it
	Vec2 前上方偏移{18, -42};
	double 上浮距离 = 18;
	double 弹出时间 = 0.14, 停留时间 = 0.28, 淡出时间 = 0.24;
	double 同时触发间隔 = 0.2, 并排左移距离 = 22;
	double 同类触发去重时间 = 0.25; // in this many seconds, the same relic is shown only once for the same 触发类型
	double 初始缩放 = 0.55, 弹性缩放 = 1.16;
	int 最大同时显示数量 = 4; // a further icon takes the place of the oldest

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

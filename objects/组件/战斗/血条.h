#pragma once
#include "objects/组件/通用/滑动条.h"

class PackedScene;
class Stats;
class StatusBoard;
struct 状态快照;

// The health bar over a fighter's head, with his armour and statuses beneath. It is his child "血条". By default it
// follows him only sideways, at the height of the heroes' bars, so that all bars lie on one line. The place of the bar
// isn't stored: it is computed from the fighter's position whenever it is needed.
class 血条 : public 滑动条 {
public:
	void 闪烁全部状态板();

	Ref<Stats> 属性节点;    // by default his child "Stats"
	bool 仅水平跟随 = true; // off: follows his height, too, except in small hops
	Res<PackedScene> 状态小板场景;
	Ref<Control> 状态栏; // contains the status boards
	bool 启用血量动画 = true;
	double 血量增加动画时长 = 0.18, 血量减少动画时长 = 0.22;

	void ready() override;
	Transform local_transform() const override;
	Transform drawn_transform() const override;
	FIELDS(血条, 滑动条, 属性节点, 仅水平跟随, 状态小板场景, 状态栏, 启用血量动画, 血量增加动画时长, 血量减少动画时长)

private:
	struct 状态格 {
		Ref<StatusBoard> 板;
		Id 状态; // the status that the board shows; empty: none
		bool 仍在 = false;
	};

	void 开始跟随();
	const 血条* 其他英雄的血条() const;
	Transform 跟随(Vec2 宿主位置) const;
	Transform 随行(double 宿主缩放, double 升高) const;

	void 血量变化(double 当前值, double 最大值);
	void 死亡();

	void 绑定状态();
	void 状态列表变化(const std::vector<状态快照>& 状态列表);
	状态格* 取状态格(Id 状态);

	Ref<Node2D> _宿主; // the fighter whom the bar follows
	double _水平偏移 = 0, _固定高度 = 0, _地面Y = 0;
	Vec2 _显示缩放;
	double _上次血量 = -1;
	std::vector<状态格> _状态板; // all boards, including those that are free now
};

#pragma once
#include "engine/ui/boxes.h"

class Label;
class Stats;
class 滑动条;

// Shows a hero's energy, which his skills spend: a bar with the value over it.
class 精力栏 : public Column {
public:
	void 绑定角色(Node* 角色); // null: the bar shows no hero
	void 绑定属性(Stats* 属性);
	void 刷新精力显示();
	void 更新精力显示(double 当前值, double 最大值);

	Ref<Label> 精力说明, 数值文本;
	Ref<滑动条> 精力条;
	bool 启用精力动画 = true;
	double 精力增加动画时长 = 0.18, 精力减少动画时长 = 0.22;

	FIELDS(精力栏, Column, 精力说明, 数值文本, 精力条, 启用精力动画, 精力增加动画时长, 精力减少动画时长)

private:
	Ref<Stats> _当前属性;
};

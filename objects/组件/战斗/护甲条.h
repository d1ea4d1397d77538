#pragma once
#include "objects/组件/通用/滑动条.h"

class Stats;

// Shows a fighter's armour; a child of his health bar. Hidden while there is too little armour to be seen.
class 护甲条 : public 滑动条 {
public:
	void 刷新护甲条显示();

	Ref<Stats> 属性节点;         // by default the Stats of the health bar
	double 最小护甲显示像素 = 1; // if the filled part is narrower, the bar is hidden
	double 出现动画时长 = 0.2, 减少动画时长 = 0.1;

	void ready() override;
	FIELDS(护甲条, 滑动条, 属性节点, 最小护甲显示像素, 出现动画时长, 减少动画时长)

private:
	void 绑定属性();
};

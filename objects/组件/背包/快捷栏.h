#pragma once
#include "engine/ui/control.h"
#include "objects/组件/战斗/弹窗.h"

class 物品格子;
class 装备栏;

// The potions within reach: shows 快捷引用 of the backpack, and lets a tap use one. It makes room for the open backpack
// and for what covers the battle.
class 快捷栏 : public Control, public 快捷栏让位 {
public:
	// What can be done with a piece that a hero wears.
	void 打开装备外部选择栏(装备栏& 栏, 物品格子& 格子);
	void 关闭外部选择栏(bool 立即 = false);

	// For the open backpack.
	void 播放滑出();
	void 播放滑入();
	void 设置弹出遮挡来源(bool 是否遮挡) override;

	FIELDS(快捷栏, Control)
};

#pragma once
#include "objects/组件/背包/动作栏.h"

class 物品格子;

// What can be done with the item of a place in the backpack.
class 背包选择栏 : public 动作栏 {
public:
	void 打开(int 格号, 物品格子& 格子);
	void 关闭(bool 立即 = false) { 收回(立即); }
	FIELDS(背包选择栏, 动作栏)
};

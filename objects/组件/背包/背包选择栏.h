#pragma once
#include "objects/组件/背包/动作栏.h"

class EquipNode;
class 物品定义;
class 背包;
struct 投放结果;

// The actions for an item in the backpack. They close when the cell's item changes.
class 背包选择栏 : public 动作栏 {
public:
	void 打开(int 格号, 物品格子& 格子);
	void 关闭(bool 立即 = false) { 收回(立即); }

	void ready() override;
	FIELDS(背包选择栏, 动作栏)

private:
	void 添加使用动作();
	void 添加装备动作();
	void 添加快捷栏动作();

	void 核对();
	void 完成(); // closes the actions and the item's details
	void 用掉一个();
	void 使用(主角色& 角色);
	void 直接使用();
	void 询问丢弃(bool 已问);
	void 丢弃();
	void 放入快捷栏(int 换掉格号 = -1); // −1: into a free cell
	void 装备(主角色& 角色);
	投放结果 直接装备(EquipNode& 装备节点);

	Ref<背包> _包;
	Res<物品定义> _物品;
	int _格号 = 0;
	bool _已问丢弃 = false; // the next press on 丢弃按钮 throws the item away
};

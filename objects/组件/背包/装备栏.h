#pragma once
#include "engine/ui/control.h"
#include "objects/组件/背包/选中格子.h"

class EquipNode;
class 主角色;

// What a hero wears, in a row of cells beside his portrait. Equipment and potions can be dropped on it, and pieces can
// be lifted off.
class 装备栏 : public Control, public 消耗品投放目标, public 拖拽来源 {
public:
	static 装备栏* 查找(const Tree& 树, const EquipNode& 装备节点); // the one that shows this hero; null for none

	void bind_equip_node(EquipNode* 新装备节点); // null: nobody's
	EquipNode* 当前监听装备节点() const { return nullptr; }
	操作结果 脱下装备到背包(物品格子& 格子); // the message is for the player

	Rect 获取拖拽判定矩形() const override { return screen_rect(); }
	投放物 获取投放物(物品格子& 格子) override;
	std::span<const Id> 投放次序() const override;
	bool 交出(物品格子& 格子, const 投放物& 物, const 投放结果& 结果) override;

	FIELDS(装备栏, Control)

protected:
	主角色* 投放目标角色() override;
};

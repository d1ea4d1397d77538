#pragma once

class 装备组件;

// What the character panel needs of a hero's equipment bar.
class 装备栏显示 {
public:
	virtual ~装备栏显示() = default;
	virtual 装备组件* 当前监听装备节点() const = 0; // null for none
	virtual void bind_equip_node(装备组件* 新装备节点) = 0;
};

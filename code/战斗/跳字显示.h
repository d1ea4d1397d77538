#pragma once
#include "engine/core/math.h"
#include "engine/core/object.h"

class Node;
class Node2D;

// Shows numbers and words that fly off fighters. Positions are in this node's own coordinates. The world of a battle
// has such a node as its child "伤害跳字容器"; elsewhere the singleton is used.
class 跳字显示 {
public:
	virtual ~跳字显示() = default;
	virtual void create_hit_effect(int damage, Vec2 position, bool is_critical = false,
	                               bool is_armor_piercing = false) = 0;
	virtual void create_miss_effect(Vec2 position) = 0;
	virtual void create_招架_effect(int damage, Vec2 position) = 0;
	virtual void create_铁皮_effect(int damage, Vec2 position) = 0;
	virtual void create_heal_effect(int heal, Vec2 position) = 0;
	virtual void create_exp_effect(int amount, Vec2 position) = 0;
	virtual void create_level_up_effect(Vec2 position, std::string_view text = {}) = 0; // empty: the layer's own text
};

// Finds the 跳字显示 for a fighter and caches it. Each world has its own; if the fighter's world has none yet, it is
// created. While the world is still being built, or if none can be created, the singleton is used.
class 跳字层 {
public:
	// Null if neither the fighter's world nor the tree has a 跳字显示. Positions must be converted by 换算.
	跳字显示* 寻找(Node& 角色);
	Vec2 换算(Vec2 世界坐标) const;

private:
	Ref<跳字显示> _显示;
	Ref<Node2D> _层;
};

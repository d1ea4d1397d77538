#pragma once
#include "engine/tree/node.h"

class 主角色;
class 动作栏;
class 快捷栏;
class 物品格子;
struct 物品堆;

// Drinks potions from the quick bar when the player's taste says so. If there are two heroes, the bar asks who is to
// drink. Add it below the tree's root.
class AutomaticDrinker : public Node {
public:
	void fixed(double delta) override;
	FIELDS(AutomaticDrinker, Node)

private:
	bool answer();           // answers the bar's question; false when there is none
	void put_within_reach(); // moves a potion that the player needs from the backpack into the bar
	主角色* thirsty(const 物品堆& potion) const;

	Ref<快捷栏> _bar;
	Ref<动作栏> _question;
	Ref<主角色> _who; // the hero for whom a potion was tapped last
};

#pragma once
#include "code/站点/事件界面宿主.h"
#include "engine/tree/node.h"

class Stats;

// Plays in the place of a person: takes what is offered, leaves every station, and is revived as long as that costs
// nothing. It stands below the tree's root.
class AutomaticPlayer : public Node, public 事件界面宿主 {
public:
	bool 播放整顿状态界面(Node2D& 角色, 站点控制器& 控制器) override;

	void ready() override;
	FIELDS(AutomaticPlayer, Node)

private:
	void answer_revive(Stats& hero);
};

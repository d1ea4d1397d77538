#pragma once
#include "code/站点/事件界面宿主.h"
#include "engine/tree/node.h"

class Stats;

// Plays in the place of a person: takes what is offered, leaves every station, and is revived as long as that costs
// nothing. It stands below the tree's root.
class AutomaticPlayer : public Node, public 事件界面宿主 {
public:
	void ready() override;
	FIELDS(AutomaticPlayer, Node)

private:
	void answer_revive(Stats& hero);
};

#pragma once
#include "engine/time/task.h"
#include "engine/tree/canvas_node.h"

class StatusData;

// Shows all parts of the interface that display heroes, while things happen to them all the time: they are hurt and
// healed, get armour and statuses, spend energy, learn skills, fall and get up.
class 英雄界面试验 : public Node2D {
public:
	std::vector<Res<StatusData>> 状态列表;

	void ready() override;
	FIELDS(英雄界面试验, Node2D, 状态列表)

private:
	Task<> 经历();
};

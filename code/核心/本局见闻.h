#pragma once
#include "engine/core/record.h"
#include "engine/time/signal.h"

class Node;

// Signals of a running battle, for nodes that count something. Global_stats sends those of 本局计时, Game those of
// 击败播报.
class 本局计时 {
public:
	virtual ~本局计时() = default;
	// Sent once a frame, with its length in seconds, while a run is being played: not in menus, not in a pause, not
	// after its end.
	Signal<double> 游戏时间推进;
};

class 击败播报 {
public:
	virtual ~击败播报() = default;
	// The enemy, whose node still exists, and the data of the attack.
	Signal<Node&, const Record&> 敌人被击败;
};

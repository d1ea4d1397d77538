#pragma once
#include "engine/core/record.h"
#include "engine/time/signal.h"

class Node;

// What is told of a running battle to those who count along. The run's statistics offer the first, Game the second.
class 本局计时 {
public:
	virtual ~本局计时() = default;
	// Once a frame, with its seconds, while a run is being played: not in menus, not in a pause, not after its end.
	Signal<double> 游戏时间推进;
};

class 击败播报 {
public:
	virtual ~击败播报() = default;
	// The enemy, still there, and the data of the attack.
	Signal<Node&, const Record&> 敌人被击败;
};

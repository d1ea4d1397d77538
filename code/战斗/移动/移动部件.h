#pragma once
#include "engine/std.h"

class BasicMoveNode;
class MovingBody;
struct 移动部件组;

// One side of how a fighter moves. What others start it with is only called while there is a body to move.
class 移动部件 {
public:
	explicit 移动部件(移动部件组& 全部) : _全部(全部) {}
	移动部件(const 移动部件&) = delete;

protected:
	BasicMoveNode& 节点() const; // with the settings
	MovingBody& 身体() const;

	移动部件组& _全部;
};

#pragma once
#include "engine/std.h"

class BasicMoveNode;
class MovingBody;
struct 移动部件组;

// The base of the components of BasicMoveNode. Other code calls them only through that node, which first checks that it
// has a body.
class 移动部件 {
public:
	explicit 移动部件(移动部件组& 全部) : _全部(全部) {}
	移动部件(const 移动部件&) = delete;

protected:
	BasicMoveNode& 节点() const; // has the settings
	MovingBody& 身体() const;

	移动部件组& _全部;
};

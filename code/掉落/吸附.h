#pragma once

class MovingBody;
class Node2D;

// How items and coins are pulled to a hero.
struct 吸附力 {
	double 加速度, 最大速度; // px/s² and px/s; 0: no maximum speed
	double 收集距离;
};

// Moves the body one step towards `目标`. True once it is within 收集距离; then it stands still.
bool 吸向(MovingBody& 身体, const Node2D& 目标, const 吸附力& 力, double delta);

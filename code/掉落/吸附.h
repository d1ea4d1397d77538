#pragma once

class MovingBody;
class Node2D;

// How a hero draws what lies about.
struct 吸附力 {
	double 加速度, 最大速度; // px/s² and px/s; no cap: 0
	double 收集距离;
};

// One step of a body's way to him. Answers whether it has arrived, where it stands still.
bool 吸向(MovingBody& 身体, const Node2D& 目标, const 吸附力& 力, double delta);

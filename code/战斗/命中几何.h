#pragma once
#include "code/武器/攻击目标.h"

class CanvasNode;
class Collider;
class Node2D;

// Geometry for attacks without a weapon: which target they touch, where it can be hit, and whether they reach it.

// Returns the hurt box for a node that a ray, an area or a body has touched: the node itself, or the hurt box of the
// fighter to whom the node belongs. Null if there is none, or if it belongs to `自己`.
HurtBox* 碰到的受击框(Node* 碰到的, const Node2D& 自己);
// Makes a target of a node that was touched. Empty if the node is dead or belongs to `自己`. A target without a hurt
// box can be aimed at, but not hit.
std::optional<目标数据> 建立目标(Node2D* 碰到的, const Node2D& 自己);
bool 目标仍存活(const 目标数据& 目标); // always true for a target that is only a place

// The middle of the first enabled shape.
Vec2 受击点(const HurtBox& 受击区域);

// Returns the radius of the first enabled shape, ignoring its scale. The radius of a rectangle can be measured in two
// ways: 到角 is the distance from its middle to a corner, 到边 the distance to the farther side.
enum class 矩形量法 : std::uint8_t { 到角, 到边 };
double 形状半径(const Collider& 谁, 矩形量法 量法 = 矩形量法::到角);
double 最大缩放(const CanvasNode& 谁); // the larger of the two scales, along x and along y, in the world

// True if the straight way from `起点` to `终点` passes `点` within `半径`.
bool 经过(Vec2 起点, Vec2 终点, Vec2 点, double 半径);

// True if an enabled shape of `谁` reaches into the circle.
bool 伸入圆内(const Collider& 谁, Vec2 圆心, double 半径);
// Calls `碰到` for every hurt box that the enabled shapes of `飞行物` have touched on the way from `起点` to its
// present position. The same hurt box may be passed several times.
void 扫过(Node2D& 飞行物, Vec2 起点, const std::function<void(HurtBox&)>& 碰到);

#pragma once
#include "code/武器/攻击目标.h"

class CanvasNode;
class Collider;
class Node2D;

// Geometry of attacks without a weapon: whom they meet, where he can be hit, and whether they reach him.

// The hurt box that belongs to what a ray, an area or a body has met: this node itself, or the one of its fighter. Null
// if there is none or it belongs to `自己`.
HurtBox* 碰到的受击框(Node* 碰到的, const Node2D& 自己);
// What was met, as a target. Empty if it is dead or belongs to `自己`. Without a hurt box it can be aimed at, but not
// be hit.
std::optional<目标数据> 建立目标(Node2D* 碰到的, const Node2D& 自己);
bool 目标仍存活(const 目标数据& 目标); // also true if the target is only a place

// The middle of the first enabled shape.
Vec2 受击点(const HurtBox& 受击区域);

// The radius of the first enabled shape, without its scale. A rectangle is measured to its corners or to its farther
// sides.
enum class 矩形量法 : std::uint8_t { 到角, 到边 };
double 形状半径(const Collider& 谁, 矩形量法 量法 = 矩形量法::到角);
double 最大缩放(const CanvasNode& 谁); // the larger one of the scales along x and y in the world

// Does the way from one place to another lead past a point within a radius?
bool 经过(Vec2 起点, Vec2 终点, Vec2 点, double 半径);

// Does an enabled shape of `谁` reach into a circle?
bool 伸入圆内(const Collider& 谁, Vec2 圆心, double 半径);
// Calls `碰到` for every hurt box that the enabled shapes of `飞行物` have swept over on the way from `起点` to where
// it is now; perhaps several times for the same one.
void 扫过(Node2D& 飞行物, Vec2 起点, const std::function<void(HurtBox&)>& 碰到);

#pragma once
#include "code/武器/攻击目标.h"

class CanvasNode;
class Collider;
class Node2D;

// Whom an attack without a weapon meets, where he can be hit, and whether it gets there.

// The hurt box that belongs to whatever a ray, an area or a body has met: itself, or that of its fighter. Null where
// there is none, or only one's own.
HurtBox* 碰到的受击框(Node* 碰到的, const Node2D& 自己);
// The same as a target; nothing for who is dead. Who has no hurt box can be aimed at, but not be hit.
std::optional<目标数据> 建立目标(Node2D* 碰到的, const Node2D& 自己);
bool 目标仍存活(const 目标数据& 目标); // also when there is nobody, but a place

// The middle of its first open shape.
Vec2 受击点(const HurtBox& 受击区域);

// How far that shape reaches, by its own measures: a rectangle to its corners, or only to its farther sides.
enum class 矩形量法 : std::uint8_t { 到角, 到边 };
double 形状半径(const Collider& 谁, 矩形量法 量法 = 矩形量法::到角);
double 最大缩放(const CanvasNode& 谁); // in the world, of both directions

// Does the way from one place to another lead past a point within a radius?
bool 经过(Vec2 起点, Vec2 终点, Vec2 点, double 半径);

// Does an open shape of it reach into a circle?
bool 伸入圆内(const Collider& 谁, Vec2 圆心, double 半径);
// Tells of every hurt box over which the open shapes of a thing have swept on its way to where it is now; of one
// perhaps several times.
void 扫过(Node2D& 飞行物, Vec2 起点, const std::function<void(HurtBox&)>& 碰到);

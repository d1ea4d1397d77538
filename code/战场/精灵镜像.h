#pragma once

class CanvasNode;
class Node;
class Node2D;
class SpriteBase;
struct Rect;
struct Transform;

// Writes a value only if it differs.
template <class T> void 写入(T& 值, const T& 新值) {
	if (!(值 == 新值)) 值 = 新值;
}

// An empty sprite of the same class as the source.
std::unique_ptr<SpriteBase> 新镜像(const SpriteBase& 来源);
// Copies picture, offset and flips. Position, tint and material are left to the caller.
void 照抄画面(const SpriteBase& 来源, SpriteBase& 镜像);

// Copies all sprites of a branch into one canvas, and returns the box around them. Nodes with a z above 0, such as the
// lights of blades, don't belong to the figure.
Rect 照抄精灵(const Node& 分支, const Transform& 来源到画面, Node2D& 画布);

// The transform with which a node is drawn in the world now, including the shift of its parallax layers.
Transform 绘制变换(const CanvasNode& 节点);

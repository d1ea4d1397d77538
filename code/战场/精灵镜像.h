#pragma once

class CanvasNode;
class SpriteBase;
struct Transform;

// Writes a value only if it differs.
template <class T> void 写入(T& 值, const T& 新值) {
	if (!(值 == 新值)) 值 = 新值;
}

// An empty sprite of the same class as the source.
std::unique_ptr<SpriteBase> 新镜像(const SpriteBase& 来源);
// Copies picture, offset and flips. Position, tint and material are left to the caller.
void 照抄画面(const SpriteBase& 来源, SpriteBase& 镜像);

// The transform with which a node is drawn in the world now, including the shift of its parallax layers.
Transform 绘制变换(const CanvasNode& 节点);

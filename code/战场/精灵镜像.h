#pragma once

class CanvasNode;
class SpriteBase;
struct Transform;

// Writes only what differs.
template <class T> void 写入(T& 值, const T& 新值) {
	if (!(值 == 新值)) 值 = 新值;
}

// A sprite of the same kind, with a name of its own.
std::unique_ptr<SpriteBase> 新镜像(const SpriteBase& 来源);
// Makes it show what the other one shows: its picture, and how that lies. Place, tint and material are left to the
// caller.
void 照抄画面(const SpriteBase& 来源, SpriteBase& 镜像);

// Where it is drawn in the world at this moment, with the way that its parallax layers have gone with the camera.
Transform 绘制变换(const CanvasNode& 节点);

#pragma once
#include "engine/core/object.h"

class CanvasNode;
class Node;
class Shader;
class SpriteBase;
struct Transform;

// Copies of the sprites below one node, flattened below another one of a world of its own. They follow their sources
// when told to, and go when these are gone.
class 精灵镜像表 {
public:
	// Those of a branch that have no copy yet.
	void 注册(Node& 分支, Node& 镜像根);
	// Brings all copies up to date, as they lie in the world before the transform. Materials with this shader belong to
	// the screen and are left out.
	void 同步(const Node& 来源根, const Transform& 视图变换, const Shader* 屏幕着色器);
	void 清空();
	bool 空() const { return _镜像.empty(); }

private:
	struct 镜像 {
		Ref<SpriteBase> 来源, 精灵;
		int 绘制层 = 0;
	};
	void 同步(镜像& 项, const Transform& 视图变换, const Shader* 屏幕着色器);
	void 排序();
	std::vector<镜像> _镜像; // in drawing order
};

// Where a node is drawn in the world at this moment, with the way that its parallax layers have gone with the camera.
Transform 绘制变换(const CanvasNode& 节点);

#pragma once
#include "engine/core/object.h"

class Node;
class Node2D;
class Parallax;
class Shader;
class SpriteBase;
struct Transform;

// Copies of the sprites below one node, flattened below another one in a world of its own. They follow their sources
// when told to, and go when these are gone.
class 精灵镜像表 {
public:
	// Those of a branch that have no copy yet.
	void 注册(Node& 分支, Node& 镜像根);
	// Brings all copies up to date: they lie as their sources do in the world, moved by the transform. Materials with
	// this shader belong to the screen and are left out.
	void 同步(const Node& 来源根, const Transform& 视图变换, const Shader* 屏幕着色器);
	void 清空();

private:
	struct 镜像 {
		Ref<SpriteBase> 来源, 精灵;
		// A source in a layer that repeats itself has a copy in such a layer of its own.
		Ref<Parallax> 来源视差, 视差;
		int 绘制层 = 0;
		Node2D* 顶层() const;
	};
	static void 同步画面(镜像& 项, const Shader* 屏幕着色器);
	static void 同步位置(const 镜像& 项, const Transform& 视图变换);
	void 排序();
	std::vector<镜像> _镜像; // in drawing order
};

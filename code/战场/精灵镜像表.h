#pragma once
#include "engine/core/object.h"

class Node;
class Node2D;
class Parallax;
class Shader;
class SpriteBase;
struct Transform;

// Copies of all sprites below one node. All copies are children of another node, which lies in a separate world. 同步
// updates the copies, and removes those whose sources are gone.
class 精灵镜像表 {
public:
	// Copies all sprites of a branch that have no copy yet.
	void 注册(Node& 分支, Node& 镜像根);
	// Updates all copies: each gets the transform of its source in the world, followed by `视图变换`. Materials with
	// `屏幕着色器` are not copied, since that shader depends on the screen.
	void 同步(const Node& 来源根, const Transform& 视图变换, const Shader* 屏幕着色器);
	void 清空();

private:
	struct 镜像 {
		Ref<SpriteBase> 来源, 精灵;
		// If the source lies in a repeating layer, its copy gets a repeating layer of its own.
		Ref<Parallax> 来源视差, 视差;
		int 绘制层 = 0;
		Node2D* 顶层() const;
	};
	static void 同步画面(镜像& 项, const Shader* 屏幕着色器);
	static void 同步位置(const 镜像& 项, const Transform& 视图变换);
	void 排序();
	std::vector<镜像> _镜像; // in drawing order
};

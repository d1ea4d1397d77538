#pragma once
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class PackedScene;

// A projectile that can be used again.
class 可复用投射物 {
public:
	virtual ~可复用投射物() = default;
	virtual void 从对象池取出() = 0;   // makes it visible again
	virtual void 重置对象池状态() = 0; // hides it and resets everything that its last flight has changed
};

// Creates projectiles, or reuses those that have flown before. The pool is a child of the tree's root. Idle projectiles
// are kept outside of the tree, so they outlive the battle in which they flew.
class 投射物池 : public Node {
public:
	struct 统计 {
		int 空闲箭矢 = 0, 场景桶数 = 0, 池上限 = 0;
		STRUCT_FIELDS(统计, 空闲箭矢, 场景桶数, 池上限)
	};
	static constexpr int 对象池上限 = 64; // at most this many idle projectiles are kept for each scene

	// Null without a scene. The shooter adds the projectile to the world, places it and launches it.
	std::unique_ptr<Node> 获取投射物实例(const Res<PackedScene>& 场景);
	// Projectiles that can't be used again are freed. May be called from the projectile's own code, and more than once.
	void 归还(Node& 投射物);
	// 取出 and 收回 use the tree's pool. If the tree has none, they create and free the projectiles.
	static std::unique_ptr<Node> 取出(const Node& 发射者, const Res<PackedScene>& 场景);
	static void 收回(Node& 投射物);
	统计 获取对象池统计() const;

	FIELDS(投射物池, Node)

private:
	std::unordered_map<Id, std::vector<std::unique_ptr<Node>>> _空闲; // by the path of their scene
};

#pragma once
#include "engine/tree/node.h"

class PackedScene;

// A projectile that can be used again.
class 可复用投射物 {
public:
	virtual ~可复用投射物() = default;
	virtual void 从对象池取出() = 0;
	virtual void 重置对象池状态() = 0;
};

// Where every projectile comes from: one that is back from its flight, or a new one. It is a child of the tree's root.
class 投射物池 : public Node {
public:
	struct 统计 {
		int 空闲箭矢 = 0, 场景桶数 = 0, 池上限 = 0;
	};
	static constexpr int 对象池上限 = 64; // idle ones of each scene

	std::unique_ptr<Node> 获取投射物实例(const Res<PackedScene>& 场景);
	void 归还(Node& 投射物); // may be called from its own code
	统计 获取对象池统计() const;

	FIELDS(投射物池, Node)
};

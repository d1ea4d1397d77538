#pragma once
#include "engine/core/object.h"

class Node;
class Node2D;

// Decides which fighters are drawn in front: those nearer to a standing hero, and some enemies in front of all other
// enemies. All fighters are children of one node. Their order there is only changed if it has to be.
class 人物绘制顺序 {
public:
	void 更新(Node2D& 世界);

private:
	struct 人物 {
		Node* 节点;
		double 距离;
		int 出场次序; // the fighter's number in the order of appearance; object ids don't show this, since they are
		              // reused
		// Treats almost equal distances as equal. So this isn't the strict order that std::sort requires.
		bool 先于(const 人物& 另一个) const;
	};
	void 查找存活主角色(Node2D& 世界);
	void 按距离加入(Node& 节点, const Node2D& 世界);
	bool 已就位() const;

	int _已出场 = 0;
	std::vector<double> _主角色位置;
	std::vector<人物> _人物; // empty except during an update
	std::vector<ObjectId> _上次顺序;
};

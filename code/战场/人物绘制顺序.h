#pragma once
#include "engine/core/object.h"

class Node;
class Node2D;

// Who is nearest to a hero that is up is drawn over the others, and some enemies over all of their fellows. Fighters
// are the children of one node, so their order there is changed, and only when it has to be.
class 人物绘制顺序 {
public:
	void 更新(Node2D& 世界);

private:
	struct 人物 {
		Node* 节点;
		double 距离;
		int 出场次序; // object ids are used again, and so tell nothing
		// Equal distances hardly ever are so to the last digit. That makes this no strict order.
		bool 先于(const 人物& 另一个) const;
	};
	void 查找存活主角色(Node2D& 世界);
	void 按距离加入(Node& 节点, const Node2D& 世界);
	bool 已就位() const;

	int _已出场 = 0;
	std::vector<double> _主角色位置;
	std::vector<人物> _人物; // only during an update
	std::vector<ObjectId> _上次顺序;
};

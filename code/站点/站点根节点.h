#pragma once
#include "code/战斗/分组.h"
#include "engine/tree/canvas_node.h"

class 站点控制器;

// The root of a station's nodes in the world. The event driver sets its fields and then adds it to the world. It frees
// itself when it is far enough behind the party.
class 站点根节点 : public Node2D {
public:
	virtual 站点控制器* 获取控制器() const = 0; // null before the station is in the world, or if it has no controller

	Id 主角色组名 = 分组::主角色;
	double 主角后方释放距离 = 900;
	// True: a station that a hero has reached stays until its event has ended, however far the party has walked on
	bool 用完才离场 = false;

	FIELDS(站点根节点, Node2D, 主角色组名, 主角后方释放距离)
};

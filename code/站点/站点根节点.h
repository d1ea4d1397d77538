#pragma once
#include "code/战斗/分组.h"
#include "engine/tree/canvas_node.h"

class 站点控制器;

// A station in the world, with all that the party sees of it. The event driver sets its fields and then puts it there.
// It frees itself when it lies far enough behind the party.
class 站点根节点 : public Node2D {
public:
	virtual 站点控制器* 获取控制器() const = 0; // null before it is in the world, or if it has none

	Id 主角色组名 = 分组::主角色;
	double 主角后方释放距离 = 900;
	bool 用完才离场 = false; // once a hero has come, it stays until it is over, however far the party has gone

	FIELDS(站点根节点, Node2D, 主角色组名, 主角后方释放距离)
};

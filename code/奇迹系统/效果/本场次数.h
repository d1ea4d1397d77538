#pragma once
#include "code/奇迹系统/miracle_controller.h"

// Counts how often an item has acted for each hero in the present fight.
class 本场次数 {
public:
	int& 次数(const Node& 角色, const MiracleController& 控制器) {
		const int 现在 = 控制器.获取当前敌人遭遇序号();
		if (std::exchange(_遭遇序号, 现在) != 现在) _次数.clear();
		return _次数[角色.object_id()];
	}

private:
	int _遭遇序号 = 0;
	std::map<ObjectId, int> _次数;
};

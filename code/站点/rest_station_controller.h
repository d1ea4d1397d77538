#pragma once
#include "code/战斗/分组.h"
#include "code/站点/站点控制器.h"
#include "engine/physics/area.h"
#include "engine/time/task.h"

class Stats;
class 主角色;

// The place at a camp where the party stops. Its panel heals, as often as the player likes, and then lets them go on.
class RestStationController : public Area, public 站点控制器 {
public:
	Signal<Node2D&> 休息开始;

	// Of the whole party; whoever has fallen gets up again, and stays here until the rest is over.
	void 执行休息恢复();
	void 结束站点() override;

	double 进入整顿前停留时间 = 1; // seconds until the panel opens
	bool 恢复血量到满 = true, 恢复精力到满 = true, 清除减益状态 = true;
	Id 主角色组名 = 分组::主角色;

	void ready() override;
	void exit() override;
	FIELDS(RestStationController, Area, 进入整顿前停留时间, 恢复血量到满, 恢复精力到满, 清除减益状态, 主角色组名)

private:
	void 角色到来(Body& 身体);
	Task<> 等待打开界面();
	void 留住(主角色& 角色);
	void 恢复(Stats& 属性) const;

	Ref<主角色> _休息角色;
	std::vector<Ref<主角色>> _停留角色;
	bool _已触发 = false, _已结束 = false;
};

#pragma once
#include "code/站点/停留站点.h"
#include "engine/time/task.h"

class Stats;

// The place in a camp where the party stops. In its panel the player can heal the party any number of times, and then
// let it walk on.
class RestStationController : public 停留站点 {
public:
	// Heals the whole party. Fallen heroes are revived and also stay here until the rest is over.
	void 执行休息恢复();

	double 进入整顿前停留时间 = 1; // seconds until the panel opens
	bool 恢复血量到满 = true, 恢复精力到满 = true, 清除减益状态 = true;

	FIELDS(RestStationController, 停留站点, 进入整顿前停留时间, 恢复血量到满, 恢复精力到满, 清除减益状态)

private:
	void 角色已停留(主角色& 角色) override;
	Task<> 等待打开界面();
	void 恢复(Stats& 属性) const;

	Ref<主角色> _休息角色;
};

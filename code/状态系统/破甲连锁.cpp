/*
 * Spreads a chain's status in two passes: the first finds and marks the enemies in range, the
 * second gives them the status.
 */
#include "code/状态系统/破甲连锁.h"
#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/战斗/战斗者.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/状态管理器.h"

void 传染范围内敌人(Vec2 中心, double 半径, std::shared_ptr<破甲连锁> 连锁, Node* 来源角色,
                    const Res<StatusData>& 状态数据, double 持续时间) {
	if (!来源角色 || !来源角色->tree() || !状态数据) return;
	constexpr double 最短持续时间 = 0.05;
	std::vector<Ref<Stats>> 目标;
	for (战斗者& 敌人 : 在场敌人(*来源角色->tree()).除了(来源角色).圆内(中心, 半径)) {
		if (敌人.in_group(分组::主角色) || std::ranges::count(连锁->已传染, 敌人.object_id())) continue;
		// Marked before the status is added, so an enemy who refuses it still counts as reached.
		连锁->已传染.push_back(敌人.object_id());
		目标.push_back(敌人.属性节点);
	}
	// Adding a status can run effects, so a target may be gone by its turn; its Ref is then null
	// and it is skipped.
	for (auto& 属性 : 目标)
		if (auto 状态 = 属性 ? 属性->获取状态管理器() : nullptr)
			状态->添加状态(状态数据, std::max(持续时间, 最短持续时间), 来源角色, 状态上下文(连锁));
}

#pragma once
#include "code/事件系统/当前事件.h"
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"
#include "engine/time/task.h"

class ChestRewardProfileData;
class EncounterSpawnEntry;
class MonsterBountyEventData;
class 物品定义;

// What the event driver does for choice events while they run. A routine returns false if a chest could not be shown,
// or if the scene or the party is gone. The event that has called the routine must then end itself. But it may first
// try once more to show a chest.
class 通用事件宿主 {
public:
	virtual ~通用事件宿主() = default;
	virtual void 关闭通用事件界面() = 0;

	// Starts an ambush and waits until all these enemies are dead and their rewards are settled.
	virtual Task<bool> 执行通用事件伏击(std::vector<Res<EncounterSpawnEntry>> 敌人条目列表) = 0;
	// Opens a chest with these items and waits until the chest closes. If the list is empty, the panel chooses the
	// items. Then the hero walks on, unless 关闭后保持角色事件停留 is true.
	virtual Task<bool> 播放并等待通用事件普通宝箱(std::vector<Res<物品定义>> 物品列表 = {},
	                                              bool 关闭后保持角色事件停留 = false) = 0;
	virtual Task<bool> 播放并等待通用事件宝箱配置(Res<ChestRewardProfileData> 奖励配置,
	                                              std::optional<事件运行上下文> 事件上下文 = {}) = 0;

	// Sets the bounty for the next fight, and replaces one that was set before. 悬赏类型 is "swift_hunt",
	// "armored_hunt" or "nest_clear".
	virtual 操作结果 设置下一场战斗悬赏(Id 悬赏类型, Res<MonsterBountyEventData> 配置) = 0;
	virtual void 清除下一场战斗悬赏() = 0;
};

#pragma once
#include "code/事件系统/当前事件.h"
#include "engine/core/resource.h"

class ChestRewardData;
class Node2D;
class 候选结算;
class 宝箱奖励控制器;
class 站点控制器;

// What the chest panel needs besides the rewards.
struct 宝箱结算上下文 {
	Id source;                            // "tiered_chest", "general_event", "monster_bounty"; empty for a plain chest
	std::optional<事件运行上下文> 事件;   // contains the seed for rewards that the panel draws itself
	Ref<宝箱奖励控制器> chest_controller; // if set, the panel takes and throws away rewards through this controller
	std::function<void()> close_callable; // called once, when the panel has closed; may be empty
	Ref<候选结算> 候选; // the forge, if the player chooses among candidates of the forge; otherwise null
};

// Shows the panels of events above the battle. A function that opens a panel returns false if there is no such panel.
// Then nothing has happened, and the event ends without the panel.
class 事件界面宿主 {
public:
	virtual ~事件界面宿主() = default;

	// --- Chests. The game pauses while the panel is open. If the list is empty, the panel draws the rewards itself.
	using 奖励列表 = std::vector<Res<ChestRewardData>>;
	virtual bool 播放宝箱开启界面(const 奖励列表& 奖励, const 宝箱结算上下文& 上下文) { return false; }
	virtual bool 播放事件奖励三选一(const 奖励列表& 奖励, const 宝箱结算上下文& 上下文) { return false; }
	// For the candidates of the forge.
	virtual bool 播放物品三选一(const 奖励列表& 候选, const 宝箱结算上下文& 上下文) { return false; }
	virtual void 结束宝箱事件暂停() {}
	virtual void 结束通用事件宝箱暂停() {} // resumes the game even if it was paused before the event

	// --- Stations. 角色 is the hero who has come to the station
	virtual bool 播放整顿状态界面(Node2D& 角色, 站点控制器& 控制器) { return false; }
	virtual bool 播放商店购买界面(Node2D& 角色, 站点控制器& 控制器) { return false; }
	virtual bool 播放魔法治炼界面(Node2D& 角色, 站点控制器& 控制器) { return false; }
	virtual bool 播放核心选择界面(Node2D& 角色, 站点控制器& 控制器) { return false; } // the game pauses
	virtual bool 播放通用事件界面(Node2D& 角色, 站点控制器& 控制器) { return false; }
	virtual void 关闭通用事件界面() {}
};

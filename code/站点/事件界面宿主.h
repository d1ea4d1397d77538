#pragma once
#include "code/事件系统/当前事件.h"
#include "engine/core/resource.h"

class ChestRewardData;
class Node2D;
class 候选结算;
class 宝箱奖励控制器;
class 站点控制器;

// What the chest panel needs to know beside the rewards.
struct 宝箱结算上下文 {
	Id source;                            // "tiered_chest", "general_event", "monster_bounty"; empty for a plain chest
	std::optional<事件运行上下文> 事件;   // gives the seed for what the panel draws itself
	Ref<宝箱奖励控制器> chest_controller; // if there is one, rewards are taken and thrown away through it
	std::function<void()> close_callable; // to be called once when the panel has closed; may be empty
	Ref<候选结算> 候选;                   // the forge, if the choice is one of the forge's; else null
};

// Shows the panels of events over the battle. Opening one answers false if there is no such panel; then nothing has
// happened, and the event ends without it.
class 事件界面宿主 {
public:
	virtual ~事件界面宿主() = default;

	// --- Chests; the game pauses. An empty list makes the panel draw something itself.
	using 奖励列表 = std::vector<Res<ChestRewardData>>;
	virtual bool 播放宝箱开启界面(const 奖励列表& 奖励, const 宝箱结算上下文& 上下文) { return false; }
	virtual bool 播放事件奖励三选一(const 奖励列表& 奖励, const 宝箱结算上下文& 上下文) { return false; }
	// For a choice of the forge.
	virtual bool 播放物品三选一(const 奖励列表& 候选, const 宝箱结算上下文& 上下文) { return false; }
	virtual void 结束宝箱事件暂停() {}
	virtual void 结束通用事件宝箱暂停() {} // even if the game was paused before the event

	// --- Stations, with the hero who has come to one
	virtual bool 播放整顿状态界面(Node2D& 角色, 站点控制器& 控制器) { return false; }
	virtual bool 播放商店购买界面(Node2D& 角色, 站点控制器& 控制器) { return false; }
	virtual bool 播放魔法治炼界面(Node2D& 角色, 站点控制器& 控制器) { return false; }
	virtual bool 播放核心选择界面(Node2D& 角色, 站点控制器& 控制器) { return false; } // the game pauses
	virtual bool 播放通用事件界面(Node2D& 角色, 站点控制器& 控制器) { return false; }
	virtual void 关闭通用事件界面() {}
};

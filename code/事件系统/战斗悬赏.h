#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"
#include "engine/time/task.h"

class Event_system;
class MonsterBountyEventData;
class Node2D;

// If the player has agreed to a bounty at the bounty board, makes the next fight harder and gives the reward after it.
class 战斗悬赏 {
public:
	static constexpr Id 迅捷兽群 = "swift_hunt", 铁甲怪物 = "armored_hunt", 怪物巢穴 = "nest_clear";
	static bool 是悬赏类型(Id 类型) { return 类型 == 迅捷兽群 || 类型 == 铁甲怪物 || 类型 == 怪物巢穴; }

	explicit 战斗悬赏(Event_system& 系统) : _系统(系统) {}

	// --- Agreeing to a bounty
	操作结果 设置下一场战斗悬赏(Id 类型, Res<MonsterBountyEventData> 配置);
	void 清除下一场战斗悬赏();

	// --- In the order in which a fight calls them
	void 开始当前战斗悬赏();                   // the agreed bounty, if any, now belongs to this fight
	int 获取当前悬赏敌人生成次数() const;      // how many of each enemy appear
	void 应用当前战斗悬赏到敌人(Node2D& 敌人); // call for each new enemy
	void 恢复当前悬赏到下一场战斗();           // call when no enemy could appear: the next fight gets the bounty
	// Gives the reward, which may open a panel. False if the scene has ended in the meantime.
	Task<bool> 结算当前战斗悬赏(std::uint64_t 场景令牌);
	void 清除当前战斗悬赏();

	// --- Called by the driver
	void 清除全部战斗悬赏状态();

private:
	Task<bool> 发放锻砂(Id 物品标识, int 数量, std::uint64_t 场景令牌);
	Task<bool> 打开金宝箱(Res<MonsterBountyEventData> 配置, std::uint64_t 场景令牌);

	Event_system& _系统;
};

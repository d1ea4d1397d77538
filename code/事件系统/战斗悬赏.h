#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"
#include "engine/time/task.h"

class Event_system;
class MonsterBountyEventData;
class Node2D;

// Makes the next fight harder, as the player has agreed to at the bounty board, and pays for it.
class 战斗悬赏 {
public:
	explicit 战斗悬赏(Event_system& 系统) : _系统(系统) {}

	// --- In the order in which a fight calls them
	void 开始当前战斗悬赏();                   // the one agreed on, if any, is now that of this fight
	int 获取当前悬赏敌人生成次数() const;      // of each of its enemies
	void 应用当前战斗悬赏到敌人(Node2D& 敌人); // once for each
	void 恢复当前悬赏到下一场战斗();           // there was nobody to fight
	// Pays, which may open a panel. False when the scene is over.
	Task<bool> 结算当前战斗悬赏(std::uint64_t 场景令牌);
	void 清除当前战斗悬赏();

	// --- Called by the driver
	void 清除全部战斗悬赏状态();

private:
	Event_system& _系统;
};

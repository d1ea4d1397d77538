#pragma once
#include "code/核心/操作结果.h"

class 主角色;

// What an item offers that is used up on a hero. Who calls this takes the item away afterwards.
class 消耗品 {
public:
	virtual ~消耗品() = default;
	// Tells the player itself why it cannot be used.
	virtual 操作结果 使用到角色(主角色& 角色) const = 0;
};

#pragma once

class 物品定义;

// The part of the codex that records the items that the player gets.
class 物品图鉴 {
public:
	virtual ~物品图鉴() = default;
	// Returns false for items without an entry, such as potions.
	virtual bool 发现物品(const 物品定义& 物品) = 0;
};

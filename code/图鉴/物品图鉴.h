#pragma once

class 物品定义;

// What those who get items need of the codex, which offers it.
class 物品图鉴 {
public:
	virtual ~物品图鉴() = default;
	// False when it has no entry, such as potions.
	virtual bool 发现物品(const 物品定义& 物品) = 0;
};

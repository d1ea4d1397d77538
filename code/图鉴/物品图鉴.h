#pragma once

class 物品定义;

// What those who get items need of the codex, which offers it.
class 物品图鉴 {
public:
	virtual ~物品图鉴() = default;
	virtual void 发现物品(const 物品定义& 物品) = 0;
};

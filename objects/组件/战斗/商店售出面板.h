#pragma once
#include "objects/组件/背包/寄放栏.h"

class Button;
class RollingLabel;

// Holds the items that the player wants to sell, until he confirms. Every item is accepted.
class 商店售出面板 : public 寄放栏 {
public:
	bool 全部退回(); // false: the backpack is full; the player has been told so

	Ref<RollingLabel> 售出金币标签;
	Ref<Button> 售出确认按钮;
	double 售出价格倍率 = 1;

	void ready() override;
	FIELDS(商店售出面板, 寄放栏, 售出金币标签, 售出确认按钮, 售出价格倍率)

private:
	std::int64_t 总价() const;
	void 刷新总价();
	void 售出();
};

#pragma once
#include "objects/组件/背包/寄放栏.h"

class Button;
class RollingLabel;

// What the merchant shall buy lies here until the deal is done. It takes everything.
class 商店售出面板 : public 寄放栏 {
public:
	bool 全部退回(); // answers whether nothing is left; else the player is told that there is no room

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

#pragma once
#include "engine/ui/boxes.h"
#include "objects/组件/通用/渡鸦铜币面板.h"

class Label;

// A price in one of the permanent currencies: red while the player can't pay it, hidden if it is 0.
class 货币价格 : public Row {
public:
	void 显示价格(std::int64_t 价格);

	永久货币类型 货币 = 永久货币类型::渡鸦铜币;
	Ref<Label> 数量标签;
	Color 付不起颜色;

	void ready() override;
	FIELDS(货币价格, Row, 货币, 数量标签, 付不起颜色)

private:
	void 标明付得起(std::int64_t 持有数量);

	std::int64_t _价格 = 0;
	std::optional<Color> _颜色; // colour of a price that the player can pay
};

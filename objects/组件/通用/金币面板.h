#pragma once
#include "objects/组件/通用/货币计数面板.h"

// Shows the gold of the current run.
class 金币面板 : public 货币计数面板 {
public:
	Ref<Label> coin_label;

	void ready() override;
	FIELDS(金币面板, 货币计数面板, coin_label)
};

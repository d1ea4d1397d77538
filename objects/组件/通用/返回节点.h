#pragma once
#include "engine/ui/control.h"

class Button;

// Leads back from a panel of a menu. What that means is up to who listens.
class 返回节点 : public Control {
public:
	Signal<> 返回请求;

	Ref<Button> 点击框;
	Ref<Button> 触发关闭按钮; // may be empty; it counts as pressed, too

	void ready() override;
	FIELDS(返回节点, Control, 点击框, 触发关闭按钮)
};

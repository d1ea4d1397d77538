#pragma once
#include "engine/ui/control.h"

class Button;

// Lies behind a panel of a menu: a tap on it leads back.
class 返回节点 : public Control {
public:
	Signal<> 返回请求;

	Ref<Button> 点击框;
	Ref<Button> 触发关闭按钮; // may be empty; it counts as pressed, too

	void ready() override;
	FIELDS(返回节点, Control, 点击框, 触发关闭按钮)
};

#pragma once
#include "engine/ui/control.h"

class Button;

// The back button of a panel in a menu. Whoever listens to 返回请求 decides what happens.
class 返回节点 : public Control {
public:
	Signal<> 返回请求;

	Ref<Button> 点击框;
	Ref<Button> 触发关闭按钮; // optional; a press on this node also sends this button's `pressed`

	void ready() override;
	FIELDS(返回节点, Control, 点击框, 触发关闭按钮)
};

#pragma once
#include "objects/组件/通用/开合面板.h"

class Button;

// Asks the player to confirm something. A tap beside the frame cancels.
class 询问面板 : public 开合面板 {
public:
	Signal<> 已确认; // sent after the panel has begun to close

	Ref<Button> 确认按钮, 取消按钮;

	void ready() override;
	FIELDS(询问面板, 开合面板, 确认按钮, 取消按钮)
};

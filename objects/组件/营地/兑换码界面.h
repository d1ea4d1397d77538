#pragma once
#include "objects/组件/通用/开合面板.h"

class Button;
class Label;
class TextField;

// The player enters a gift code here and is told what it has brought. The panel stays open for the next code.
class 兑换码界面 : public 开合面板 {
public:
	void 应用打开状态(bool 打开, bool 立即完成 = false) override;

	Ref<TextField> 输入框;
	Ref<Button> 兑换按钮;
	Ref<Label> 结果提示;
	Color 成功提示颜色 = Color::hex(0x6bdb80), 失败提示颜色 = Color::hex(0xf26b6b);

	void ready() override;
	FIELDS(兑换码界面, 开合面板, 输入框, 兑换按钮, 结果提示, 成功提示颜色, 失败提示颜色)

private:
	void 兑换();
	void 输入下一个();
};

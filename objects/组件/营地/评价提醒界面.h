#pragma once
#include "objects/组件/通用/开合面板.h"

class Label;

// Asks the player to rate the game. The panel opens when he comes to the camp after some victories and no other panel
// is open there. It never opens a second time.
class 评价提醒界面 : public 开合面板 {
public:
	bool 执行评价提醒检查(); // true: the panel has opened

	bool 启用评价提醒 = true;
	int 提醒所需通关次数 = 3;
	double 进入主菜单检查延迟 = 0.35;
	Ref<Label> 评价说明;
	Ref<Button> 去评价按钮;

	void ready() override;
	FIELDS(评价提醒界面, 开合面板, 启用评价提醒, 提醒所需通关次数, 进入主菜单检查延迟, 评价说明, 去评价按钮)

private:
	Task<> 稍后检查();
	void 去评价();
};

// Tells the player why a run can't begin, in a panel like that of 评价提醒界面.
class 队伍限制提醒界面 : public 评价提醒界面 {
public:
	void 打开提示(const std::string& 文本);

	FIELDS(队伍限制提醒界面, 评价提醒界面)
};

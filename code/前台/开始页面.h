#pragma once
#include "code/save_system/save_manager.h"

class Button;
class Label;

// Where the game begins and where every run leads back to: a new run, or the one that was left.
class 开始页面 : public Node {
public:
	Ref<Button> 继续按钮, 新游戏按钮; // where there is a run to be continued
	Ref<Button> 第一次游戏按钮;       // where there is none
	Ref<Label> 难度标签;              // of the run that a press would lead to
	Id 战斗场景路径 = "objects/screen/battle_screen";

	void ready() override;
	FIELDS(开始页面, Node, 继续按钮, 新游戏按钮, 第一次游戏按钮, 难度标签, 战斗场景路径)

private:
	void 刷新();
	void 开始新游戏();
	void 继续游戏();
	// The scene is changed only when all went well; the player is told what did not.
	void 进入战斗(const 操作结果& 准备);
	操作结果 准备新游戏();

	bool _确认覆盖 = false; // a press now gives up the run that could be continued
	bool _已请求进入战斗 = false;
};

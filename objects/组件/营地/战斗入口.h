#pragma once
#include "code/核心/操作结果.h"
#include "engine/ui/control.h"

class Button;
class ButtonLook;
class EventDifficultyProfileData;
class 询问面板;
class 队伍限制提醒界面;
class 难度选择;

// The battle page of the camp, where a run begins: a new one with the chosen difficulty, or the continuation of the
// saved one.
class 战斗入口 : public Control {
public:
	// Returns the text that tells the player why his party can't start this difficulty. Empty: the party can start it.
	static std::string 获取队伍限制提示(const EventDifficultyProfileData& 难度, bool 游侠已解锁, bool 游侠已上阵);

	Ref<Button> 第一次游戏按钮; // visible until the first run
	Ref<Button> 新游戏按钮;
	Ref<Button> 继续按钮;         // visible while there is a run to continue
	Res<ButtonLook> 主要按钮样式; // look of 新游戏按钮 while there is no run to continue
	Ref<难度选择> 难度;
	Ref<询问面板> 继续游戏界面; // opens by itself, once each time the game is launched
	Ref<询问面板> 覆盖冒险确认弹窗;
	Ref<队伍限制提醒界面> 队伍限制提醒; // tells why a party can't set out
	Id 战斗场景路径 = "objects/screen/battle_screen";

	void ready() override;
	FIELDS(战斗入口, Control, 第一次游戏按钮, 新游戏按钮, 继续按钮, 主要按钮样式, 难度, 继续游戏界面, 覆盖冒险确认弹窗,
	       队伍限制提醒, 战斗场景路径)

private:
	void 刷新入口();
	void 询问是否继续();

	void 请求新游戏();
	void 开始新游戏();
	操作结果 准备新游戏();

	void 继续游戏();
	// `准备` is the result of preparing the run. After a success this changes to the battle's scene, after a failure it
	// tells the player the reason.
	void 进入战斗(const 操作结果& 准备);
	void 进入失败();
	void 设置已请求进入战斗(bool 是否);

	bool _已请求进入战斗 = false;
};

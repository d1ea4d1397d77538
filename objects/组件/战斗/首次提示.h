#pragma once
#include "engine/ui/boxes.h"

class 人物面板节点;
class 提醒气泡;
struct 提示项;

// Shows a hint when the player first meets the equipment bar, the miracle bar or the forge. His profile remembers which
// hints he has seen.
class 首次提示 : public Column {
public:
	static constexpr int 装备栏提醒起始事件 = 6;

	Ref<人物面板节点> 人物面板;
	Ref<提醒气泡> 装备栏提醒文本, 背包栏提醒文本, 魔法栏提醒文本;

	void ready() override;
	FIELDS(首次提示, Column, 人物面板, 装备栏提醒文本, 背包栏提醒文本, 魔法栏提醒文本)

private:
	void 展示(const 提示项& 项);
	void on事件开始();
	void on装备栏已展示();
	void on背包打开();

	bool _已翻看装备栏 = false;
};

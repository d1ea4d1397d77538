#pragma once
#include "code/事件系统/遭遇开关.h"
#include "engine/time/task.h"
#include "engine/tree/canvas_node.h"

class EncounterEventResource;

// Plays the events of 事件序列, and no others, for the heroes in its scene: one after the other, in an endless loop.
class 事件试验 : public Node2D, public 遭遇开关 {
public:
	std::vector<Res<EncounterEventResource>> 事件序列;
	double 间隔 = 2;
	int 金币 = 0;          // the coins that the player starts with
	int 锁头 = 0;          // locks with which the player can reserve a merchant's goods
	bool 重选核心 = false; // each round through the list begins without cores

	bool 是否禁用遭遇事件() const override { return true; }
	void ready() override;
	FIELDS(事件试验, Node2D, 事件序列, 间隔, 金币, 锁头, 重选核心)

protected:
	virtual void 准备(std::size_t 第几个) {} // called before each event

private:
	Task<> 轮流播放();
};

#pragma once
#include "objects/screen/试验/事件试验.h"

class 物品定义;

// One fight follows another, each with other miracle items in the bar. Health, energy and debts of the heroes are set
// so that these items have something to do.
class 奇迹试验 : public 事件试验 {
public:
	struct 一场 {
		std::vector<Id> 奇迹物;      // items in the bar, from left to right; "" leaves a slot free
		double 血量 = 0.7, 精力 = 1; // share of the maximum, for each hero at the start of the fight
		int 赊购 = 0;                // coins that the party owes after a purchase on credit; 0: no purchase
		STRUCT_FIELDS(一场, 奇迹物, 血量, 精力, 赊购)
	};
	std::vector<一场> 各场;
	std::vector<Res<物品定义>> 行李; // put into the backpack at the start
	double 收场时间 = 2;             // how long (seconds) the items can be watched after a fight

	void enter() override;
	void fixed(double delta) override;
	FIELDS(奇迹试验, 事件试验, 各场, 行李, 收场时间)

private:
	void 准备(std::size_t 第几个) override;
	void 换上(const 一场& 这场);
};

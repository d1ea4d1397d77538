#pragma once
#include "objects/screen/试验/事件试验.h"

class 物品定义;

// Fights follow each other, and for each of them other miracle items lie in the bar. The party is as well off as these
// need it, so that they have something to do.
class 奇迹试验 : public 事件试验 {
public:
	struct 一场 {
		std::vector<Id> 奇迹物;      // from the left; "" leaves a slot free
		double 血量 = 0.7, 精力 = 1; // of each hero when they begin
		int 赊购 = 0;                // they owe for something that costs so much more than they have
		STRUCT_FIELDS(一场, 奇迹物, 血量, 精力, 赊购)
	};
	std::vector<一场> 各场;
	std::vector<Res<物品定义>> 行李; // in the backpack
	double 收场时间 = 2;             // seconds in which is seen what items do after a fight

	void enter() override;
	void fixed(double delta) override;
	FIELDS(奇迹试验, 事件试验, 各场, 行李, 收场时间)

private:
	void 准备(std::size_t 第几个) override;
	void 换上(const 一场& 这场);
};

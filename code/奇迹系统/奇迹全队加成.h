#pragma once

// The bonuses of the miracle items to the stats of all heroes, for panels that show stats. The miracle system
// implements this.
class 奇迹全队加成 {
public:
	virtual ~奇迹全队加成() = default;
	virtual double 获取全体暴击率加成() = 0; // percent
	virtual double 获取全体破甲率加成() = 0; // 0 to 1
};

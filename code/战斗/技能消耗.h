#pragma once
#include "code/核心/操作结果.h"

class Node;
class Stats;

// What an active skill costs a hero with all that he wears, and what he has paid for it. Whoever names the price, takes
// it or gives it back has one of these from the hero. Before it is paid, it tells whether he could pay now.
struct 消耗支付结果 : 操作结果 {
	double 需要精力 = 0, 需要生命 = 0;
	double 实际精力消耗 = 0, 实际生命消耗 = 0; // other than the price where a miracle item has helped out
	double 技能效果倍率 = 1;                   // what was paid may make the cast stronger
	Id 赊命奇迹;                               // the item that has helped out; empty: none

	static 消耗支付结果 核对(const Stats& 属性, double 精力, double 生命);
	// Who lacks nothing but energy may be helped out.
	void 支付(Node& 角色, Stats& 属性);
	void 退还(Node& 角色, Stats& 属性) const;
};

#pragma once
#include "code/核心/操作结果.h"

class Node;
class Stats;

// The price of an active skill for a hero, including the effects of his equipment. Before the payment, `success` says
// whether he can pay now. After the payment this object has what he really paid, and `退还` can give it back.
struct 消耗支付结果 : 操作结果 {
	double 需要精力 = 0, 需要生命 = 0;
	double 实际精力消耗 = 0, 实际生命消耗 = 0; // differ from the price if a miracle item has paid for the hero
	double 技能效果倍率 = 1;                   // above 1 if the miracle item that has paid makes the skill stronger
	Id 赊命奇迹;                               // the id of the miracle item that has paid; empty if none has

	static 消耗支付结果 核对(const Stats& 属性, double 精力, double 生命);
	// If the price is only energy and the hero lacks some, a miracle item may pay instead.
	void 支付(Node& 角色, Stats& 属性);
	void 退还(Node& 角色, Stats& 属性) const;
};

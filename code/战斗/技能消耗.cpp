#include "code/战斗/技能消耗.h"
#include "code/奇迹系统/奇迹结算.h"
#include "code/战斗/stats.h"
#include "engine/tree/tree.h"

消耗支付结果 消耗支付结果::核对(const Stats& 属性, double 精力, double 生命) {
	消耗支付结果 结果;
	结果.需要精力 = std::max(精力, 0.0);
	结果.需要生命 = std::max(生命, 0.0);
	// The payment must leave some health.
	if (结果.需要生命 > 0 && 结果.需要生命 >= 属性.血量)
		结果.reason = "not_enough_health";
	else if (结果.需要精力 > 属性.精力)
		结果.reason = "not_enough_energy";
	结果.success = 结果.reason.empty();
	return 结果;
}

void 消耗支付结果::支付(Node& 角色, Stats& 属性) {
	if (!success) {
		auto 奇迹 = 需要生命 > 0 ? nullptr : singleton<奇迹结算>(角色);
		if (!奇迹) return;
		auto 赊命 = 奇迹->尝试赊命支付(角色, 属性, 需要精力);
		赊命.需要精力 = 需要精力;
		if (赊命) *this = 赊命;
		return;
	}
	if (需要精力 > 0) 属性.消耗精力(需要精力);
	if (需要生命 > 0) 属性.设置血量(属性.血量 - 需要生命);
	实际精力消耗 = 需要精力;
	实际生命消耗 = 需要生命;
}

void 消耗支付结果::退还(Node& 角色, Stats& 属性) const {
	if (实际精力消耗 > 0) 属性.恢复精力(实际精力消耗);
	if (实际生命消耗 > 0) 属性.设置血量(属性.血量 + 实际生命消耗);
	auto 奇迹 = 赊命奇迹.empty() ? nullptr : singleton<奇迹结算>(角色);
	if (奇迹) 奇迹->撤销赊命(角色, 赊命奇迹);
}

/*
 * Keeps the run's totals in one 本局账目, announces changes of gold and business income, and turns the
 * totals into a checkpoint and back. The functions that add an amount ignore negative ones and
 * stop at the largest number. Export and import both walk 账目表.
 */
#include "code/核心/global_data.h"
#include "code/奇迹系统/奇迹结算.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(GlobalData)

namespace {
// A sum that stops at the largest number, since amounts from a file can be of any size. Neither argument is negative.
std::int64_t 相加(std::int64_t 现有, std::int64_t 数量) {
	// The comparison subtracts because the sum itself could overflow: with 5 left to the maximum,
	// adding 10 gives the maximum.
	return 数量 > std::numeric_limits<std::int64_t>::max() - 现有 ? std::numeric_limits<std::int64_t>::max()
	                                                              : 现有 + 数量;
}

struct 账目项 {
	const char* 键;
	std::int64_t 本局账目::*数值;
	Id 负数原因;
};
// A total without a row here is not saved, and an import sets it to 0.
constexpr 账目项 账目表[] = {
    {"coin", &本局账目::coin, "negative_economy_value"},
    {"business_income", &本局账目::business_income, "negative_economy_value"},
    {"全员最大生命诅咒扣减", &本局账目::全员最大生命诅咒扣减, "negative_curse_value"},
    {"本局击败敌人数量", &本局账目::本局击败敌人数量, "negative_enemy_kill_count"},
};

// A value that isn't a whole number is refused like a negative one.
操作结果 读出(const Value& 快照, 本局账目& 到) {
	for (auto& 项 : 账目表) {
		auto 读到 = 读取整数(快照, 项.键);
		if (!读到 || *读到 < 0) return 失败(项.负数原因);
		到.*项.数值 = *读到;
	}
	return {};
}
}

void GlobalData::set_coin(std::int64_t 金币) {
	_账目.coin = 金币;
	coin_changed(金币);
}

金币结算 GlobalData::增加金币(std::int64_t 数量, Id 来源) {
	数量 = std::max<std::int64_t>(数量, 0);
	auto 奇迹 = singleton<奇迹结算>(*this);
	auto 结算 = 奇迹 ? 奇迹->结算金币收入(数量, 来源) : 金币结算{数量, 数量, 0, 来源};
	// Listeners of 金币收入结算 find the gold already added. They are told even if nothing arrives.
	if (结算.到账金币 > 0) set_coin(相加(coin(), 结算.到账金币));
	金币收入结算(结算);
	return 结算;
}

bool GlobalData::尝试花费金币(std::int64_t 数量) {
	if (!是否金币足够(数量)) return false;
	// A negative price counts as 0: it succeeds and takes nothing.
	set_coin(coin() - std::max<std::int64_t>(数量, 0));
	return true;
}

void GlobalData::增加经营产出(std::int64_t 数量) {
	if (数量 <= 0) return;
	_账目.business_income = 相加(business_income(), 数量);
	business_income_changed(business_income());
}

void GlobalData::增加全员最大生命诅咒扣减(std::int64_t 数量) {
	_账目.全员最大生命诅咒扣减 = 相加(_账目.全员最大生命诅咒扣减, std::max<std::int64_t>(数量, 0));
}

void GlobalData::增加击败敌人数量(std::int64_t 数量) {
	_账目.本局击败敌人数量 = 相加(_账目.本局击败敌人数量, std::max<std::int64_t>(数量, 0));
}

// --- The run

void GlobalData::设置账目(const 本局账目& 账目) {
	_账目 = 账目;
	coin_changed(coin());
	business_income_changed(business_income());
}

Value GlobalData::导出本局存档() const {
	Value::Dict 快照;
	for (auto& 项 : 账目表) 快照.set(项.键, _账目.*项.数值);
	return 快照;
}

操作结果 GlobalData::验证本局存档(const Value& 快照) const {
	本局账目 读到;
	return 读出(快照, 读到);
}

操作结果 GlobalData::导入本局存档(const Value& 快照) {
	// Reading into a separate ledger leaves the present one untouched if a later row is refused.
	本局账目 读到;
	auto 结果 = 读出(快照, 读到);
	if (结果) 设置账目(读到);
	return 结果;
}

#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/核心/金币结算.h"
#include "engine/tree/node.h"

// The part of GlobalData that checkpoints keep.
struct 本局账目 {
	std::int64_t coin = 0, business_income = 0, 全员最大生命诅咒扣减 = 0, 本局击败敌人数量 = 0;
};

// The run's gold and everything else that the party earns or loses as a whole.
class GlobalData : public Node, public 本局存档参与者 {
public:
	Signal<std::int64_t> coin_changed, business_income_changed; // sent with every write, even of the same value
	Signal<const 金币结算&> 金币收入结算;

	std::int64_t coin() const { return _账目.coin; }
	void set_coin(std::int64_t 金币);
	// All income must go through this, so that miracle items can change it.
	金币结算 增加金币(std::int64_t 数量, Id 来源 = "普通收入");
	bool 是否金币足够(std::int64_t 数量) const { return coin() >= std::max<std::int64_t>(数量, 0); }
	bool 尝试花费金币(std::int64_t 数量);

	std::int64_t business_income() const { return _账目.business_income; }
	void 增加经营产出(std::int64_t 数量);

	std::int64_t 获取全员最大生命诅咒扣减() const { return _账目.全员最大生命诅咒扣减; }
	void 增加全员最大生命诅咒扣减(std::int64_t 数量);

	// The number of defeated enemies, for the leaderboard. TapTapService sends the number at the end of the run and
	// resets it.
	void 增加击败敌人数量(std::int64_t 数量 = 1);
	std::int64_t 获取本局击败敌人数量() const { return _账目.本局击败敌人数量; }
	void 重置本局击败敌人数量() { _账目.本局击败敌人数量 = 0; }

	void 重置本局() override { 设置账目({}); }
	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	FIELDS(GlobalData, Node)

private:
	void 设置账目(const 本局账目& 账目);

	本局账目 _账目;
};

#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/核心/金币结算.h"
#include "engine/tree/node.h"

// The run's gold and what else the party earns or loses together.
class GlobalData : public Node, public 本局存档参与者 {
public:
	Signal<std::int64_t> coin_changed, business_income_changed; // told with every write
	Signal<const 金币结算&> 金币收入结算;

	std::int64_t coin() const { return _coin; }
	void set_coin(std::int64_t 金币);
	金币结算 增加金币(std::int64_t 数量, Id 来源 = "普通收入");
	bool 是否金币足够(std::int64_t 数量) const { return _coin >= std::max<std::int64_t>(数量, 0); }
	bool 尝试花费金币(std::int64_t 数量);

	std::int64_t business_income() const { return _business_income; }
	void 增加经营产出(std::int64_t 数量);

	std::int64_t 获取全员最大生命诅咒扣减() const;
	void 增加全员最大生命诅咒扣减(std::int64_t 数量);

	void 增加击败敌人数量(std::int64_t 数量 = 1);
	std::int64_t 获取本局击败敌人数量() const;
	void 重置本局击败敌人数量();

	// Refreshes earned with ads outlive a run, but not the process.
	int 读取广告积累刷新次数() const;
	void 写入广告积累刷新次数(int 次数);

	void 重置本局();
	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	FIELDS(GlobalData, Node)

private:
	std::int64_t _coin = 0, _business_income = 0;
};

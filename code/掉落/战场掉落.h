#pragma once
#include "code/save_system/本局存档参与者.h"
#include "engine/tree/node.h"

// Writes into each checkpoint the coins and items that still lie on the road or fly to the party. The player has won
// them, but doesn't have them yet. When a checkpoint is loaded, they drop beside the heroes.
class 战场掉落 : public Node, public 本局存档参与者 {
public:
	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	FIELDS(战场掉落, Node)

private:
	struct 一件;
	操作结果 读出(const Value& 快照, std::vector<一件>& 到) const;
};

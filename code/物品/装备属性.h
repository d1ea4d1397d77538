#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/value.h"

class EquipNode;
class Stats;
class 装备特效;

// A stat that equipment changes.
struct 装备属性项 {
	Id 属性名;
	double Stats::*数值;
};

// The stats of a hero that his equipment changes. They are not changed piece by piece: whenever something is different,
// all of them are computed from the hero's own. First come the numbers of the pieces, then their effects, and then what
// he has gained for the rest of the run, which no effect multiplies.
class 装备属性 {
public:
	static constexpr std::size_t 属性数 = 11;
	static const std::array<装备属性项, 属性数> 属性字段列表; // modifiers of other stats do nothing

	void 记录基础(const Stats& 属性);
	void 设置基础(Id 属性名, double 数值);
	void 写入(Stats& 属性, EquipNode& 装备组件, 装备特效& 特效) const;

	using 数值表 = std::array<double, 属性数>;
	struct 本局成长 {
		数值表 消耗品{};
		std::map<Id, 数值表> 套装; // by who gave it, and takes it back as a whole

		Value 导出消耗品() const;
		Value 导出套装() const;
		操作结果 读出(const Value& 快照);
	};
	本局成长 成长;
	static std::optional<std::size_t> 序号(Id 属性名); // nothing where equipment doesn't change that stat

private:
	数值表 _基础{};
};

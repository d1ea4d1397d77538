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

// The stats of a hero that equipment changes. After every change, all of them are computed again from the hero's base
// values: first the modifiers of the items are applied, then their effects. Growth for the rest of the run is added
// last, so no effect multiplies it.
class 装备属性 {
public:
	static constexpr std::size_t 属性数 = 11;
	static const std::array<装备属性项, 属性数> 属性字段列表; // modifiers of other stats are ignored

	void 记录基础(const Stats& 属性);
	void 设置基础(Id 属性名, double 数值);
	void 写入(Stats& 属性, EquipNode& 装备组件, 装备特效& 特效) const;

	using 数值表 = std::array<double, 属性数>;
	struct 本局成长 {
		数值表 消耗品{};
		std::map<Id, 数值表> 套装; // by the id of the set; removed when the set is incomplete

		Value 导出消耗品() const;
		Value 导出套装() const;
		操作结果 读出(const Value& 快照);
	};
	本局成长 成长;
	static std::optional<std::size_t> 序号(Id 属性名); // empty if equipment doesn't change that stat

private:
	数值表 _基础{};
};

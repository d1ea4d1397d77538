#include "code/物品/装备属性.h"
#include "code/战斗/stats.h"
#include "code/物品/equip_node.h"
#include "code/物品/装备特效.h"

constexpr std::array<装备属性项, 装备属性::属性数> 装备属性::属性字段列表{{
    {"最大血量", &Stats::最大血量},
    {"最大防御", &Stats::最大防御},
    {"防御", &Stats::防御},
    {"最大法力值", &Stats::最大法力值},
    {"最大精力", &Stats::最大精力},
    {"敏捷", &Stats::敏捷},
    {"闪避值", &Stats::闪避值},
    {"暴击率", &Stats::暴击率},
    {"破甲率", &Stats::破甲率},
    {"破甲保底伤害", &Stats::破甲保底伤害},
    {"无敌帧时间", &Stats::无敌帧时间},
}};

std::optional<std::size_t> 装备属性::序号(Id 属性名) {
	auto 项 = std::ranges::find(属性字段列表, 属性名, &装备属性项::属性名);
	if (项 == 属性字段列表.end()) return std::nullopt;
	return 项 - 属性字段列表.begin();
}

void 装备属性::记录基础(const Stats& 属性) {
	for (std::size_t i = 0; i < 属性数; i++) _基础[i] = 属性.*属性字段列表[i].数值;
}

void 装备属性::设置基础(Id 属性名, double 数值) {
	if (auto i = 序号(属性名)) _基础[*i] = 数值;
}

void 装备属性::写入(Stats& 属性, EquipNode& 装备组件, 装备特效& 特效) const {
	数值表 数值 = _基础;
	for (auto& 装备 : 装备组件.获取已装备资源列表())
		for (auto& 修正 : 装备->数值修正列表)
			if (auto i = 序号(修正.属性名)) 数值[*i] = 修正.应用到值(数值[*i]);
	for (std::size_t i = 0; i < 属性数; i++) {
		auto& [属性名, 字段] = 属性字段列表[i];
		特效.逐个([&](auto& 一个) { 数值[i] = 一个.修正最终属性(属性名, 数值[i], 装备组件); });
		数值[i] += 成长.消耗品[i];
		for (auto& [来源, 表] : 成长.套装) 数值[i] += 表[i];
	}
	for (std::size_t i = 0; i < 属性数; i++) 属性.*属性字段列表[i].数值 = 数值[i];
}

// --- Saves

namespace {
Value 写出(const 装备属性::数值表& 表) {
	Value::Dict 内容;
	for (std::size_t i = 0; i < 表.size(); i++)
		if (表[i] != 0) 内容.set(装备属性::属性字段列表[i].属性名.text(), 表[i]);
	return 内容;
}

bool 读出(const Value::Dict& 内容, 装备属性::数值表& 表) {
	for (auto& [属性名, 数值] : 内容) {
		auto i = 装备属性::序号(Id(属性名));
		if (!i) return false;
		表[*i] = 数值.as_real().value_or(0);
	}
	return true;
}
}

Value 装备属性::本局成长::导出消耗品() const { return 写出(消耗品); }

Value 装备属性::本局成长::导出套装() const {
	Value::Dict 内容;
	for (auto& [来源, 表] : 套装) 内容.set(来源.text(), 写出(表));
	return 内容;
}

操作结果 装备属性::本局成长::读出(const Value& 快照) {
	static const Value::Dict 空;
	auto 字典 = [&](std::string_view 键) { return 快照[键].is_null() ? &空 : 快照[键].as_dict(); };
	auto 消耗品内容 = 字典("consumable_growth"), 套装内容 = 字典("set_growth");
	if (!消耗品内容) return 失败("invalid_consumable_growth");
	if (!::读出(*消耗品内容, 消耗品)) return 失败("unknown_consumable_growth_stat");
	if (!套装内容) return 失败("invalid_set_growth");
	for (auto& [来源, 内容] : *套装内容) {
		if (来源.empty() || !内容.as_dict()) return 失败("invalid_set_growth_source");
		if (!::读出(*内容.as_dict(), 套装[Id(来源)])) return 失败("unknown_set_growth_stat");
	}
	return {};
}

#pragma once
#include "code/核心/操作结果.h"
#include "code/物品/equipment_resource.h"
#include "engine/core/value.h"

// What changes about a relic at one of its levels.
struct RelicLevelData {
	int 等级 = 1;
	std::string 详细属性文本; // blank: the relic's own text is used
	std::string 开发者备注;
	std::map<Id, Value> 参数覆盖;                           // new values for fields of the relic's effects
	std::vector<Res<EquipmentEffectResource>> 特效覆盖列表; // if not empty, these replace the relic's own effects

	STRUCT_FIELDS(RelicLevelData, 等级, 详细属性文本, 开发者备注, 参数覆盖, 特效覆盖列表)
};

// A reforge that the forge may offer for a relic on its highest level. Effects check for it by its id.
struct RelicReforgeOption {
	Id 重铸标识;
	std::string 重铸名称, 重铸描述, 重铸开发者备注;
	int 抽取权重 = 100;

	STRUCT_FIELDS(RelicReforgeOption, 重铸标识, 重铸名称, 重铸描述, 重铸开发者备注, 抽取权重)
};

// A relic. The backpack and the heroes have copies, each with its own level and reforge. The definition itself always
// stays on level 1.
class RelicResource : public EquipmentResource {
public:
	Id 获取装备槽位名() const override { return "圣遗物"; }
	Id 获取唯一标识() const; // the same for all copies of one relic

	// --- Copies
	Res<RelicResource> 创建独立实例() const; // with the same level and reforge
	// Returns a new copy, or 模板 itself if that is a copy already.
	static Res<RelicResource> 确保独立实例(const Res<RelicResource>& 模板);
	// Save and load the level and reforge of a copy.
	Value 导出实例数据() const;
	操作结果 导入实例数据(const Value& 快照);

	// --- Levels. A 指定等级 of −1 means the present level.
	int 获取当前等级() const { return std::clamp(_等级, 1, 最高等级()); }
	bool 设置当前等级(int 新等级); // returns false for the definition itself, because only copies can change
	bool 是否满级(int 指定等级 = -1) const { return 所指等级(指定等级) >= 最高等级(); }
	int 获取下一级消耗锻砂(int 指定等级 = -1) const; // in magic sand; 0 on the highest level
	// Returns the settings of a level. If that level has no settings, returns those of level 1. Null if both are
	// missing.
	const RelicLevelData* 获取等级配置(int 指定等级 = -1) const;
	std::string 获取当前等级详细文本() const;
	std::string 获取当前等级简述() const; // the item's `text` on level 1, the detailed text on higher levels

	// --- Reforges
	int 获取重铸消耗锻砂() const;
	bool 是否可重铸(int 指定等级 = -1) const { return 是否满级(指定等级) && !重铸选项列表.empty(); }
	Id 获取当前重铸标识() const { return _重铸标识; }
	bool 设置当前重铸标识(Id 标识);                        // empty: removes the reforge
	const RelicReforgeOption* 获取重铸选项(Id 标识) const; // null if there is none
	const RelicReforgeOption* 获取当前重铸选项() const { return 获取重铸选项(_重铸标识); }
	std::string 获取重铸文本() const; // one line about the present reforge; empty without one

	// Makes new effects and sets them up for a level and a reforge.
	std::vector<Res<EquipmentEffectResource>> 创建等级特效副本列表(int 等级, Id 重铸标识) const;

	int 等级上限 = 2;
	// Prices of the upgrades from level 1, from level 2 and so on, before the forge's discount. 0: the price depends on
	// the rarity.
	std::vector<int> 升级消耗列表{2};
	std::vector<RelicLevelData> 等级配置列表;
	int 重铸消耗锻砂 = 5; // price before the forge's discount; 0: it depends on the rarity
	int 重铸候选数量 = 3;
	std::vector<RelicReforgeOption> 重铸选项列表;

	FIELDS(RelicResource, EquipmentResource, 等级上限, 升级消耗列表, 等级配置列表, 重铸消耗锻砂, 重铸候选数量,
	       重铸选项列表)

private:
	int 最高等级() const { return std::max(等级上限, 1); }
	int 所指等级(int 指定等级) const { return 指定等级 < 1 ? 获取当前等级() : 指定等级; }

	bool _已独立实例 = false;
	int _等级 = 1;
	Id _重铸标识;
};

#pragma once
#include "engine/core/resource.h"

struct 基础属性 {
	Id 属性名; // the name of a stat in `Stats`
	double 数值;
};

// A hero at one level, before equipment.
struct CharacterLevelData {
	int 等级 = 1;
	int 升级所需经验 = 0; // experience needed for the next level; 0 at the highest level

	double 最大血量 = 1;
	double 最大防御 = 0; // the limit of 防御
	double 防御 = 0;
	double 最大法力值 = 0;
	double 最大精力 = 0;
	double 敏捷 = 0;
	double 闪避值 = 0, 暴击率 = 0; // percent
	double 破甲率 = 0.1;

	double 移动速度 = 0;
	double 攻击间隔 = 1;
	int 连击数 = 2;
	double 连击冷却 = 1;
	std::string 备注;

	std::array<基础属性, 9> 获取基础属性表() const;

	STRUCT_FIELDS(CharacterLevelData, 等级, 升级所需经验, 最大血量, 最大防御, 防御, 最大法力值, 最大精力, 敏捷, 闪避值,
	              暴击率, 破甲率, 移动速度, 攻击间隔, 连击数, 连击冷却, 备注)
};

// A hero's level table.
class CharacterProgressionData : public Resource {
public:
	// Null if there is no such level.
	const CharacterLevelData* 获取等级数据(int 指定等级) const;
	int 获取最大等级() const;
	// Everything that is wrong with the table.
	std::vector<std::string> 验证配置() const;

	Id character_id;
	std::string 数据版本;
	std::vector<CharacterLevelData> 等级列表; // level 1 first

	FIELDS(CharacterProgressionData, Resource, character_id, 数据版本, 等级列表)
};

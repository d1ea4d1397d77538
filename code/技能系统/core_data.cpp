/*
 * Sets the ranges of the core data's fields and picks the usable entries from its lists. Level
 * entries fall back to lower levels, while evolution options and altar cores are filtered for
 * validity and duplicates.
 */
#include "code/技能系统/core_data.h"
#include "code/技能系统/core_effect_data.h"
#include "engine/draw/picture.h"

DEFINE_FIELDS(CoreLevelData, field_range("等级", 1, 3))
DEFINE_FIELDS(CoreEvolutionOptionData, field_range("要求等级", 2, 3))
DEFINE_FIELDS(CoreData, field_range("能量上限", 1, 999), field_range("默认等级", 1, 3),
              field_range("可获得最高等级", 1, 3), field_range("数据最高等级", 1, 3))
DEFINE_FIELDS(CoreAltarProfileData, field_range("候选数量", 2, 4), field_range("主标签分值", 0, 10),
              field_range("副标签分值", 0, 10))

bool CoreEvolutionOptionData::是否有效(Id expected_core_id, int expected_level) const {
	// An empty expected_core_id accepts an option of any core. The resulting entry must have the
	// very level that the option requires.
	return !来源核心标识.empty() && !分支标识.empty() &&
	       (expected_core_id.empty() || 来源核心标识 == expected_core_id) && 要求等级 == expected_level &&
	       结果等级配置 && 结果等级配置->等级 == 要求等级 && 结果等级配置->可获得;
}

const CoreLevelData* CoreData::获取等级配置(int 目标等级) const {
	// With entries for levels 1 and 3, level 2 gets the entry for level 1.
	目标等级 = std::clamp(目标等级, 1, 数据最高等级);
	const CoreLevelData* 最高的 = nullptr;
	for (auto& 配置 : 等级配置)
		if (配置.等级 <= 目标等级 && (!最高的 || 配置.等级 > 最高的->等级)) 最高的 = &配置;
	return 最高的;
}

bool CoreData::是否可获得等级(int 目标等级) const {
	// A valid option is enough for level 2, whatever the core's own entry and 可获得最高等级 say.
	if (目标等级 == 2 && !获取合法进阶选项().empty()) return true;
	auto 配置 = 获取等级配置(目标等级);
	return 配置 && 配置->可获得 && 目标等级 <= 可获得最高等级;
}

std::vector<Res<CoreEvolutionOptionData>> CoreData::获取合法进阶选项() const {
	std::vector<Res<CoreEvolutionOptionData>> 合法;
	for (auto& 选项 : 进阶选项) {
		// The first valid option with a branch id wins, which is also the one that 获取进阶选项 returns.
		auto 同名 = [&](auto& 已有) { return 已有->分支标识 == 选项->分支标识; };
		if (选项 && 选项->是否有效(标识) && std::ranges::none_of(合法, 同名)) 合法.push_back(选项);
	}
	return 合法;
}

Res<CoreEvolutionOptionData> CoreData::获取进阶选项(Id 分支标识) const {
	for (auto& 选项 : 进阶选项)
		if (选项 && 选项->分支标识 == 分支标识 && 选项->是否有效(标识)) return 选项;
	return {};
}

std::vector<Res<CoreData>> CoreAltarProfileData::获取有效核心列表() const {
	std::vector<Res<CoreData>> 有效;
	for (auto& 核心 : 候选核心列表) {
		auto 相同 = [&](auto& 已有) { return 已有->标识 == 核心->标识; };
		// The null check must come first, since 相同 reads the core's id.
		if (核心 && !核心->标识.empty() && std::ranges::none_of(有效, 相同)) 有效.push_back(核心);
	}
	return 有效;
}

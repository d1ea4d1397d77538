/*
 * Looks up and checks the rows of a hero's level table. The lookups go by the level number stored
 * in a row, not by its position, so they don't depend on the order that 验证配置 demands.
 */
#include "code/玩家数据/character_progression_data.h"

DEFINE_FIELDS(CharacterLevelData, field_range("等级", 1, 999), field_range("升级所需经验", 0, 99999999),
              field_range("最大血量", 1, 999999), field_range("最大防御", 0, 999999), field_range("防御", 0, 999999),
              field_range("最大法力值", 0, 999999), field_range("最大精力", 0, 999999), field_range("敏捷", 0, 999999),
              field_range("闪避值", 0, 100), field_range("暴击率", 0, 100), field_range("破甲率", 0, 1),
              field_range("移动速度", 0, 999999), field_range("攻击间隔", 0.1, 999), field_range("连击数", 1, 99),
              field_range("连击冷却", 0, 999))
DEFINE_FIELDS(CharacterProgressionData)

std::array<基础属性, 9> CharacterLevelData::获取基础属性表() const {
	// The header fixes the size at 9, so another stat needs a change there too.
	return {{{"最大血量", 最大血量},
	         {"最大防御", 最大防御},
	         {"防御", 防御},
	         {"最大法力值", 最大法力值},
	         {"最大精力", 最大精力},
	         {"敏捷", 敏捷},
	         {"闪避值", 闪避值},
	         {"暴击率", 暴击率},
	         {"破甲率", 破甲率}}};
}

// The pointer leads into 等级列表, so it must not be kept while that list changes. If a level occurs
// twice, the first row is returned.
const CharacterLevelData* CharacterProgressionData::获取等级数据(int 指定等级) const {
	auto 行 = std::ranges::find(等级列表, 指定等级, &CharacterLevelData::等级);
	return 行 == 等级列表.end() ? nullptr : &*行;
}

// Returns 0 for an empty table.
int CharacterProgressionData::获取最大等级() const {
	int 最大 = 0;
	for (auto& 行 : 等级列表) 最大 = std::max(最大, 行.等级);
	return 最大;
}

std::vector<std::string> CharacterProgressionData::验证配置() const {
	std::vector<std::string> 错误;
	if (character_id.empty()) 错误.push_back("character_id 不能为空");
	if (等级列表.empty()) 错误.push_back("等级列表不能为空");

	int 期望 = 1;
	for (auto& 行 : 等级列表) {
		if (行.等级 != 期望)
			错误.push_back("等级必须从 1 连续排列，期望 " + std::to_string(期望) + "，实际 " + std::to_string(行.等级));
		// Counting goes on from the row's own level, so one gap gives one message: levels 1, 2, 4,
		// 5 are reported only at 4, where 3 was expected.
		期望 = 行.等级 + 1;
	}
	int 最大 = 获取最大等级();
	for (auto& 行 : 等级列表) {
		if (行.等级 < 最大 && 行.升级所需经验 <= 0)
			错误.push_back("非满级 " + std::to_string(行.等级) + " 的升级经验必须大于 0");
		if (行.等级 == 最大 && 行.升级所需经验 != 0)
			错误.push_back("满级 " + std::to_string(行.等级) + " 的升级经验必须为 0");
	}
	return 错误;
}

/*
 * Checks that a hero has an id, a scene and a level table, and collects every gap instead of
 * stopping at the first. Other empty fields are not reported.
 */
#include "code/玩家数据/character_definition_data.h"
#include "code/物品/main_weapon_resource.h"
#include "code/玩家数据/character_progression_data.h"
#include "engine/draw/picture.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(CharacterDefinitionData)

std::vector<std::string> CharacterDefinitionData::校验定义() const {
	std::vector<std::string> 问题;
	if (稳定ID.empty()) 问题.push_back("稳定ID 为空");
	if (!角色场景) 问题.push_back(显示名称 + " 角色场景未绑定");
	if (!成长配置) 问题.push_back(显示名称 + " 成长配置未绑定");
	return 问题;
}

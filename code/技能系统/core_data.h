#pragma once
#include "code/技能系统/skill_tag_data.h"

class Picture;

// A skill core: a hero picks one in a run.
class CoreData : public Resource {
public:
	Id 标识;
	std::string 显示名称;
	std::string 简要概括; // on its card
	std::string 描述;
	Res<Picture> 图标;
	Res<SkillTagData> 充能标签; // skills with this tag fill it

	FIELDS(CoreData, Resource, 标识, 显示名称, 简要概括, 描述, 图标, 充能标签)
};

#pragma once
#include "engine/core/resource.h"

class Picture;

// A theme of skills. Each core is charged by the skills that have its tag. Tags are compared as objects, not by id.
class SkillTagData : public Resource {
public:
	Id 标识;
	std::string 显示名称, 描述;
	Color 显示颜色{1, 1, 1, 1};
	Res<Picture> 图标;
	Id 关联核心标识; // the core that this tag charges

	FIELDS(SkillTagData, Resource, 标识, 显示名称, 描述, 显示颜色, 图标, 关联核心标识)
};

#pragma once
#include "engine/core/resource.h"

class Picture;

// What a skill is about. A core is charged by one tag: by this very object, not by another with the same id.
class SkillTagData : public Resource {
public:
	Id 标识;
	std::string 显示名称, 描述;
	Color 显示颜色{1, 1, 1, 1};
	Res<Picture> 图标;
	Id 关联核心标识; // the core that it feeds

	FIELDS(SkillTagData, Resource, 标识, 显示名称, 描述, 显示颜色, 图标, 关联核心标识)
};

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

// What a core altar offers.
class CoreAltarProfileData : public Resource {
public:
	// Each core once, without those that have no id.
	std::vector<Res<CoreData>> 获取有效核心列表() const;
	bool 是否有效() const { return 候选数量 >= 2 && int(获取有效核心列表().size()) >= 候选数量; }

	std::vector<Res<CoreData>> 候选核心列表; // the first ones are preferred
	int 候选数量 = 2;                        // for each hero
	// What a core is worth to a hero for each of his skills that charges it.
	double 主标签分值 = 2, 副标签分值 = 1;

	FIELDS(CoreAltarProfileData, Resource, 候选核心列表, 候选数量, 主标签分值, 副标签分值)
};

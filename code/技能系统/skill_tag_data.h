#pragma once
#include "engine/core/resource.h"

// What a skill is about, such as stunning. Skills of a tag fill the cores that go with it.
class SkillTagData : public Resource {
public:
	Id 标识;
	std::string 显示名称;

	FIELDS(SkillTagData, Resource, 标识, 显示名称)
};

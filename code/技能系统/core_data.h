#pragma once
#include "engine/core/resource.h"

// A skill core: a hero picks one in a run.
class CoreData : public Resource {
public:
	Id 标识;
	std::string 显示名称;
	std::string 简要概括; // on its card
	std::string 描述;

	FIELDS(CoreData, Resource, 标识, 显示名称, 简要概括, 描述)
};

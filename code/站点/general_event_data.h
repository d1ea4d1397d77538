#pragma once
#include "engine/core/resource.h"

// What a choice event tells; each kind adds its own numbers.
class GeneralEventData : public Resource {
public:
	virtual bool 是否有效() const;

	std::string 事件标题 = "未知事件";
	std::string 事件正文;
	std::string 资源提示; // the small line below

	FIELDS(GeneralEventData, Resource, 事件标题, 事件正文, 资源提示)
};

#pragma once
#include "engine/core/resource.h"

// The texts of a choice event. Each kind of event adds its own numbers.
class GeneralEventData : public Resource {
public:
	virtual bool 是否有效() const;

	std::string 事件标题 = "未知事件";
	std::string 事件正文;
	std::string 资源提示; // the small line below the text

	FIELDS(GeneralEventData, Resource, 事件标题, 事件正文, 资源提示)
};

#pragma once
#include "engine/core/resource.h"

class Random;

// Lines for one kind of event. A hero says one of them when such an event begins.
class GreetingTextGroupData : public Resource {
public:
	// The lines that aren't blank.
	std::vector<std::string> 获取有效文本列表() const;
	// Empty if there is no line.
	std::string 获取随机文本(Random& 随机) const;

	Id 文本组ID;
	std::string 显示名称; // for designers
	std::vector<std::string> 寒暄文本列表;

	FIELDS(GreetingTextGroupData, Resource, 文本组ID, 显示名称, 寒暄文本列表)
};

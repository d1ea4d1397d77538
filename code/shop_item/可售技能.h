#pragma once
#include "engine/core/resource.h"

// What the permanent shop needs to know about a skill that it sells. Skill definitions derive from this class.
class 可售技能 : public Resource {
public:
	virtual Id 获取skill_id() const = 0;
	// Only active skills are for sale.
	virtual bool 是否主动技能() const = 0;
	virtual std::string 获取面向玩家描述(int) const { return {}; } // the argument is the level

	FIELDS(可售技能, Resource)
};

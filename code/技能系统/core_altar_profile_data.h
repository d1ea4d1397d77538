#pragma once
#include "engine/core/resource.h"

class CoreData;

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

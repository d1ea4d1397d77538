#pragma once
#include "code/技能系统/skill_offer_data.h"
#include "code/核心/操作结果.h"

// What came of learning a skill or of taking it further. The reason is also there after a success, such as "upgraded".
struct 技能操作结果 : 操作结果 {
	Res<SkillData> skill_data;   // what the slot holds now
	Res<SkillData> source_skill; // what it held before it evolved
	Id branch_id;
	int slot_index = -1, new_level = 0;
};

struct 技能选择结果 : 技能操作结果 {
	SkillOfferData offer;
	bool requires_exchange = false;            // all slots are full: one of them must be given up
	std::vector<SkillOfferData> branch_offers; // one of these must be chosen next
};

// What a hero's skills can charge by one tag.
struct 标签统计 {
	Id tag_id, core_id;
	double score = 0, energy_total = 0;
	int primary_count = 0, secondary_count = 0;
};

// A skill that is switched on and off: a node below the hero, as long as it runs.
class 开关技能运行时 {
public:
	virtual ~开关技能运行时() = default;
	virtual bool 是否开启中() const = 0;
	virtual void 停止开关(bool 是否死亡 = false) = 0;
};

#pragma once
#include "code/技能系统/skill_offer_data.h"
#include "code/核心/操作结果.h"

// The result of learning, upgrading or evolving a skill. The reason is also set after a success, such as "upgraded".
struct 技能操作结果 : 操作结果 {
	Res<SkillData> skill_data;   // the skill that is in the slot now
	Res<SkillData> source_skill; // the skill before the evolution
	Id branch_id;
	int slot_index = -1, new_level = 0;
};

struct 技能选择结果 : 技能操作结果 {
	SkillOfferData offer;
	bool requires_exchange = false; // all slots are full: the player must choose a skill that this one replaces
	std::vector<SkillOfferData> branch_offers; // the player must choose one of these next
};

// How well a hero's active skills charge the core with this tag.
struct 标签统计 {
	Id tag_id, core_id;
	double score = 0, energy_total = 0;
	int primary_count = 0, secondary_count = 0;
};

// The running effect of a skill that is switched on and off. It is a child node of the hero until the skill is switched
// off.
class 开关技能运行时 {
public:
	virtual ~开关技能运行时() = default;
	virtual bool 是否开启中() const = 0;
	virtual void 停止开关(bool 是否死亡 = false) = 0;
};

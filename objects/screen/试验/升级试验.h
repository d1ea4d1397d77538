#pragma once
#include "code/事件系统/遭遇开关.h"
#include "engine/core/resource.h"
#include "engine/time/task.h"
#include "engine/tree/canvas_node.h"

class SkillData;

struct 试验技能 {
	Res<SkillData> 技能;
	int 等级 = 1;
	STRUCT_FIELDS(试验技能, 技能, 等级)
};

// The skills that a hero has when he gains a level, and those that he may be offered.
struct 升级场合 {
	std::vector<试验技能> 已有;
	std::vector<Res<SkillData>> 候选;
	STRUCT_FIELDS(升级场合, 已有, 候选)
};

// All heroes in its scene gain a level together, again and again, each time with the next entry of 场合.
class 升级试验 : public Node2D, public 遭遇开关 {
public:
	std::map<Id, std::vector<升级场合>> 场合; // the entries for each hero, by his id
	double 间隔 = 3;

	bool 是否禁用遭遇事件() const override { return true; }
	void ready() override;
	FIELDS(升级试验, Node2D, 场合, 间隔)

private:
	Task<> 陆续升级();
	void 升级(Id 英雄标识, const 升级场合& 这次);
};

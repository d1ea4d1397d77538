#pragma once
#include "code/事件系统/encounter_event_resource.h"

struct OrderedRandomEventOptionData {
	bool 是否可参与抽取() const { return 事件资源 && 相对权重 > 0 && 事件资源->是否有效(); }

	Res<EncounterEventResource> 事件资源;
	double 相对权重 = 1;

	STRUCT_FIELDS(OrderedRandomEventOptionData, 事件资源, 相对权重)
};

// A placeholder among the fixed events of a stage. For each run, the planner replaces it by one of 候选事件列表, so the
// fields that it inherits from an event aren't used. No candidate may be a slot itself.
class OrderedRandomEventSlotData : public EncounterEventResource {
public:
	std::string 获取提示文本() const override;
	bool 是否有效() const override { return true; }

	Id 槽位标识; // unique in its stage
	std::vector<OrderedRandomEventOptionData> 候选事件列表;
	Res<EncounterEventResource> 保底事件; // used if no candidate can be drawn

	FIELDS(OrderedRandomEventSlotData, EncounterEventResource, 槽位标识, 候选事件列表, 保底事件)
};

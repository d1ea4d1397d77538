#pragma once
#include "engine/core/resource.h"

class EncounterEventResource;

// The kind of an event in a pool. ANY fits every insertion point.
enum class EventCategory : std::uint8_t { ANY, COMBAT, REWARD, ECONOMY, RECOVERY, CHOICE, RISK };
ENUM_NAMES(EventCategory, ANY, COMBAT, REWARD, ECONOMY, RECOVERY, CHOICE, RISK)

// A place between two fixed events of a stage, where events of its pool may go.
struct EventInsertionPointData {
	bool 是否允许分类(EventCategory 分类) const;

	Id 插入点标识;                 // a point without an id is ignored
	int 位于保底事件之后索引 = -1; // −1: before the first fixed event
	int 最大插入数量 = 1;
	std::vector<EventCategory> 允许事件分类; // empty: all kinds
	bool 是否首领前插入点 = false;
	bool 是否启用 = true;

	STRUCT_FIELDS(EventInsertionPointData, 插入点标识, 位于保底事件之后索引, 最大插入数量, 允许事件分类,
	              是否首领前插入点, 是否启用)
};

struct RandomEventPoolEntryData {
	bool 是否有效() const;
	Id 获取事件唯一标识() const;
	bool 是否允许插入点(Id 插入点标识) const;

	Res<EncounterEventResource> 事件资源;
	double 基础权重 = 1;
	EventCategory 事件分类 = EventCategory::ANY;
	std::vector<Id> 允许的插入点标识; // empty: all of them
	bool 必须紧接敌人遭遇 = false;    // can only be inserted directly before a fixed fight
	bool 禁止出现在首领之前 = false;

	STRUCT_FIELDS(RandomEventPoolEntryData, 事件资源, 基础权重, 事件分类, 允许的插入点标识, 必须紧接敌人遭遇,
	              禁止出现在首领之前)
};

// One stage of a run: fixed events in order, and a pool of events to put between them.
struct EventStageProfileData {
	// The valid fixed events. Slots (OrderedRandomEventSlotData) count as events; the planner fills them.
	std::vector<Res<EncounterEventResource>> 获取有效保底事件() const;
	bool 是否有效() const;

	Id 阶段标识; // early, early_mid, mid_late, late: music, drops and rewards depend on it
	std::string 阶段显示名称;
	std::vector<Res<EncounterEventResource>> 保底事件序列;
	std::vector<RandomEventPoolEntryData> 随机事件池;
	std::vector<EventInsertionPointData> 随机插入点;
	int 当前阶段最大随机事件数量 = 0;
	int 阶段事件中位数量 = 1, 阶段事件数量浮动 = 0; // usual number of events, and the largest difference from it
	bool 禁止阶段内事件重复 = true;

	STRUCT_FIELDS(EventStageProfileData, 阶段标识, 阶段显示名称, 保底事件序列, 随机事件池, 随机插入点,
	              当前阶段最大随机事件数量, 阶段事件中位数量, 阶段事件数量浮动, 禁止阶段内事件重复)
};

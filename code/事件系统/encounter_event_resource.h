#pragma once
#include "engine/core/resource.h"

class EncounterSpawnEntry;
class GreetingTextGroupData;
class Random;

enum class EventType : std::uint8_t {
	ENEMY,
	TREASURE_CHEST,
	REST_STATION,
	SHOP,
	CORE_ALTAR,
	MAGIC_FORGE,
	GENERAL_CHOICE
};

// One event of a run. This base class is a fight; chests, shops and the other stations are subclasses. A subclass sets
// 事件类型 in its constructor, adds the fields that it needs and checks them in 是否有效.
class EncounterEventResource : public Resource {
public:
	// The event's id in a run: 事件标识, or the path of this resource if 事件标识 is empty.
	Id 获取事件唯一标识() const { return 事件标识.empty() ? path() : 事件标识; }
	// What the banner says when the event begins.
	virtual std::string 获取提示文本() const;
	// Whether the event can be played. Invalid events are skipped and never planned.
	virtual bool 是否有效() const;
	// What a hero says when the event begins; empty: nothing.
	std::string 尝试获取寒暄文本(Random& 随机) const;

	// The entries that have a scene for the enemy.
	std::vector<Res<EncounterSpawnEntry>> 获取有效敌人生成列表() const;
	// Seconds between the appearance of the previous enemy and this one. 索引 is the index of 条目 in
	// 获取有效敌人生成列表.
	double 获取指定索引最终生成延迟(int 索引, const EncounterSpawnEntry& 条目) const;

	EventType 事件类型 = EventType::ENEMY; // set by the constructor, not by the data
	Id 事件标识;
	std::string 显示名称;
	int 事件等级 = 1;
	std::string 事件提示文本;
	double 开始前等待 = 0;     // seconds from the banner to the event itself
	bool 是否通关事件 = false; // the run is won when this event is completed
	Res<GreetingTextGroupData> 寒暄文本组;
	double 寒暄出现概率 = 0.5;

	std::vector<Res<EncounterSpawnEntry>> 敌人生成列表;
	// The first enemy comes earlier and the second one later, so that a fight begins soon and with a single enemy.
	bool 首敌生成提前 = true;
	double 首敌生成提前秒数 = 1;
	bool 次敌生成推后 = true;
	double 次敌生成推后秒数 = 1;
	double 后续敌人最小间隔 = 0;

	FIELDS(EncounterEventResource, Resource, 事件标识, 显示名称, 事件等级, 事件提示文本, 开始前等待, 是否通关事件,
	       寒暄文本组, 寒暄出现概率, 敌人生成列表, 首敌生成提前, 首敌生成提前秒数, 次敌生成推后, 次敌生成推后秒数,
	       后续敌人最小间隔)
};

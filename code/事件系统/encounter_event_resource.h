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

// One event of a run; this class itself is a fight. Chests, shops and the other stations are the subclasses beside it:
// their constructors set 事件类型, they add the fields that they need, and 是否有效 tells whether these are complete.
class EncounterEventResource : public Resource {
public:
	// The event's id in a run: 事件标识, or its path if that is empty.
	Id 获取事件唯一标识() const { return 事件标识.empty() ? path() : 事件标识; }
	// What the banner says when the event begins.
	virtual std::string 获取提示文本() const;
	// Whether the event can be played. The driver skips invalid events, and no plan has them.
	virtual bool 是否有效() const;
	// What a hero says when the event begins; empty: nothing.
	std::string 尝试获取寒暄文本(Random& 随机) const;

	// The entries that name an enemy.
	std::vector<Res<EncounterSpawnEntry>> 获取有效敌人生成列表() const;
	// Seconds from the previous enemy's appearance to this one's. 索引 is the place of 条目 in the list above.
	double 获取指定索引最终生成延迟(int 索引, const EncounterSpawnEntry& 条目) const;

	EventType 事件类型 = EventType::ENEMY; // follows from the class, so data do not give it
	Id 事件标识;
	std::string 显示名称;
	int 事件等级 = 1;
	std::string 事件提示文本;
	double 开始前等待 = 0;     // seconds from the banner to the event itself
	bool 是否通关事件 = false; // the run is won when this event is completed
	Res<GreetingTextGroupData> 寒暄文本组;
	double 寒暄出现概率 = 0.5;

	std::vector<Res<EncounterSpawnEntry>> 敌人生成列表;
	// The first enemy comes early and the second late, so that a fight begins soon, and with a single enemy.
	bool 首敌生成提前 = true;
	double 首敌生成提前秒数 = 1;
	bool 次敌生成推后 = true;
	double 次敌生成推后秒数 = 1;
	double 后续敌人最小间隔 = 0;

	FIELDS(EncounterEventResource, Resource, 事件标识, 显示名称, 事件等级, 事件提示文本, 开始前等待, 是否通关事件,
	       寒暄文本组, 寒暄出现概率, 敌人生成列表, 首敌生成提前, 首敌生成提前秒数, 次敌生成推后, 次敌生成推后秒数,
	       后续敌人最小间隔)
};

#pragma once
#include "engine/core/resource.h"
#include "engine/time/signal.h"

class EncounterEventResource;
class EventDifficultyProfileData;

// The course of a run, as other systems see it. The event driver implements this.
class 事件进程 {
public:
	virtual ~事件进程() = default;
	Signal<Id, int> 事件阶段开始; // before the first event of each stage
	Signal<const EncounterEventResource&> 事件开始;
	Signal<const EncounterEventResource&> 敌人交战开始; // only in fights: just before the first enemy appears
	Signal<const EncounterEventResource&> 事件完成;     // emitted while the event is still the current one

	virtual Id 获取当前编排阶段标识() const = 0; // early, early_mid, mid_late, late; empty if the run is in no stage
	virtual Res<EncounterEventResource> 获取当前事件资源() const = 0;
	virtual bool 当前事件允许永久货币掉落() const = 0;
	virtual bool 是否处于敌人已参战的事件() const = 0;
	// True when all enemies of the run's final event have appeared and are dead. Whatever still happens, the run is
	// won.
	virtual bool 是否胜局已定() const { return false; }
	virtual Res<EventDifficultyProfileData> 获取当前难度事件配置() const = 0;
	virtual std::span<const Res<EventDifficultyProfileData>> 获取可用难度事件配置() const = 0;
};

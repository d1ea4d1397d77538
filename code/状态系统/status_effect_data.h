#pragma once
#include "engine/core/resource.h"

class StatusController;
class StatusInstance;

// One thing that a status does to its fighter. All fighters share this object, so data about one fighter are stored in
// the StatusInstance. Changes to the fighter are registered under the 运行时标识 of the StatusInstance.
class StatusEffectData : public Resource {
public:
	virtual void 应用(StatusController& 控制器, StatusInstance& 实例) const {}
	// The fighter got the status again. Its time, stacks and strength are up to date already.
	virtual void 刷新(StatusController& 控制器, StatusInstance& 实例) const { 应用(控制器, 实例); }
	virtual void 移除(StatusController& 控制器, StatusInstance& 实例) const {}
	// Called in every fixed step, after the remaining time has been reduced. The last call comes when no time is left.
	virtual void 更新(StatusController& 控制器, StatusInstance& 实例, double 经过时间) const {}
	// Factor for what a potion restores; 恢复类型 is "health" or "energy".
	virtual double 获取消耗品恢复倍率(Id 恢复类型, const StatusInstance& 实例) const { return 1; }

	FIELDS(StatusEffectData, Resource)
};

#pragma once
#include "engine/core/resource.h"

class StatusController;
class StatusInstance;

// One thing that a status does to its fighter. All fighters share it, so whatever it has to remember about one of them
// lies in the instance, and whatever it changes is registered under the instance's runtime id.
class StatusEffectData : public Resource {
public:
	virtual void 应用(StatusController& 控制器, StatusInstance& 实例) const {}
	// The same status came again: its time, stacks and strength are renewed already.
	virtual void 刷新(StatusController& 控制器, StatusInstance& 实例) const { 应用(控制器, 实例); }
	virtual void 移除(StatusController& 控制器, StatusInstance& 实例) const {}
	// In every fixed step, after the countdown; so it is called once more with no time left.
	virtual void 更新(StatusController& 控制器, StatusInstance& 实例, double 经过时间) const {}
	// What a potion restores, by its kind: "health" or "energy".
	virtual double 获取消耗品恢复倍率(Id 恢复类型, const StatusInstance& 实例) const { return 1; }

	FIELDS(StatusEffectData, Resource)
};

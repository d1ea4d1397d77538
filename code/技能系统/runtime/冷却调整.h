#pragma once
#include "engine/core/id.h"

class SkillCaster;
class SkillInstance;

// Lets the cool-downs of a hero's skills run, and shortens or lengthens them.
class 冷却调整 {
public:
	explicit 冷却调整(SkillCaster& 释放器) : _释放器(释放器) {}

	void 计时(double delta);
	void 通知(int 槽); // call it after any change of this slot's cool-down; does nothing if the slot doesn't exist

	// Applies 改动 to all active skills for which 符合 is true. Returns whether any cool-down became shorter.
	bool 改变(const std::function<bool(const SkillInstance&)>& 符合, const std::function<void(SkillInstance&)>& 改动);
	bool 缩短施法冷却(int cast_uid, double 总时长倍率);
	bool 延长施法冷却(int cast_uid, double 总时长倍率);

private:
	SkillCaster& _释放器;
};

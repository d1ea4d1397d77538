#pragma once
#include "engine/core/id.h"

class SkillCaster;
class SkillInstance;

// The cool-downs of a hero's skills, and what shortens them.
class 冷却调整 {
public:
	explicit 冷却调整(SkillCaster& 释放器) : _释放器(释放器) {}

	void 计时(double delta);
	void 通知(int 槽); // whoever changes a cool-down calls this; the slot may be gone by then

	// The active ones that fit; answers whether one of them has less left than before.
	bool 改变(const std::function<bool(const SkillInstance&)>& 符合, const std::function<void(SkillInstance&)>& 改动);
	bool 缩短施法冷却(int cast_uid, double 总时长倍率);
	bool 延长施法冷却(int cast_uid, double 总时长倍率);

private:
	SkillCaster& _释放器;
};

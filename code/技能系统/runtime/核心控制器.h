#pragma once
#include "code/战斗/hit_result.h"

class SkillData;
class 战斗者;

// The interface through which skills use a hero's core; his child "CoreController" implements it. Everything else
// reaches the core through the SkillCaster's signals.
class 核心控制器 {
public:
	virtual ~核心控制器() = default;
	virtual void 处理造成伤害前(战斗者& 目标, Record& 攻击数据) = 0;
	virtual void 通知任意直接有效命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果) = 0;
	// Call this for hits by active skills, but not for hits by cores.
	virtual void 通知有效命中(const SkillData& 技能, 战斗者& 目标, Vec2 命中位置, int 施法编号) = 0;
	// Call this when the clip that the core has requested reaches its blow.
	virtual void 提交核心动作(int 动作令牌) = 0;
};

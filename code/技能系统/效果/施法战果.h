#pragma once
#include "code/技能系统/runtime/skill_context.h"

// True if the hit comes from the cast of an active skill.
bool 是否主动施法(const Record& 攻击数据);

// What a cast has achieved: the enemies hit so far, and the rewards that its hero has got for them.
struct 施法战果 {
	int cast_uid = 0;
	std::vector<ObjectId> 命中目标;
	int 已得档位 = 0;
	bool 击杀已结算 = false;
};

// The results of a hero's latest casts. A hit without a cast number is never added to earlier hits.
class 施法战果表 {
public:
	施法战果& 获取(int cast_uid);
	施法战果& 记录命中(const SkillContext& context);

private:
	std::vector<施法战果> _战果;
};

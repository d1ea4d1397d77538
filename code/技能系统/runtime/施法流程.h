#pragma once
#include "code/战斗/技能消耗.h"
#include "code/技能系统/skill_data.h"

class SkillCaster;
class SkillInstance;
class 战斗者;

// The first part of a cast: checks whether he may cast, finds the target, takes the price, and starts the clip or the
// effects.
class 施法流程 {
public:
	explicit 施法流程(SkillCaster& 释放器) : _释放器(释放器) {}

	bool cast_skill(int 槽, bool 手动请求);
	bool cast_skill_data(Res<SkillData> 技能);
	void 设置延后条件(Object& 要求者, std::function<bool()> 条件);
	void 清除延后条件(const Object& 要求者);
	void 排空延后();
	消耗支付结果 询问消耗(const SkillInstance& 实例) const;

	// --- For the other helpers
	int 建立记录(int 槽, const 消耗支付结果& 花费); // returns the number of the cast
	// Starts the cast's clip. If the skill has no clip, applies the effects immediately.
	bool 开始生效(int cast_uid);
	// Refunds a cast that has had no effect yet, resets its cool-down and forgets it.
	void 退还(int cast_uid);
	// A delayed sound is not played if the cast has been broken off.
	void 播放音效(int cast_uid, Id 音效, double 延迟);
	void 面向(const 战斗者& 目标);

private:
	// Checks everything except the price. A message in the result is shown to the player.
	操作结果 可以施放(const SkillInstance& 实例);
	bool 拒绝(const SkillData& 技能, const 操作结果& 原因);
	操作结果 付不起(const SkillData& 技能, const 消耗支付结果& 花费) const;
	消耗支付结果 支付(const SkillInstance& 实例);
	void 播放起手音效(int cast_uid);
	bool 须延后() const;

	SkillCaster& _释放器;
	int _施法编号 = 0;
	struct 延后要求 {
		Ref<Object> 要求者;
		std::function<bool()> 条件;
	};
	std::vector<延后要求> _延后要求;
	std::vector<Id> _延后技能;
};

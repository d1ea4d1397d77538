#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/value.h"

class SkillCaster;
class SkillInstance;

// Saves a hero's skills in checkpoints: which he owns, their levels, cool-downs and earned health. Everything else
// about them starts afresh after loading.
class 技能存档 {
public:
	explicit 技能存档(SkillCaster& 释放器) : _释放器(释放器) {}

	Value 导出() const;
	操作结果 验证(const Value& 快照) const;
	操作结果 导入(const Value& 快照);

private:
	操作结果 读出(const Value& 快照, std::vector<std::shared_ptr<SkillInstance>>& 到) const;

	SkillCaster& _释放器;
};

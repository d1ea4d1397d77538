#pragma once
#include "code/技能系统/skill_data.h"

// A skill that a hero owns: its level and its cool-down.
class SkillInstance {
public:
	explicit SkillInstance(Res<SkillData> data, int 技能等级 = 1) : data(std::move(data)), 技能等级(技能等级) {}

	void update(double delta);
	bool can_cast() const { return cooldown_left <= 0; }
	double 获取精力消耗() const { return data->获取精力消耗(技能等级); }

	// --- The cool-down. While it runs, the cast that started it can still change its length.
	void start_cooldown(int 施法编号 = 0, double 总时长倍率 = 1);
	void 设置当前冷却(double 剩余时间); // afterwards, no cast can change the length
	void 缩短当前冷却(double 秒数);
	bool 应用本次冷却总时长倍率(int 施法编号, double 总时长倍率); // false if the cool-down would not become shorter
	bool 设置本次冷却总时长倍率(int 施法编号, double 总时长倍率);

	Res<SkillData> data; // changes when the skill evolves
	int 技能等级 = 1;
	double 血量上限加成 = 0; // extra maximum health that the skill has earned; lost with the skill
	double cooldown_left = 0;
	double 本次基础冷却总时长 = 0, 本次冷却总时长 = 0, 本次冷却已过去 = 0;
	int 当前冷却施法编号 = 0;

private:
	bool 是本次冷却(int 施法编号) const;
	void 设置总时长(double 总时长);
};

/*
 * Runs a skill's cool-down by counting the time passed against a total, so that a cast can change
 * the total midway and keep the seconds that have already gone by. Factors apply to the base
 * total, so a later one replaces an earlier one.
 */
#include "code/技能系统/runtime/skill_instance.h"

void SkillInstance::update(double delta) { 缩短当前冷却(delta); }

void SkillInstance::缩短当前冷却(double 秒数) {
	double 一步 = std::clamp(秒数, 0.0, std::max(cooldown_left, 0.0));
	本次冷却已过去 += 一步;
	cooldown_left -= 一步;
}

void SkillInstance::start_cooldown(int 施法编号, double 总时长倍率) {
	本次基础冷却总时长 = data->获取冷却时间(技能等级);
	本次冷却已过去 = 0;
	当前冷却施法编号 = 施法编号;
	设置总时长(本次基础冷却总时长 * std::max(总时长倍率, 0.0));
}

void SkillInstance::设置当前冷却(double 剩余时间) {
	cooldown_left = std::max(剩余时间, 0.0);
	本次基础冷却总时长 = 本次冷却总时长 = std::max(data->获取冷却时间(技能等级), cooldown_left);
	本次冷却已过去 = 本次冷却总时长 - cooldown_left;
	当前冷却施法编号 = 0;
}

bool SkillInstance::应用本次冷却总时长倍率(int 施法编号, double 总时长倍率) {
	double 新的 = 本次基础冷却总时长 * std::max(总时长倍率, 0.0);
	if (!是本次冷却(施法编号) || 新的 >= 本次冷却总时长) return false;
	设置总时长(新的);
	return true;
}

bool SkillInstance::设置本次冷却总时长倍率(int 施法编号, double 总时长倍率) {
	double 新的 = 本次基础冷却总时长 * std::max(总时长倍率, 0.0);
	if (!是本次冷却(施法编号) || approximately_equal(新的, 本次冷却总时长)) return false;
	设置总时长(新的);
	return true;
}

bool SkillInstance::是本次冷却(int 施法编号) const {
	return 施法编号 > 0 && 施法编号 == 当前冷却施法编号 && 本次基础冷却总时长 > 0;
}

void SkillInstance::设置总时长(double 总时长) {
	本次冷却总时长 = 总时长;
	// With a base of 10 s and 3 s passed, a factor of 0.5 leaves 5 − 3 = 2 s.
	cooldown_left = std::max(总时长 - 本次冷却已过去, 0.0);
}

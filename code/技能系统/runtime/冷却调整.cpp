/*
 * Walks the slots from 0 until one has no instance, changes the cool-downs there and announces the
 * new values through the caster. Changes meant for one cast go through its record, which keeps the
 * factor for a cool-down that hasn't begun.
 */
#include "code/技能系统/runtime/冷却调整.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/技能运行状态.h"

void 冷却调整::计时(double delta) {
	for (int 槽 = 0; auto 实例 = _释放器.获取技能实例(槽); 槽++) {
		if (实例->can_cast()) continue;
		实例->update(delta);
		通知(槽);
	}
}

void 冷却调整::通知(int 槽) {
	auto 实例 = _释放器.获取技能实例(槽);
	if (实例) _释放器.技能冷却变化(槽, 实例->cooldown_left, 实例->data->获取冷却时间(实例->技能等级));
}

bool 冷却调整::改变(const std::function<bool(const SkillInstance&)>& 符合,
                    const std::function<void(SkillInstance&)>& 改动) {
	bool 变短 = false;
	for (int 槽 = 0; auto 实例 = _释放器.获取技能实例(槽); 槽++) {
		if (!实例->data->是否主动技能() || !符合(*实例)) continue;
		// Compared around the change, because 改动 may also lengthen the cool-down or leave it
		// alone.
		double 之前 = 实例->cooldown_left;
		改动(*实例);
		变短 |= 实例->cooldown_left < 之前;
		通知(槽);
	}
	return 变短;
}

// Also works before the cast's cool-down has begun: the cast's record keeps the factor, and the cool-down begins with
// the shorter time.
bool 冷却调整::缩短施法冷却(int cast_uid, double 总时长倍率) {
	auto 记录 = _释放器.状态->获取记录(cast_uid);
	if (!记录) return false;
	// The smallest factor wins, and factors don't multiply: 0.8 followed by 0.5 gives 0.5, not
	// 0.4.
	double 之前 =
	    std::exchange(记录->cooldown_multiplier, std::min(记录->cooldown_multiplier, std::max(总时长倍率, 0.0)));
	bool 正在冷却 = 记录->skill_instance->应用本次冷却总时长倍率(cast_uid, 记录->cooldown_multiplier);
	if (正在冷却) 通知(记录->slot_index);
	return 正在冷却 || 记录->cooldown_multiplier < 之前;
}

bool 冷却调整::延长施法冷却(int cast_uid, double 总时长倍率) {
	auto 记录 = _释放器.状态->获取记录(cast_uid);
	if (!记录) return false;
	// Here the largest wins, so a recorded 0.5 followed by 1.5 becomes 1.5.
	double 之前 = std::exchange(记录->cooldown_multiplier, std::max(记录->cooldown_multiplier, 总时长倍率));
	bool 正在冷却 = 记录->skill_instance->设置本次冷却总时长倍率(cast_uid, 记录->cooldown_multiplier);
	if (正在冷却) 通知(记录->slot_index);
	return 正在冷却 || 记录->cooldown_multiplier > 之前;
}

#pragma once
#include "code/玩家数据/玩家数据状态.h"

class SaintBlessingData;
class SkillCaster;
class SkillInstance;
class Stats;

struct 圣女祈福状态 {
	bool owned = false;
	std::int64_t remaining_seconds = 0; // seconds until the blessing may be used again
	bool available = false;
};

// When the saint's blessing may be used again. Its cool-down runs only while a run is being played. The remaining time
// is saved every few seconds, so a player who quits the game loses only these few seconds.
class 圣女祈福 : public virtual 玩家数据状态 {
public:
	// Sent by the skill caster when the player uses a skill for which the hero lacks energy: caster, slot, instance,
	// the hero's stats.
	Signal<SkillCaster&, int, SkillInstance&, Stats&> 圣女祈福请求;

	Res<SaintBlessingData> 获取圣女祈福配置() const; // null if the shop doesn't sell the blessing
	圣女祈福状态 获取圣女祈福状态() const;
	// Call this before the blessing takes effect. If the call fails, the blessing must not take effect.
	操作结果 尝试开始圣女祈福冷却();

protected:
	void 消耗圣女祈福冷却时间(double 经过秒数);
	void 重新计冷却() { _已消耗秒数 = _未保存秒数 = 0; } // call after the stored cool-down was replaced

private:
	static constexpr double 冷却持久化间隔秒数 = 10;

	double 冷却剩余秒数() const { return std::max(double(数据().圣女祈福冷却剩余秒数) - _已消耗秒数, 0.0); }
	操作结果 保存冷却(double 剩余秒数);

	double _已消耗秒数 = 0; // how much of the stored cool-down has already passed
	double _未保存秒数 = 0; // seconds since the last attempt to write the cool-down
};

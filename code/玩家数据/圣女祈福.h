#pragma once
#include "code/玩家数据/玩家数据状态.h"

class SaintBlessingData;
class SkillCaster;
class SkillInstance;
class Stats;

struct 圣女祈福状态 {
	bool owned = false;
	std::int64_t remaining_seconds = 0; // of the cool-down
	bool available = false;
};

// When the saint's blessing may be used again. Its cool-down runs down only while a run is being played. The rest is
// written every few seconds: whoever quits the game waits no more than those few seconds again.
class 圣女祈福 : public virtual 玩家数据状态 {
public:
	// The skill caster tells here that the player wanted a skill (caster, slot, instance, the hero's stats) for which
	// energy is missing.
	Signal<SkillCaster&, int, SkillInstance&, Stats&> 圣女祈福请求;

	Res<SaintBlessingData> 获取圣女祈福配置() const; // null where nobody sells the blessing
	圣女祈福状态 获取圣女祈福状态() const;
	// Only after a success may the blessing take effect.
	操作结果 尝试开始圣女祈福冷却();

protected:
	void 消耗圣女祈福冷却时间(double 经过秒数);
	void 重新计冷却() { _已消耗秒数 = _未保存秒数 = 0; } // after the stored cool-down was replaced

private:
	static constexpr double 冷却持久化间隔秒数 = 10;

	double 冷却剩余秒数() const { return std::max(double(数据().圣女祈福冷却剩余秒数) - _已消耗秒数, 0.0); }
	操作结果 保存冷却(double 剩余秒数);

	double _已消耗秒数 = 0; // how much of the stored cool-down has already passed
	double _未保存秒数 = 0; // since the last attempt to write it
};

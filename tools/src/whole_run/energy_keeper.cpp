/*
 * Follows each fight from its start signal to the event's completion and, on every fixed step
 * until one skill is affordable, compares the heroes' energy with the cost of their active skills.
 */
#include "tools/src/whole_run/energy_keeper.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"

DEFINE_FIELDS(EnergyKeeper)

void EnergyKeeper::enter() {
	auto& events = *singleton<事件进程>(*this);
	events.敌人交战开始.connect(*this, [this] {
		_fighting = true;
		_has_skill = _could_cast = false;
	});
	events.事件完成.connect(*this, [this] {
		// The exchange also clears the flag, so an event that completes without a fight counts
		// nothing.
		if (!std::exchange(_fighting, false) || !_has_skill) return;
		_all++;
		if (!_could_cast) _without++;
	});
}

void EnergyKeeper::fixed(double) {
	// One affordable moment settles the whole fight, so later steps needn't search.
	if (!_fighting || _could_cast) return;
	for (主角色& hero : 在场英雄(*tree()))
		for (auto& skill : hero.child<SkillCaster>("SkillCaster")->skill_instances())
			if (skill->data->是否主动技能()) {
				_has_skill = true;
				_could_cast |= hero.属性节点->精力 >= skill->获取精力消耗();
			}
}

Value::Dict EnergyKeeper::fights() const { return {{"all", _all}, {"without", _without}}; }

/*
 * Judges the acts of cores by the signals that the game sends. enter() counts fights, and frame()
 * finds heroes that are new and lets listen() connect to their signals. Each act is first booked
 * as vain, and the first sign of an effect takes that back through has_effect().
 */
#include "tools/src/whole_run/core_keeper.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/核心/core_controller.h"

DEFINE_FIELDS(CoreKeeper)

namespace {
// These two cores strike nobody themselves: one makes the hero's next normal attack stun, the other shields him.
constexpr Id stunning = "break_formation_core", shielding = "unyielding_core";

CoreController& core_of(const 主角色& hero) { return *hero.child<CoreController>("CoreController"); }
bool at_work(const CoreController& core) { return core.当前周期状态 == 核心周期状态::效果生效中; }
}

void CoreKeeper::enter() {
	singleton<事件进程>(*this)->事件开始.connect(*this, [this](const EncounterEventResource& event) {
		if (event.事件类型 != EventType::ENEMY) return;
		// Only heroes who are present when the fight starts are counted, and with the core that
		// they have at that moment.
		for (主角色& hero : 在场英雄(*tree()))
			if (auto& core = core_of(hero).当前核心) _counts[core->显示名称].fights++;
	});
}

void CoreKeeper::frame(double) {
	// insert() reports true only for a controller that is new. A second connection would count
	// each act twice.
	for (主角色& hero : 全队(*tree()))
		if (_known.insert(core_of(hero).object_id()).second) listen(hero);
}

void CoreKeeper::listen(主角色& hero) {
	auto& core = core_of(hero);
	core.核心效果开始.connect(*this, [&, this](const CoreData& data, int) {
		_counts[data.显示名称].acts++;
		// Vain until proven otherwise: after three acts, two of which had an effect, this number
		// has gone up by 3 and down by 2.
		_counts[data.显示名称].vain++;
		_in_vain.insert(core.object_id());
	});
	core.核心效果结束.connect(*this, [&, this](const CoreData& data, int) {
		if (data.标识 == stunning && core.是否处于敌人遭遇) has_effect(core);
	});
	auto hit = [&, this](auto&, const Record& attack, const HitResult& result) {
		// The hero's other attacks send this signal, too, so the source of the attack has to be
		// the core.
		if (有效命中(result) && attack.get(攻击键::来源系统) == 攻击来源::核心) has_effect(core);
	};
	hero.child<SkillCaster>("SkillCaster")->拥有者攻击有效命中.connect(*this, hit);
	hero.属性节点->护甲吸收伤害.connect(*this, [&, this] {
		if (at_work(core) && core.当前核心->标识 == shielding) has_effect(core);
	});
	// When a shield ends, the rest of it becomes health. That counts as an effect of the core.
	hero.属性节点->血量恢复.connect(*this, [&, this] {
		if (at_work(core) && core.核心效果状态.为空()) has_effect(core);
	});
}

void CoreKeeper::has_effect(const CoreController& core) {
	// erase() finds the core only once after an act. A core that hits five enemies at once
	// therefore lowers the number by one and not by five.
	if (_in_vain.erase(core.object_id())) _counts[core.当前核心->显示名称].vain--;
}

Value::Dict CoreKeeper::cores() const {
	Value::Dict result;
	for (auto& [core, count] : _counts)
		result.set(core, Value::Dict{{"fights", count.fights}, {"acts", count.acts}, {"vain", count.vain}});
	return result;
}

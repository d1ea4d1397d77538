/*
 * Gathers names in sets while the game reports changes, so that each name is kept once however
 * often it turns up. enter() follows the start of events, frame() connects to the backpack and to
 * new heroes, and write() copies the sets into a report.
 */
#include "tools/src/whole_run/diary.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/物品/equip_node.h"
#include "code/物品/背包.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(Diary)

void Diary::enter() {
	singleton<事件进程>(*this)->事件开始.connect(*this, [this](const EncounterEventResource& event) {
		if (event.事件类型 == EventType::ENEMY) _fights.insert(event.获取事件唯一标识().str());
	});
}

void Diary::frame(double) {
	// The search is repeated until there is a backpack. After that the first condition fails, so
	// the signal isn't connected again.
	if (!_backpack && (_backpack = 背包::查找(*tree())))
		_backpack->物品变化.connect(*this, [this] {
			for (auto& item : _backpack->获取全部背包物品列表()) _finds.insert(item->title);
		});
	for (主角色& hero : 全队(*tree()))
		if (_known.insert(hero.object_id()).second) listen(hero);
}

void Diary::listen(主角色& hero) {
	auto& equipment = *hero.child<EquipNode>("Equip_node");
	equipment.装备已刷新.connect(*this, [this, &equipment] {
		for (auto& piece : equipment.获取已装备资源列表()) _finds.insert(piece->title);
	});
	auto& skills = *hero.child<SkillCaster>("SkillCaster");
	skills.技能槽变化.connect(*this, [this, &skills] {
		// Nothing is ever removed from the set, so a skill's former name stays when its slot
		// changes.
		for (auto& skill : skills.skill_instances()) _skills.insert(skill->data->技能名称);
	});
}

void Diary::write(Value::Dict& report) const {
	auto list = [](auto& names) { return Value::List(names.begin(), names.end()); };
	report.set("fights", list(_fights));
	report.set("finds", list(_finds));
	report.set("skills", list(_skills));
}

#pragma once
#include "code/战斗/技能消耗.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/runtime/skill_instance.h"

// What is known of one cast from the moment it is paid for.
struct 施法记录 {
	int slot_index = -1;
	std::shared_ptr<SkillInstance> skill_instance;
	Res<SkillData> skill_data; // as it was then: the slot may hold another by now
	int skill_level = 1;
	消耗支付结果 花费; // of an echo: nothing
	double cooldown_multiplier = 1;
	bool submitted = false; // its effects have begun, and others have been told of it
	int followup_count = 0;
	std::optional<int> followup_max; // set while a follow-up waits for its turn; below 0: no limit
	bool is_relic_echo = false, core_charge_blocked = false;
	double echo_power_multiplier = 1;
	std::shared_ptr<const 弓技能快照> ranger_snapshot;
};

// What the parts of a SkillCaster share. What only one of them needs lies in that part.
struct 技能运行状态 {
	施法记录* 获取记录(int cast_uid) {
		auto 找到 = 施法记录表.find(cast_uid);
		return 找到 == 施法记录表.end() ? nullptr : &找到->second;
	}

	std::vector<std::shared_ptr<SkillInstance>> skill_instances; // by slot; each skill stands in one, passive ones too
	std::map<int, 施法记录> 施法记录表;                          // by the casts' numbers
	std::vector<Id> 暂停来源, 施法锁定来源;
};

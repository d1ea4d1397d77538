#pragma once
#include "code/战斗/技能消耗.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/runtime/skill_instance.h"

// The data of a cast, kept from the moment when it is paid for.
struct 施法记录 {
	int slot_index = -1;
	std::shared_ptr<SkillInstance> skill_instance;
	Res<SkillData> skill_data; // the skill that was cast; by now its slot may have another skill
	int skill_level = 1;
	消耗支付结果 花费; // empty for an echo, which is free
	double cooldown_multiplier = 1;
	bool submitted = false; // the effects have begun, and listeners have been told
	int followup_count = 0;
	bool is_relic_echo = false, core_charge_blocked = false;
	double echo_power_multiplier = 1;
	std::shared_ptr<const 弓技能快照> ranger_snapshot;
};

// Data that several helpers of a SkillCaster need. Data of a single helper are in that helper.
struct 技能运行状态 {
	施法记录* 获取记录(int cast_uid) {
		auto 找到 = 施法记录表.find(cast_uid);
		return 找到 == 施法记录表.end() ? nullptr : &找到->second;
	}

	std::vector<std::shared_ptr<SkillInstance>> skill_instances; // by slot; every skill has a slot, even passive skills
	std::map<int, 施法记录> 施法记录表;                          // by cast number
	std::vector<Id> 暂停来源, 施法锁定来源;
};

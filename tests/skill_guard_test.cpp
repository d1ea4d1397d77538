#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/skill_fact_ids.h"
#include "code/状态系统/status_controller.h"
#include "tests/fighters.h"

using D = Value::Dict;
using L = Value::List;

class 增益战场 : public 战场 {
protected:
	增益战场() : 英雄(放上英雄("warrior_1", 0)), 属性(*英雄.属性节点) {
		释放器 = 英雄.child<SkillCaster>("SkillCaster");
		释放器->核心充能事实.connect(英雄, [this](auto& 事实) { 经过 += 事实.事实标识.str() + " "; });
		属性.最大血量 = 属性.血量 = 200;
		属性.防御 = 属性.闪避值 = 0;
	}
	Res<SkillData> 技能(const char* 标识, D 效果, D 补充 = {}) {
		补充.set("标识", 标识);
		补充.set("技能名称", 标识);
		补充.set("效果列表", L{std::move(效果)});
		return tree.define<SkillData>(std::move(补充));
	}
	SkillContext 施加(D 效果, std::span<战斗者* const> 目标 = {}, double 效果倍率 = 1) {
		SkillContext context(&英雄, 目标, 技能("s", 效果));
		context.effect_data.cast_uid = 7;
		context.effect_data.skill_effect_multiplier = context.effect_data.healing_effect_multiplier = 效果倍率;
		应用效果(context.skill_data->效果列表, context);
		return context;
	}

	主角色& 英雄;
	Stats& 属性;
	SkillCaster* 释放器;
	std::string 经过; // the facts that were told
};

// --- Statuses

TEST_F(增益战场, a_status_reaches_those_whom_the_effect_says) {
	战斗者* const 目标[] = {&放上敌人(60), &放上敌人(100), &放上敌人(140)};
	auto 获得者 = [&](D 补充) {
		补充.set("类", "BuffEffectData");
		补充.set("状态数据", "objects/状态/晕眩");
		SkillContext context(&英雄, 目标, 技能("s", 补充));
		context.记录命中结果(*目标[1], {.最终伤害 = 5});
		context.记录命中结果(*目标[2], {.最终伤害 = 5});
		context.记录命中结果(*目标[0], {.是否闪避 = true});
		应用效果(context.skill_data->效果列表, context);
		std::string 结果;
		for (战斗者* 角色 : {static_cast<战斗者*>(&英雄), 目标[0], 目标[1], 目标[2]}) {
			auto 状态 = 角色->child<StatusController>("StatusController");
			结果 += 状态 && 状态->拥有状态("stunned") ? '1' : '0';
			if (状态) 状态->清除全部状态();
		}
		return 结果;
	};
	for (战斗者* 一个 : 目标) 一个->make_child<StatusController>("StatusController");
	目标[2]->属性节点->设置血量(0);
	EXPECT_EQ(获得者({{"状态目标", "施法者"}, {"仅有效命中后", true}}), "1000");
	EXPECT_EQ(获得者({{"应用于全部目标", false}}), "0100");
	EXPECT_EQ(获得者({{"仅有效命中后", true}, {"要求命中后目标存活", true}}), "0010");
	EXPECT_EQ(经过, "buff_applied buff_applied buff_applied ");
}

#pragma once
#include "code/技能系统/passive_skill_effect_data.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/runtime/技能事实.h"

class EncounterEventResource;
class SkillCaster;
class SkillInstance;
class SkillVfxData;
class 物品定义;

// A passive at work for one hero, from the moment he owns its skill until he doesn't any more. It keeps in plain fields
// what it counts. The skill's level may rise meanwhile, so it is asked for anew each time. After a continue every
// passive begins anew; what it has won for the rest of the run stands in the skill's instance.
//
// What it gives its hero it sets under `来源`; it can also listen to signals,
// `属性()->闪避成功.connect(*this, &生存意志::on闪避)`. Both end with it by themselves.
class 被动运行时 : public Object {
public:
	virtual void on_attach() {}
	// Sets what he has from it all the time. It comes after on_attach, and again when his skills have changed, since
	// the level may be another one.
	virtual void 更新加成() {}
	virtual void on_detach() {} // for whatever else it has to take back

	// --- Not while the hero's skills are paused
	virtual void on_process(double delta) {} // in every fixed step
	// Any skill of his, this one too; once more whenever something that lasts strikes later.
	virtual void on_skill_cast(const SkillData& 技能, const SkillContext& context) {}
	virtual void on_enemy_defeated(战斗者& 敌人, const Record& 攻击数据) {} // by anybody: see 是否自己攻击
	// A hit of his before it is resolved. Changes are made in place; the next passive sees them.
	virtual void modify_outgoing_attack_data(战斗者& 目标, Record& 攻击数据) {}
	virtual void on_direct_hit(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果) {} // which did damage
	// What an enemy drops whom he has killed.
	virtual double modify_item_drop_chance_multiplier(double 当前倍率) { return 当前倍率; }
	virtual int modify_item_drop_count_bonus(const Node& 敌人, const 物品定义& 物品) { return 0; }

	// --- Also in a pause
	virtual void on_enemy_encounter_started(const EncounterEventResource& 事件, 视觉触发键 遭遇) {}

	virtual std::string 获取调试文本() const { return {}; } // how it stands, in a few words for developers

	// Set before on_attach.
	SkillCaster* 释放器 = nullptr;
	std::shared_ptr<SkillInstance> 实例; // of the skill that carries it
	Res<PassiveSkillEffectData> 定义;
	Id 技能标识; // of the skill, which may evolve into another
	Id 来源;     // of all that it changes; no other passive has the same

	void 收回加成(); // everything that stands under 来源

protected:
	// Who has no numbers has no passives either, so these are there.
	战斗者* 主人() const;
	Stats* 属性() const;
	bool 抽中(double 概率) const; // draws nothing for one of 0
	int 技能等级() const;
	// The first is for level 1, the last for all further ones.
	double 本级(std::span<const double> 数值表, double 默认值 = 0) const;

	// Once in every interval; never for one of 0.
	static bool 到时(double& 计时, double delta, double 间隔);

	void 报告事实(Id 事实标识, Id source_system);
	void 报告视觉触发(Id 触发类型, 视觉触发键 键 = {});
	static 视觉触发键 攻击视觉键(const Record& 攻击数据); // once for all whom an attack hits
	static 视觉触发键 敌人视觉键(const Node& 敌人) { return {视觉触发键::种类::敌人, 敌人.object_id()}; }
	void 播放表现(const Res<SkillVfxData>& 表现, 战斗者& 目标); // null: none

	// --- Attacks
	bool 是否自己攻击(const Record& 攻击数据) const;
	static void 放大伤害(Record& 攻击数据, double 倍率);
	static int 持有状态数(const 战斗者& 谁, std::span<const Id> 状态标识列表);

	// --- What he gets back while he lives. Each answers whether he has really got something.
	// A share of his health; his core hears of it from the source system.
	bool 恢复生命(double 比例, Id source_system = {});
	bool 恢复精力(double 数值);
	// If the enemy died with one of the statuses.
	bool try_heal_on_enemy_defeated(战斗者& 敌人, std::span<const Id> 状态标识列表, double 比例);
};

// One whose definition is of this kind. Kinds that are alike share a base.
template <class 种类, class 基类 = 被动运行时> class 被动 : public 基类 {
public:
	using 基类::基类;

protected:
	const 种类& 配置() const { return static_cast<const 种类&>(*this->定义); }
};

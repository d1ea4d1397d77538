#pragma once
#include "code/技能系统/passive_skill_effect_data.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/runtime/技能事实.h"

class EncounterEventResource;
class SkillCaster;
class SkillInstance;
class SkillVfxData;
class 物品定义;

// A passive that works for one hero, from the moment he gets its skill until he loses it. Its counters are plain
// fields. The skill's level may rise meanwhile, so don't store it. When a saved run continues, counters start at zero;
// what must be saved belongs into the SkillInstance.
//
// Register bonuses for the hero under `来源`, and connect signals with this object as receiver, for example
// `属性()->闪避成功.connect(*this, &生存意志::on闪避)`. Both end by themselves with the passive.
class 被动运行时 : public Object {
public:
	virtual void on_attach() {}
	// Registers the lasting bonuses. Called after on_attach, and again whenever his skills change, since the skill's
	// level may have risen.
	virtual void 更新加成() {}
	// Called when the passive ends. Bonuses under `来源` end by themselves; this function must undo all other changes.
	virtual void on_detach() {}

	// --- Not called while the hero's skills are paused
	virtual void on_process(double delta) {} // in every fixed step
	// Called when the hero has cast any skill, even this one, and again for each later strike of a lasting effect.
	virtual void on_skill_cast(const SkillData& 技能, const SkillContext& context) {}
	// Called when anybody has killed an enemy; 是否自己攻击 tells whether it was this hero.
	virtual void on_enemy_defeated(战斗者& 敌人, const Record& 攻击数据) {}
	// Changes a hit by the hero before it is resolved. The next passive gets the changed data.
	virtual void modify_outgoing_attack_data(战斗者& 目标, Record& 攻击数据) {}
	// Called only for hits that did damage.
	virtual void on_direct_hit(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果) {}
	// Changes the loot of enemies that he has killed.
	virtual double modify_item_drop_chance_multiplier(double 当前倍率) { return 当前倍率; }
	virtual int modify_item_drop_count_bonus(const Node& 敌人, const 物品定义& 物品) { return 0; }

	// --- Called even in a pause
	virtual void on_enemy_encounter_started(const EncounterEventResource& 事件, 视觉触发键 遭遇) {}

	virtual std::string 获取调试文本() const { return {}; } // its state in a few words, for developers

	// Set before on_attach.
	SkillCaster* 释放器 = nullptr;
	std::shared_ptr<SkillInstance> 实例; // the instance of its skill
	Res<PassiveSkillEffectData> 定义;
	Id 技能标识; // the skill's id when the passive started; the skill may evolve
	Id 来源;     // the id for all its bonuses; unique

	void 收回加成(); // all bonuses under 来源

protected:
	// Never null: heroes without 属性 get no passives.
	战斗者* 主人() const;
	Stats* 属性() const;
	bool 抽中(double 概率) const; // if 概率 is 0, no random number is drawn
	int 技能等级() const;
	// The number for the skill's level: the table begins with level 1, and its last number is for all higher levels.
	double 本级(std::span<const double> 数值表, double 默认值 = 0) const;

	// Adds a step to 计时. Returns true once in every 间隔 seconds. If 间隔 is 0, never returns true.
	static bool 到时(double& 计时, double delta, double 间隔);

	void 报告事实(Id 事实标识, Id source_system);
	void 报告视觉触发(Id 触发类型, 视觉触发键 键 = {});
	static 视觉触发键 攻击视觉键(const Record& 攻击数据); // one key for all enemies that an attack hits
	static 视觉触发键 敌人视觉键(const Node& 敌人) { return {视觉触发键::种类::敌人, 敌人.object_id()}; }
	void 播放表现(const Res<SkillVfxData>& 表现, 战斗者& 目标); // does nothing if 表现 is null

	// --- Attacks
	bool 是否自己攻击(const Record& 攻击数据) const;
	static void 放大伤害(Record& 攻击数据, double 倍率);
	static int 持有状态数(const 战斗者& 谁, std::span<const Id> 状态标识列表);

	// --- Restoring health and energy while he lives. Each returns true if he has really gained something.
	// 比例 is a share of his full health. With a source_system the heal is also reported to his core.
	bool 恢复生命(double 比例, Id source_system = {});
	bool 恢复精力(double 数值);
	// Heals the hero if 敌人 had one of these statuses when he died.
	bool try_heal_on_enemy_defeated(战斗者& 敌人, std::span<const Id> 状态标识列表, double 比例);
};

// Base for passives whose definition is of the class 种类. Related passives can share a 基类.
template <class 种类, class 基类 = 被动运行时> class 被动 : public 基类 {
public:
	using 基类::基类;

protected:
	const 种类& 配置() const { return static_cast<const 种类&>(*this->定义); }
};

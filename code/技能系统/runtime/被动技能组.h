#pragma once
#include "code/技能系统/runtime/被动运行时.h"

// The running passives of a hero, in the order in which he got them.
class 被动技能组 {
public:
	explicit 被动技能组(SkillCaster& 释放器) : _释放器(释放器) {}

	// Call it after every change of his skills. Passives that he keeps are not restarted.
	void 同步();
	void 全部卸下();
	// Null if the hero has no running passive with this definition.
	const 被动运行时* 查找(const Res<PassiveSkillEffectData>& 定义) const;

	void 计时(double delta);
	void 技能释放(const SkillContext& context);
	void 敌人被击败(战斗者& 敌人, const Record& 攻击数据);
	void 遭遇开始(const EncounterEventResource& 事件);
	void 修改攻击(战斗者& 目标, Record& 攻击数据);
	void 直接命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果);
	double 掉落概率倍率();
	int 掉落额外数量(const Node& 敌人, const 物品定义& 物品);

private:
	void 装上(const std::shared_ptr<SkillInstance>& 实例, const Res<PassiveSkillEffectData>& 定义);
	static void 卸下(被动运行时& 一个);
	// Calls a hook of every passive, unless skills are paused. The hook may change his skills, and so this list.
	template <class 调用> void 每个(调用 做, bool 暂停时也做 = false);

	SkillCaster& _释放器;
	std::vector<std::shared_ptr<被动运行时>> _全部;
	int _遭遇次数 = 0, _来源编号 = 0;
};

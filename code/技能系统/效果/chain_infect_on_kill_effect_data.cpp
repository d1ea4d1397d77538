#include "code/技能系统/runtime/skill_context.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/破甲连锁.h"

namespace {
// Gives a status to all enemies near somebody whom the cast has killed. When the status runs out, it deals a share of
// the killing blow's damage (see ArmorBreakChainStatusEffectData).
class ChainInfectOnKillEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	Res<StatusData> 状态数据;
	double 传递半径 = 50;
	double 传递伤害比例 = 1; // share of the killing blow's damage

	FIELDS(ChainInfectOnKillEffectData, SkillEffectData, 状态数据, 传递半径, 传递伤害比例)

private:
	std::shared_ptr<破甲连锁> 开始连锁(const SkillContext& context) const;
};

DEFINE_FIELDS(ChainInfectOnKillEffectData, field_range("传递半径", 0, 500), field_range("传递伤害比例", 0, 5))

void ChainInfectOnKillEffectData::apply(SkillContext& context) const {
	if (!状态数据) return;
	auto& 连锁 = context.effect_data.armor_break_chain;
	for (战斗者* 目标 : context.获取效果目标列表()) {
		if (!context.是否击杀(*目标)) continue;
		if (!连锁) 连锁 = 开始连锁(context);
		连锁->伤害 = context.获取命中结果(*目标)->最终伤害 * 传递伤害比例;
		连锁->已传染.push_back(目标->object_id());
		传染范围内敌人(目标->world_position(), 传递半径, 连锁, context.caster.get(), 状态数据, 状态数据->默认持续时间);
	}
}

std::shared_ptr<破甲连锁> ChainInfectOnKillEffectData::开始连锁(const SkillContext& context) const {
	auto 连锁 = std::make_shared<破甲连锁>();
	连锁->传递半径 = 传递半径;
	连锁->状态 = 状态数据;
	连锁->技能数据 = context.skill_data.get();
	连锁->技能等级 = context.skill_level;
	连锁->施法编号 = context.effect_data.cast_uid;
	return 连锁;
}
}

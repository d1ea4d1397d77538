#pragma once
#include "code/技能系统/runtime/skill_context.h"
#include "engine/tree/node.h"

class RangerArrowEffectData;
class RangerCombatController;

// Shoots the arrows of one cast, one after the other. The skill's rule chooses a target for each arrow just before the
// shot. If the ranger dies, is stunned or loses her bow, or the encounter ends, the remaining arrows are not shot.
class RangerArrowRunner : public Node {
public:
	void 初始化(const SkillContext& context, const RangerArrowEffectData& 配置, RangerCombatController& 控制器);

	void ready() override { set_fixed_enabled(false); }
	void fixed(double delta) override;
	FIELDS(RangerArrowRunner, Node)

private:
	bool 已取消() const;
	void 射出下一箭();
	战斗者* 下一目标();

	SkillContext _context;
	Res<RangerArrowEffectData> _配置;
	Ref<RangerCombatController> _控制器;
	int _取消序号 = 0, _已射出 = 0;
	double _等待 = 0;
	std::size_t _下一分散 = 0;
	Ref<战斗者> _上箭目标;
};

#pragma once
#include "code/技能系统/runtime/skill_context.h"
#include "code/武器/arrow_projectile.h"

class RangerArrowEffectData;
class RangerCombatController;

// An arrow of one of the ranger's skills. It follows its target and hits nobody else, or it pierces up to
// 最大贯穿目标 enemies in its way. Whoever is hit gets the skill's damage and effects.
class RangerSkillArrow : public ArrowProjectile {
public:
	// Call this before the arrow is launched. `context` must be a copy with this arrow's own numbers.
	void 初始化技能箭(const SkillContext& context, const RangerArrowEffectData& 配置, RangerCombatController& 控制器);

	void 重置对象池状态() override;
	void fixed(double delta) override;
	FIELDS(RangerSkillArrow, ArrowProjectile)

protected:
	void 更新飞行(double delta) override;
	void 开始坠落(bool 是否命中后坠落) override;
	void 结算命中伤害(HurtBox* 命中受击区域 = nullptr) override;

private:
	void 追随目标();
	bool 贯穿() const;
	bool 已命中(const 战斗者& 谁) const;
	std::optional<箭尖接触> 下一接触(Vec2 起点, Vec2 终点);

	SkillContext _context;
	Res<RangerArrowEffectData> _配置;
	Ref<RangerCombatController> _控制器;
	std::vector<ObjectId> _已命中;
};

#pragma once
#include "code/战斗/分组.h"
#include "code/技能系统/core_effect_data.h"
#include "code/技能系统/runtime/skill_context.h"

class PackedScene;
class RangerArrowEffectData;

// Base of the ranger's cores: they shoot arrows from her bow, each of which can hit only its target.
class RangerCoreEffectData : public CoreEffectData {
public:
	void cancel(CoreController&, 核心状态& 状态) const override { 状态.清空(); } // arrows in the air fly on
	void loaded() override;

	Id 敌人生成组名 = 分组::敌人;
	Res<PackedScene> 箭场景;
	Res<PackedScene> 粒子尾迹场景; // used if the bow has no trail of its own
	double 箭飞行速度 = 650, 箭最大射程 = 650;

	FIELDS(RangerCoreEffectData, CoreEffectData, 敌人生成组名, 箭场景, 粒子尾迹场景, 箭飞行速度, 箭最大射程)

protected:
	// A context for one volley of the core, with the bow's numbers at this moment; empty without a bow.
	static std::optional<SkillContext> 张弓(CoreController& 控制器);
	// The context of one arrow of that volley.
	static SkillContext 瞄准(const SkillContext& 这次, 战斗者& 目标, int 段号);
	void 射箭(const SkillContext& 这支, double 倍率, bool 放弦声 = true) const;
	static bool 是否命中(const Record& 攻击数据, int 编号); // true if the hit is by an arrow of the volley with this id

private:
	Res<RangerArrowEffectData> _箭;
};

#include "code/技能系统/效果/技能生成物.h"
#include "engine/tree/packed_scene.h"

namespace {
// Creates an area in front of the caster that does damage for a moment.
class SpawnHitboxEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	Res<PackedScene> 判定区场景;
	double 生命周期 = 0.12;
	double 伤害 = 20;
	double 前向偏移 = 18;
	Vec2 局部偏移;
	bool 旋转跟随朝向 = true;

	FIELDS(SpawnHitboxEffectData, SkillEffectData, 判定区场景, 生命周期, 伤害, 前向偏移, 局部偏移, 旋转跟随朝向)
};
DEFINE_FIELDS(SpawnHitboxEffectData, field_range("生命周期", 0, 30), field_range("伤害", 0, 999999),
              field_range("前向偏移", 0, 2000))

void SpawnHitboxEffectData::apply(SkillContext& context) const {
	Vec2 方向 = context.direction.normalized();
	auto 判定区 = 放入战场(context, 判定区场景, context.cast_position + 方向 * 前向偏移 + 局部偏移,
	                       旋转跟随朝向 ? 方向.angle() : 0);
	if (auto 生成物 = dynamic_cast<技能生成物*>(判定区))
		生成物->setup(context, {.方向 = 方向, .伤害 = 伤害, .生命周期 = 生命周期});
}
}

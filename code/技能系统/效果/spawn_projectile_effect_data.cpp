#include "code/技能系统/效果/技能生成物.h"
#include "engine/tree/packed_scene.h"

namespace {
// Creates a projectile that moves and hits by itself.
class SpawnProjectileEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	Res<PackedScene> 投射物场景;
	double 伤害 = 10;
	double 速度 = 260; // px/s
	double 生命周期 = 3;
	double 前向偏移 = 16;
	Vec2 局部偏移;

	FIELDS(SpawnProjectileEffectData, SkillEffectData, 投射物场景, 伤害, 速度, 生命周期, 前向偏移, 局部偏移)
};
DEFINE_FIELDS(SpawnProjectileEffectData, field_range("伤害", 0, 999999), field_range("速度", 0, 3000),
              field_range("生命周期", 0, 30), field_range("前向偏移", 0, 2000))

void SpawnProjectileEffectData::apply(SkillContext& context) const {
	Vec2 方向 = context.direction == Vec2() ? Vec2{1, 0} : context.direction.normalized();
	auto 投射物 = 放入战场(context, 投射物场景, context.cast_position + 方向 * 前向偏移 + 局部偏移, 方向.angle());
	if (auto 生成物 = dynamic_cast<技能生成物*>(投射物))
		生成物->setup(context, {.方向 = 方向, .伤害 = 伤害, .速度 = 速度, .生命周期 = 生命周期});
}
}

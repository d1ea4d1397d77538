#include "code/技能系统/效果/技能生成物.h"
#include "engine/time/timer.h"
#include "engine/tree/packed_scene.h"

namespace {
// Summons a helper for the caster.
class SpawnSummonEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	Res<PackedScene> 召唤物场景;
	double 生命周期 = 0; // seconds; 0: no limit
	double 前向偏移 = 24;
	Vec2 局部偏移;

	FIELDS(SpawnSummonEffectData, SkillEffectData, 召唤物场景, 生命周期, 前向偏移, 局部偏移)
};
DEFINE_FIELDS(SpawnSummonEffectData, field_range("生命周期", 0, 30), field_range("前向偏移", 0, 2000))

void 限时(Node& 召唤物, double 秒数) {
	auto 计时 = std::make_unique<Timer>();
	计时->fixed_time = 计时->once = true;
	计时->timeout.connect(召唤物, [&召唤物] { 召唤物.free_later(); });
	召唤物.add(std::move(计时)).start(秒数);
}

void SpawnSummonEffectData::apply(SkillContext& context) const {
	Vec2 方向 = context.direction == Vec2() ? Vec2{1, 0} : context.direction.normalized();
	auto 召唤物 = 放入战场(context, 召唤物场景, context.cast_position + 方向 * 前向偏移 + 局部偏移);
	if (!召唤物) return;
	if (生命周期 > 0) 限时(*召唤物, 生命周期);
	if (auto 生成物 = dynamic_cast<技能生成物*>(召唤物)) 生成物->setup(context, {.方向 = 方向, .生命周期 = 生命周期});
}
}

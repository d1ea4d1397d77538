#include "code/技能系统/runtime/rush_invincibility_keeper.h"
#include "code/技能系统/runtime/rush_to_target_runner.h"
#include "code/技能系统/skill_vfx_data.h"

namespace {
// The caster dashes to the target and strikes him there. Without a target he only dashes a little ahead.
class RushToTargetEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	double 最大距离 = 220; // 0: no limit
	double 停止距离 = 20, 无目标突进距离 = 100;
	bool 保持施法者高度 = true;
	double 持续时间 = 0.12;
	std::vector<Res<SkillEffectData>> 到达效果列表;
	std::vector<Res<SkillVfxData>> 开始表现列表;
	bool 突进期间免伤 = true;
	double 免伤保持时间 = 0.8;

	FIELDS(RushToTargetEffectData, SkillEffectData, 最大距离, 停止距离, 无目标突进距离, 保持施法者高度, 持续时间,
	       到达效果列表, 开始表现列表, 突进期间免伤, 免伤保持时间)

private:
	位移轨迹 规划(const SkillContext& context, Vec2 起点) const;
};
DEFINE_FIELDS(RushToTargetEffectData, field_range("最大距离", 0, 2000), field_range("停止距离", 0, 200),
              field_range("无目标突进距离", 0, 2000), field_range("持续时间", 0.01, 2),
              field_range("免伤保持时间", 0.1, 3))

void RushToTargetEffectData::apply(SkillContext& context) const {
	auto 施法者 = context.caster.alive();
	if (!施法者) return;
	if (突进期间免伤) RushInvincibilityKeeper::施加突进免伤(*施法者, 免伤保持时间);
	auto 轨迹 = 规划(context, 施法者->world_position());
	context.hit_position = 轨迹.end_position;
	context.direction = 轨迹.direction;
	context.effect_data.rush_to_target = 轨迹;
	context.effect_data.requires_weapon_animation = false; // from here on, the dash goes on even if the clip ends
	生成表现(*施法者, 开始表现列表, context);
	施法者->add(std::make_unique<RushToTargetRunner>(context, 持续时间, 到达效果列表));
}

位移轨迹 RushToTargetEffectData::规划(const SkillContext& context, Vec2 起点) const {
	auto 目标 = context.target();
	Vec2 到目标 = 目标 ? 目标->world_position() - 起点 : Vec2();
	Vec2 方向 = 到目标 != Vec2() ? 到目标 : context.direction != Vec2() ? context.direction : Vec2{1, 0};
	方向 = 方向.normalized();
	// If the target is nearer than 停止距离, the caster stays where he is: a negative way would turn him round.
	Vec2 路程 = 方向 * (目标 ? std::max(到目标.length() - 停止距离, 0.0) : 无目标突进距离);
	if (保持施法者高度) 路程.y = 0;
	if (最大距离 > 0) 路程 = 限长(路程, 最大距离);
	return {起点, 起点 + 路程, 路程 == Vec2() ? 方向 : 路程.normalized(), 路程.length(), {}};
}
}

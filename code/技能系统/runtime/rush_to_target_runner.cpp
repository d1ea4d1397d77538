#include "code/技能系统/runtime/rush_to_target_runner.h"
#include "code/战斗/在场.h"

RushToTargetRunner::RushToTargetRunner(const SkillContext& context, double 持续时间,
                                       std::vector<Res<SkillEffectData>> 到达效果列表)
    : 位移运行器(context, "skill_rush"), _持续时间(持续时间), _到达效果列表(std::move(到达效果列表)),
      _有目标(context.target()), _目标(context.target()) {
	if (_有目标) _停止偏移 = context.effect_data.rush_to_target->end_position - _目标->world_position();
}

void RushToTargetRunner::ready() {
	if (!开始位移(context.effect_data.rush_to_target->end_position, _持续时间, false, _目标.get())) free_later();
}

bool RushToTargetRunner::已失效() const { return 施法已失效() || (_有目标 && !仍存活(_目标.alive())); }

void RushToTargetRunner::运行(double) {
	if (已失效()) return free_later();
	if (!_有目标) return;
	auto& 轨迹 = *context.effect_data.rush_to_target;
	Vec2 路程 = _目标->world_position() + _停止偏移 - 轨迹.start_position;
	改变终点(轨迹.start_position + 限长(路程, 轨迹.distance), _目标.get());
}

void RushToTargetRunner::位移结束(bool 到达) {
	free_later();
	if (!到达 || !_有目标 || 已失效()) return;
	context.effect_data.knockback_direction_override = context.direction.x < 0 ? -1 : 1;
	施加(_到达效果列表, context);
}

#include "code/状态系统/status_instance.h"
#include "code/技能系统/runtime/skill_context.h"

状态上下文::状态上下文(const SkillContext* 技能) : 技能效果倍率(技能 ? 技能->获取通用技能效果倍率() : 1) {}

状态快照 StatusInstance::获取快照() const {
	return {状态数据, 运行时标识, 当前层数, std::max(剩余时间, 0.0), std::max(总持续时间, 0.0)};
}

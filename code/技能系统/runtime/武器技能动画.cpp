#include "code/技能系统/runtime/武器技能动画.h"
#include "code/技能系统/runtime/skill_caster.h"

bool 武器技能动画::开始(int 槽, int cast_uid, bool 是否追加释放) { return false; }

void 武器技能动画::计时(double delta) {}

void 武器技能动画::中断() {
	_等待中的施法 = 0;
	for (auto& [uid, 记录] : _释放器.状态.施法记录表) 记录.followup_max.reset();
}

void 武器技能动画::取消职业技能动作() {}

bool 武器技能动画::有待追加() const {
	return std::ranges::any_of(_释放器.状态.施法记录表, [](auto& 项) { return 项.second.followup_max.has_value(); });
}

bool 武器技能动画::请求追加(const SkillContext& context, int 最大追加次数) { return false; }

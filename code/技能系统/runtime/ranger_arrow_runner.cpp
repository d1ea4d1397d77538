#include "code/技能系统/runtime/ranger_arrow_runner.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/ranger_arrow_target_rule.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/效果/ranger_arrow_effect_data.h"
#include "engine/time/timeline.h"

DEFINE_FIELDS(RangerArrowRunner)

// Second arrows are numbered from here on, so that their numbers differ from those of the main arrows.
static constexpr int 副箭段号 = 100;

void RangerArrowRunner::初始化(const SkillContext& context, const RangerArrowEffectData& 配置,
                               RangerCombatController& 控制器) {
	_context = context;
	_配置 = 持有(配置);
	_控制器 = 控制器;
	_取消序号 = 控制器.获取取消序号();
	set_fixed_enabled(true);
	射出下一箭();
}

void RangerArrowRunner::fixed(double delta) {
	if (freeing()) return;
	if (已取消()) return free_later();
	if (_context.释放器()->技能运行是否暂停()) return;
	if ((_等待 -= delta) <= TimePassed::rounding) 射出下一箭();
}

bool RangerArrowRunner::已取消() const {
	auto 技能 = _context.释放器();
	return !技能 || 技能->是否施法锁定() || !仍存活(_context.caster.get()) || !_控制器.alive() ||
	       _控制器->获取取消序号() != _取消序号 || !_控制器->获取弓控制器();
}

战斗者* RangerArrowRunner::下一目标() {
	auto 规则 = _context.选用规则();
	if (auto 逐箭 = dynamic_cast<const RangerArrowTargetRule*>(规则))
		return 逐箭->获取本箭目标(*_context.caster, *_context.effect_data.ranger_snapshot, _上箭目标);
	if (!_配置->逐个分散目标) return 规则 ? 规则->find_target(*_context.caster) : nullptr;
	while (_下一分散 < _context.targets.size())
		if (auto 目标 = _context.targets[_下一分散++].alive(); 仍存活(目标)) return 目标;
	return nullptr;
}

void RangerArrowRunner::射出下一箭() {
	auto 目标 = 下一目标();
	// Without a target, only the first arrow of a cast is shot, straight ahead.
	if (!目标 && (_已射出 > 0 || _配置->追加箭)) return free_later();
	int 段号 = ++_已射出;
	bool 放弦声 = !_配置->追加箭 || _context.effect_data.ranger_snapshot->ranger_aimed_lock;
	_配置->发射单箭(*_控制器, _context, {目标, _配置->伤害倍率, _配置->追加箭, 段号, 放弦声});
	_上箭目标 = 目标;

	auto 逐箭 = dynamic_cast<const RangerArrowTargetRule*>(_context.选用规则());
	if (目标 && 逐箭 && _配置->散射副箭倍率 > 0)
		if (auto 别人 = 逐箭->获取副箭目标(*_context.caster, *目标))
			_配置->发射单箭(*_控制器, _context, {别人, _配置->散射副箭倍率, true, 副箭段号 + 段号});
	_等待 += _配置->箭间隔;
	if (_已射出 >= _配置->箭数) free_later();
}

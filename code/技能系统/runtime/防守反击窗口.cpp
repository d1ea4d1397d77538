#include "code/技能系统/runtime/防守反击窗口.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/stats.h"
#include "code/战斗/分组.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/武器技能动画.h"
#include "code/技能系统/效果/guard_counter_window_effect_data.h"

namespace {
constexpr Id 来源系统 = "guard_counter";

void 播放音效(const 战斗者& 主人, Id 音效标识, int 最小间隔毫秒) {
	::播放音效(主人, 音效标识, 主人.world_position(), 0, 0.025, 最小间隔毫秒);
}
}

bool 防守反击窗口::开始(const SkillContext& context, const Res<GuardCounterWindowEffectData>& 效果) {
	auto 属性 = context.获取攻击者属性();
	if (!属性) return false;
	取消();
	int uid = context.effect_data.cast_uid;
	_窗口 = {context, 效果, 效果->build_immunity_source_id(context)};
	属性->设置完全免伤来源(_窗口->来源标识);
	if (!_释放器.是否武器技能动画施法有效(uid))
		_释放器.defer([this, uid] { 完成(uid); });
	else if (效果->提前完成时间 > 0)
		_窗口->剩余 = std::max(_释放器.动画->最长等待() - 效果->提前完成时间, 0.0);
	_释放器.报告核心充能事实(context, SkillFactIds::GUARD_STARTED, 来源系统);
	return true;
}

void 防守反击窗口::通知完全免伤拦截(const Record& 攻击数据, const HitResult& 结果) {
	auto 攻击者 = 查找攻击者(攻击数据);
	if (!_窗口 || 结果.拦截前最终伤害 <= 0 || !攻击者 || !攻击者->in_group(分组::敌人)) return;
	if (!std::ranges::count(结果.完全免伤来源, _窗口->来源标识)) return;
	bool 首次 = _窗口->拦截伤害 <= 0;
	_窗口->拦截伤害 += 结果.拦截前最终伤害;
	播放音效(*_释放器.主人(), "SFX_SKILL_TIEBI_PARRY", 50);
	if (首次) _释放器.报告核心充能事实(_窗口->context, SkillFactIds::GUARD_INTERCEPTED, 来源系统);
}

void 防守反击窗口::计时(double delta) {
	if (_窗口 && _窗口->剩余 && (*_窗口->剩余 -= delta) <= 0) 完成(_窗口->context.effect_data.cast_uid);
}

std::optional<防守反击窗口::窗口> 防守反击窗口::关闭() {
	auto 这次 = std::exchange(_窗口, {});
	if (auto 属性 = 这次 ? 这次->context.获取攻击者属性() : nullptr) 属性->移除完全免伤来源(这次->来源标识);
	return 这次;
}

void 防守反击窗口::取消() { 关闭(); }

void 防守反击窗口::完成(int cast_uid) {
	if (!_窗口 || _窗口->context.effect_data.cast_uid != cast_uid) return;
	auto 这次 = 关闭();
	if (!这次->context.caster) return;
	播放音效(*这次->context.caster, "SFX_SKILL_TIEBI_COUNTER", 60);
	这次->效果->resolve_counter(这次->context, 这次->拦截伤害);
}

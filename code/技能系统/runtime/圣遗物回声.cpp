/*
 * Queues echoes, lets all their delays run together, and turns a due one into a cast record that
 * takes effect at once.
 */
#include "code/技能系统/runtime/圣遗物回声.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能运行状态.h"
#include "code/技能系统/runtime/施法流程.h"
#include "code/武器/武器组件.h"

// Skills that are switched on and off have no echo: the echo would only switch the skill off.
bool 圣遗物回声::请求(int 槽, Res<SkillData> 技能, int 技能等级, double 延迟时间, double 效果倍率) {
	if (!_释放器.获取技能实例(槽) || !技能 || !技能->是否主动技能() || 技能->开关型技能) return false;
	_队列.push_back({槽, 技能, 技能等级, std::max(延迟时间, 0.0), std::max(效果倍率, 0.0)});
	return true;
}

void 圣遗物回声::计时(double delta) {
	auto 主人 = _释放器.主人();
	if (!主人 || 主人->已死亡()) return 清空();
	for (auto& 项 : _队列) 项.剩余延迟 = std::max(项.剩余延迟 - delta, 0.0);
	// The clamp above makes an expired delay exactly 0, so equality finds it. While the hero is
	// busy, it stays in the queue at 0 and is tried again.
	auto 到时 = std::ranges::find(_队列, 0.0, &请求项::剩余延迟);
	if (到时 == _队列.end() || _释放器.是否施法锁定() || _释放器.是否处于武器技能动作中()) return;
	if (主人->武器控制节点 && 主人->武器控制节点->是否正在攻击()) return;
	auto 项 = *到时;
	_队列.erase(到时);
	执行(项);
}

void 圣遗物回声::执行(const 请求项& 项) {
	auto 实例 = _释放器.获取技能实例(项.槽);
	// The slot's skill may have changed during the wait; then the echo is dropped.
	if (!实例 || 实例->data != 项.技能) return;
	int uid = _释放器.施法->建立记录(项.槽, {});
	auto& 记录 = *_释放器.状态->获取记录(uid);
	记录.is_relic_echo = 记录.core_charge_blocked = true;
	记录.echo_power_multiplier = 项.效果倍率;
	记录.skill_level = std::clamp(项.技能等级, 1, 项.技能->获取最大等级());
	_释放器.施法->开始生效(uid);
}

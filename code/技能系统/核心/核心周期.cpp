/*
 * Leads the core through its cycle: charging, ready, effect running, settling, refilling the panel
 * and charging again. fixed() advances the current state, and the timed states share the one
 * countdown _周期剩余时间, so whoever enters such a state sets it first. Casts and hits are passed to
 * the running effect. The effect ends when 核心效果状态 is empty, which 核对效果结束 tests after events that
 * may have used it up.
 */
#include "code/audio/sound_manager.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/核心/core_controller.h"
#include "engine/time/timeline.h"

namespace {
constexpr double 重试间隔 = 1; // seconds between two attempts to start an effect that has no target
// Keeps 重显计时 from dividing by zero when 能量重显时间 is 0.
constexpr double 最短重显时间 = 0.05;

// A core that isn't listed here gets ready without a sound.
constexpr struct {
	Id 核心, 音效;
} 就绪音效表[] = {{"hunt_core", "SFX_CORE_HUNT_READY"}, {"break_formation_core", "SFX_CORE_BREAK_READY"}};
}

// Updates the current state. Clips and the waiting times of passive skills go on in every state.
void CoreController::fixed(double delta) {
	if (!当前核心) return;
	_动作.计时();
	if (是否处于敌人遭遇 && !_被动冷却.empty()) 被动冷却计时(delta);
	switch (当前周期状态) {
	case 核心周期状态::未选择:
	case 核心周期状态::充能中: return;
	case 核心周期状态::准备完成: return 准备计时(delta);
	case 核心周期状态::效果生效中: return 效果计时(delta);
	case 核心周期状态::结算缓冲:
		if (周期倒数(delta)) 开始重显();
		return;
	case 核心周期状态::展示新能量: return 重显计时(delta);
	}
}

bool CoreController::周期倒数(double delta) {
	_周期剩余时间 = std::max(_周期剩余时间 - delta, 0.0);
	// The tolerance keeps a tiny remainder of the subtractions from costing another step.
	return _周期剩余时间 <= TimePassed::rounding;
}

void CoreController::进入(核心周期状态 状态) {
	if (std::exchange(当前周期状态, 状态) != 状态) 核心周期状态变化(状态);
}

// --- The full core

void CoreController::准备就绪() {
	// Failed attempts come back here about once a second; only the first may send the signal and
	// play the sound.
	bool 新的 = !是否准备完成 || !_能量满后无目标;
	是否准备完成 = _能量满后无目标 = true;
	当前面板显示能量 = 获取能量上限();
	// A core that has just become ready is tried in the next step, while a retry keeps the second
	// that 准备计时 has set.
	if (当前周期状态 != 核心周期状态::准备完成) _周期剩余时间 = 0;
	进入(核心周期状态::准备完成);
	if (!新的 || !当前核心) return;
	Id 标识 = 当前核心->标识;
	核心准备完成(*当前核心);
	auto 音效 = std::ranges::find(就绪音效表, 标识, [](auto& 项) { return 项.核心; });
	if (_主人 && 音效 != std::end(就绪音效表)) 播放音效(*this, 音效->音效, _主人->world_position(), 0, 0.02, 120);
}

void CoreController::准备计时(double delta) {
	// Outside an encounter the countdown stands still, since 周期倒数 isn't reached.
	if (!是否处于敌人遭遇 || !是否已满() || !周期倒数(delta)) return;
	// Set before the attempt, because a successful one replaces the countdown with its own.
	_周期剩余时间 = 重试间隔;
	尝试触发核心();
}

bool CoreController::尝试触发核心() {
	bool 等待触发 = 当前周期状态 == 核心周期状态::充能中 || 当前周期状态 == 核心周期状态::准备完成;
	if (!是否已满() || !等待触发 || _正在触发) return false;
	auto 主人 = _get_character_node();
	if (主人 && !仍存活(主人)) return false; // a fallen hero keeps his energy
	// A core that has just become full is shown full first; its effect starts in a later step.
	bool 刚满 = 当前周期状态 == 核心周期状态::充能中;
	if (!是否处于敌人遭遇 || 刚满 || !主人 || !当前核心->运行时效果) return 准备就绪(), false;

	Res<CoreData> 核心 = 当前核心;
	核心触发 触发{.caster = *主人,
	              .target = _最近有效主动命中目标.alive(),
	              .hit_position = _最近命中位置,
	              .core_level = 当前核心等级,
	              .core_branch_id = 当前核心分支ID,
	              .different_skill_triggered = _已连携不同技能,
	              .first_hit_skill_id = _最近有效主动技能ID};
	if (!核心->运行时效果->can_trigger(*this, 触发, 核心效果状态)) return 准备就绪(), false;
	是否准备完成 = _能量满后无目标 = false;
	_正在触发 = true; // the effect's hits may charge the core, but must not start it again
	bool 已触发 = 核心->运行时效果->trigger(*this, 触发, 核心效果状态);
	_正在触发 = false;
	// An effect that refuses to start costs no energy; the core is ready again and waits for the
	// next attempt.
	if (!已触发) return 准备就绪(), false;
	开始效果阶段();
	return true;
}

// --- The running effect

void CoreController::开始效果阶段() {
	Res<CoreData> 核心 = 当前核心;
	int 等级 = 当前核心等级;
	// With a limit of 100 and an energy of 130, 30 stays for the next round, and the change
	// reported below is -100.
	double 溢出 = std::max(当前能量 - 核心->能量上限, 0.0);
	当前能量 = 溢出;
	_周期剩余时间 = 0;
	进入(核心周期状态::效果生效中);
	通知能量变化(-核心->能量上限);
	核心已触发(*核心, 等级, 溢出);
	核心效果开始(*核心, 等级);
	// An effect that did all its work in trigger() leaves the state empty and ends right here.
	核对效果结束();
}

void CoreController::效果计时(double delta) {
	if (auto 效果 = 运行中的效果()) 效果->process(*this, delta, 核心效果状态);
	核对效果结束();
}

void CoreController::核对效果结束() {
	if (当前周期状态 == 核心周期状态::效果生效中 && 核心效果状态.为空()) 结束效果阶段();
}

void CoreController::结束效果阶段() {
	if (!当前核心 || 当前周期状态 != 核心周期状态::效果生效中) return;
	Res<CoreData> 核心 = 当前核心;
	核心效果结束(*核心, 当前核心等级);
	// The panel shows a full core until the refilling starts, whatever 当前能量 is by now.
	当前面板显示能量 = 核心->能量上限;
	_周期剩余时间 = std::max(结算缓冲时间, 0.0);
	进入(核心周期状态::结算缓冲);
	if (_周期剩余时间 == 0) 开始重显();
}

void CoreController::中断效果阶段() {
	if (当前周期状态 != 核心周期状态::效果生效中) return;
	// Clips go first, so that their cancel callbacks run before the effect's state is cleared.
	_动作.全部取消();
	取消效果();
	结束效果阶段();
}

void CoreController::取消效果() {
	if (当前核心 && 当前核心->运行时效果) 当前核心->运行时效果->cancel(*this, 核心效果状态);
	核心效果状态.清空();
}

// Leaves 当前周期状态 as it is; 倒下, for instance, enters 充能中 afterwards.
void CoreController::立即清空周期() {
	_动作.全部取消();
	取消效果();
	_周期剩余时间 = _重显起始真实能量 = 0;
}

void CoreController::倒下() {
	立即清空周期();
	if (!当前核心) return;
	进入(核心周期状态::充能中);
	通知能量变化(0); // updates the panel, which showed a full core during the effect
}

// --- Refilling the panel

void CoreController::开始重显() {
	double 上限 = 获取能量上限();
	// The panel climbs to this fixed amount; energy gained meanwhile is added when the refilling
	// is complete.
	_重显起始真实能量 = 当前能量;
	当前面板显示能量 = 0;
	_周期剩余时间 = std::max(能量重显时间, 最短重显时间);
	进入(核心周期状态::展示新能量);
	核心能量重显开始(std::min(当前能量, 上限), 上限, _周期剩余时间);
}

void CoreController::重显计时(double delta) {
	double 上限 = 获取能量上限();
	bool 完成 = 周期倒数(delta);
	// With a refill time of 0.5 and 0.2 left, the progress is 0.6, so a start energy of 40 shows
	// as 24.
	double 进度 = std::clamp(1 - _周期剩余时间 / std::max(能量重显时间, 最短重显时间), 0.0, 1.0);
	当前面板显示能量 = 进度 * std::min(_重显起始真实能量, 上限);
	if (!完成) return;
	当前面板显示能量 = std::min(当前能量, 上限);
	核心能量重显完成(当前能量, 上限);
	进入(核心周期状态::充能中);
	通知能量变化(0);
	// The energy may have become full during the cycle. The state is 充能中 again, so such a core
	// first becomes ready and starts later.
	尝试触发核心();
}

// Energy gained while the panel doesn't show it; 0 in the other states.
double CoreController::获取后台累计能量() const {
	return 当前周期状态 == 核心周期状态::效果生效中 || 当前周期状态 == 核心周期状态::结算缓冲 ||
	               当前周期状态 == 核心周期状态::展示新能量
	           ? 当前能量
	           : 0;
}

// --- Events for the running effect

const CoreEffectData* CoreController::运行中的效果() const {
	return 当前核心 && !核心效果状态.为空() ? 当前核心->运行时效果.get() : nullptr;
}

void CoreController::技能已释放(const SkillData& 技能, const SkillContext& context) {
	if (auto 效果 = 技能.是否主动技能() ? 运行中的效果() : nullptr)
		效果->on_skill_cast(*this, 技能, context, 核心效果状态);
	核对效果结束();
}

void CoreController::处理造成伤害前(战斗者& 目标, Record& 攻击数据) {
	if (auto 效果 = 运行中的效果()) 效果->modify_outgoing_attack_data(*this, 目标, 攻击数据, 核心效果状态);
}

void CoreController::通知任意直接有效命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果) {
	auto 效果 = 有效命中(结果) ? 运行中的效果() : nullptr;
	if (!效果) return;
	效果->on_direct_hit(*this, 目标, 攻击数据, 结果, 核心效果状态);
	核对效果结束();
}

bool CoreController::尝试消费受击抗打断() {
	auto 效果 = 运行中的效果();
	// If the guard used up the last of the state, the effect phase ends in the next 效果计时.
	return 效果 && 效果->consume_hit_interrupt_guard(*this, 核心效果状态);
}

bool CoreController::是否处于断首突进连斩中() const { return _释放器 && _释放器->是否处于断首突进连斩中(); }
